/*
 * Lists and serves the files that test runs leave for a case or a ticket, without a store of files
 * behind them. caseEvidence looks its key up as a case first and as a ticket identifier otherwise,
 * collects the runs that count, and builds a key of folder, case key and file name for each file.
 * evidenceFile takes such a key back. Both go through makeFile, which reads the last two parts of
 * the key and asks FILES for the content.
 */
import { site } from '#shared/site';
import type { CaseEvidence, CaseEvidenceItem } from '#shared/tests/evidence';
import { stableId } from './ids';
import { screenshot, seedOf } from './pictures';
import { recording } from './recording';
import type { TestCase, TestUnit } from './sampleTests';
import { Refusal, Reply } from './service';
import { keyOf, type TestedProject } from './testRuns';
import { identifierOf } from './tickets';
import type { World } from './world';
import { zip } from './zip';

/** What testers leave behind: a recording, its trace, a picture and a log for each run that did not pass. */

interface EvidenceFile {
  kind: CaseEvidenceItem['kind'];
  type: string;
  make(caseKey: string, route: string): Buffer | Promise<Buffer>;
}

/**
 * A failed run lists its files by these names, in this order, and makeFile finds the maker by the
 * same names. The makers call logOf only when they run, so it may be defined further down.
 */
const FILES: Readonly<Record<string, EvidenceFile>> = {
  'video.webm': { kind: 'video', type: 'video/webm', make: () => recording },
  'trace.zip': { kind: 'trace', type: 'application/zip', make: (_, route) => traceOf(route) },
  'screenshot.png': { kind: 'screenshot', type: 'image/png', make: (caseKey) => screenshot(seedOf(caseKey)) },
  'tester.log': { kind: 'log', type: 'text/plain; charset=utf-8', make: (caseKey) => Buffer.from(logOf(caseKey)) },
};

const logOf = (caseKey: string) =>
  ['画面を開きました', '項目を3つ入力しました', '登録を押しました', '画面にエラーが表示されました']
    .map((line, index) => `[00:${String(index * 3).padStart(2, '0')}] ${caseKey} ${line}\n`)
    .join('');

/** A trace of the recording, in the form of the browser's test runner. */
function traceOf(route: string): Buffer {
  const field = (name: string) => `internal:testid=[data-testid="${name}"s]`;
  const url = new URL(route, site.TEST_TARGET_URL).href;
  const calls: [at: number, method: string, params: object, error?: string][] = [
    [0, 'goto', { url: `${url}/new` }],
    [1300, 'fill', { selector: field('name'), value: 'テスト商事' }],
    [3300, 'fill', { selector: field('quantity'), value: '10' }],
    [5300, 'fill', { selector: field('note'), value: '午前中に配送してください' }],
    [7100, 'click', { selector: 'internal:role=button[name="登録"i]' }],
    [7400, 'waitForSelector', { selector: 'internal:text="登録しました"i' }, 'Timeout 1600ms exceeded.\nCall log:'],
  ];
  // Each call becomes two events that share a callId, so that the end can be matched to its start.
  // The first call runs from 1000 to 1400. Only the last one carries an error.
  const events = calls.flatMap(([at, method, params, error], index) => [
    { type: 'before', callId: `call@${index}`, startTime: 1000 + at, class: 'Frame', method, params },
    { type: 'after', callId: `call@${index}`, endTime: 1400 + at, ...(error && { error: { message: error } }) },
  ]);
  const failed = { type: 'resource-snapshot', snapshot: { request: { url }, response: { status: 422 } } };
  const lines = (values: readonly object[]) => values.map((value) => `${JSON.stringify(value)}\n`).join('');
  return zip({ 'trace.trace': lines(events), 'trace.network': lines([failed]) });
}

interface Recorded {
  /** Where the files lie. */
  folder: string;
  names: readonly string[];
  runId: string;
  campaignId: string;
  at: string;
}

/** The runs that left something of a case, newest first. */
function recordedCase(tested: TestedProject, unit: TestUnit, entry: TestCase): Recorded[] {
  const key = keyOf(unit, entry);
  return tested.runs.toReversed().flatMap((run): Recorded[] => {
    // A run that has not judged the case counts as ok here, so one check leaves out both.
    const verdict = run.findings.get(key)?.verdict ?? 'ok';
    if (verdict === 'ok') return [];
    // A verdict of ng leaves all the files, unknown leaves only the log.
    return [
      {
        folder: `runs/${run.requestId}`,
        names: verdict === 'ng' ? Object.keys(FILES) : ['tester.log'],
        runId: String(run.id),
        campaignId: run.campaignId ?? 'manual',
        at: new Date(run.createdAt).toISOString(),
      },
    ];
  });
}

/** A ticket test keeps the recordings of all its runs, whatever their outcome. */
function recordedTicket(world: World, tested: TestedProject, identifier: string): Recorded[] {
  const ticket = [...world.tickets.values()].find(
    (entry) => entry.projectKey === tested.project.key && identifierOf(world, entry) === identifier,
  );
  const state = tested.project.states.find(({ id }) => id === ticket?.stateId)?.name;
  // An unknown identifier or a ticket in another state gives an empty list, not an error.
  if (!ticket || !state || !['テストNG', '完了'].includes(state)) return [];
  // Newest first, as for cases. A ticket in 完了 shows a pass at its last update, then the failure
  // at its creation.
  const runs = [
    { verdict: state === 'テストNG' ? 'fail' : 'pass', at: ticket.updatedAt },
    { verdict: 'fail', at: ticket.createdAt },
  ];
  return runs.map(({ verdict, at }) => {
    const runId = stableId(`${ticket.id} test ${at}`).slice(0, 8);
    return { folder: `${verdict}/${runId}`, names: ['video.webm'], runId, campaignId: 'ticket-tests', at };
  });
}

export async function caseEvidence(world: World, tested: TestedProject, caseKey: string): Promise<CaseEvidence> {
  const found = tested.findCase(caseKey);
  const recorded = found ? recordedCase(tested, ...found) : recordedTicket(world, tested, caseKey);
  const items = recorded.flatMap(({ folder, names, runId, campaignId, at }) =>
    names.map(async (fileName): Promise<CaseEvidenceItem> => {
      const key = `${folder}/${caseKey}/${fileName}`;
      // The file is made in full here because the list tells its size.
      const { bytes, kind } = await makeFile(tested, key);
      return { key, kind, fileName, bytes: bytes.length, runId, campaignId, uploadedAt: at };
    }),
  );
  // Promise.all keeps the order of the runs, and one file that fails makes the whole list fail.
  return { caseKey, items: await Promise.all(items) };
}

async function makeFile(tested: TestedProject, key: string) {
  // Reading from the end copes with the slash inside the folder: runs/r1/orders:a/tester.log gives
  // tester.log and orders:a. A case key must not contain a slash.
  const [fileName = '', caseKey = ''] = key.split('/').reverse();
  const file = FILES[fileName];
  if (!file) throw new Refusal(404, '証跡が見つかりません。保存期間を過ぎた可能性があります');
  // A ticket has no unit, hence the fallback route; the video it lists doesn't use one.
  const [unit] = tested.findCase(caseKey) ?? [];
  return { ...file, bytes: await file.make(caseKey, unit?.route ?? '/') };
}

export async function evidenceFile(tested: TestedProject, key: string): Promise<Reply> {
  const { bytes, type } = await makeFile(tested, key);
  return new Reply(200, bytes, { 'content-type': type });
}
