/*
 * Checks how a project is compared with the standard workflow and how the gaps are filled. The
 * first two tests feed hand-made states and labels to the pure comparison. The last two go through
 * the page bridge to the practice server: they read a project, create what it lacks and look at
 * the summary that people get. Expected counts are mostly derived from the standard lists, so that
 * these may grow without breaking the tests, but the sizes of the label groups are written out.
 */
import { expect, test } from 'vitest';
import { STANDARD_LABELS, STANDARD_STATES } from '#shared/accounts/standardWorkflow';
import { startTestPage } from '../../practice/testPage';
import { registerTeamConfigHandlers } from '../../service/accounts';

/**
 * The bridge and the module under test are imported dynamically further down, because static
 * imports would be evaluated before the test page has started.
 */
const { practice } = await startTestPage();
registerTeamConfigHandlers();
const { quillmark } = await import('#bridge/page');
const { alignMessage, alignTeamToStandard, describeAlignOutcome, diffLabels, diffStates, evaluateTeam, missingIn } =
  await import('./teamAlignment');

const names = (entries: readonly { name: string }[]) => entries.map(({ name }) => name);
/**
 * The id repeats the name as it was written, so an assertion on ids tells which of the project's
 * own entries was matched.
 */
const label = (name: string) => ({ id: name, name, color: '#000000' });
const state = (name: string, position = 0) => ({ ...label(name), type: 'started', position });

test('a project has of the standard what bears its names, whatever else is different', () => {
  // The first name has a full-width space in front and a plain one behind; `\s` matches both, and
  // trimming leaves 実装中. Two states are called 完了, and the later one wins.
  const { rows, missing, extra } = diffStates([
    state('　実装中 '),
    state('完了'),
    { ...state('完了'), id: 'later' },
    state('duplicate'),
    state('顧客確認中'),
  ]);
  expect(names(rows.map(({ standard }) => standard))).toEqual(names(STANDARD_STATES));
  expect(rows.flatMap((row) => row.state?.id ?? [])).toEqual(['　実装中 ', 'later']);
  // Five states went in, but they cover two standard names. The earlier 完了 is not extra either,
  // since its name is standard.
  expect(missing).toHaveLength(STANDARD_STATES.length - 2);
  expect(names(extra)).toEqual(['duplicate', '顧客確認中']);
});

test('labels that name a person count neither as standard nor as the project’s own', () => {
  // The prefix is looked for in the name as written. The first label starts with it and is
  // dropped; the second has a space in front and stays among the extras. バグ is the one standard
  // label here, hence one fewer missing.
  const { missing, extra, groups } = diffLabels(['担当:水原', ' 担当:水原', '要対応：仕様不明', 'バグ'].map(label));
  expect(names(extra)).toEqual([' 担当:水原', '要対応：仕様不明']);
  expect(missing).toHaveLength(STANDARD_LABELS.length - 1);
  // A standard label of a group is either present or missing, so the sums are the group sizes,
  // whatever the project has.
  expect(groups.map((group) => group.present.length + group.missing.length)).toEqual([4, 5, 4, 16, 4, 3, 8, 2, 3, 5]);
});

/**
 * Throws on a refusal, so that a test stops with the server's message instead of failing later on
 * an absent configuration.
 */
async function read(project: string) {
  const reply = await quillmark.fetchTeamConfig(project);
  if (!reply.ok) throw new Error(reply.error);
  return reply.config;
}

test('a project gets what it lacks, after what it has, and keeps the rest as it was', async () => {
  const before = await read('kiosk-lab');
  const evaluation = evaluateTeam(before);
  expect(names(missingIn(evaluation, 'labels').states)).toEqual([]);
  const missing = missingIn(evaluation, 'all');
  expect(alignMessage({ ...missing, labels: [] })).toBe(
    `ステータス ${missing.states.length}件:\n${names(missing.states).join(' / ')}\n\nチームに作成します。既存のチケット・ステータス・ラベルは変更しません`,
  );

  // One label request is refused, and the summary names the first missing label. The others are
  // still created, which gives the length minus one.
  practice.trouble({ match: 'POST /api/projects/kiosk-lab/labels', reply: { status: 500, error: '混雑中です' } });
  const outcome = await alignTeamToStandard(before, missing);
  expect(describeAlignOutcome(outcome)).toBe(
    `ステータス${missing.states.length}件・ラベル${missing.labels.length - 1}件を作成しました。1件失敗: ${missing.labels[0]?.name}(混雑中です)`,
  );
  const after = await read('kiosk-lab');
  expect(after.states.slice(0, before.states.length)).toEqual(before.states);
  // Relies on new states being listed behind the old ones, whose unchanged order was checked just
  // before.
  const added = after.states.slice(before.states.length);
  expect(names(added)).toEqual(names(missing.states));
  const last = Math.max(...before.states.map(({ position }) => position));
  // If the last state stood at 3000, the added ones would have to stand at 4000, 5000 and so on.
  expect(added.map(({ position }) => position)).toEqual(added.map((_, index) => last + 1000 * (index + 1)));
  // What is still missing is the label that was refused.
  expect(evaluateTeam(after).missingCount).toBe(1);
});

test('a batch that fails as a whole is one failure, and the other batch is still sent', async () => {
  const config = await read('morva');
  // Passing no states makes the whole standard count as missing, so the batch of states is certain
  // to hold something.
  const missing = missingIn(evaluateTeam({ states: [], labels: config.labels }), 'all');
  // The id `.` is refused for its format, so the states fail as one batch. Cutting the labels to
  // one keeps their share at a single failure, which makes two in all. The message names the
  // first, and the states come first.
  const outcome = await alignTeamToStandard({ ...config, id: '.' }, { ...missing, labels: missing.labels.slice(0, 1) });
  expect(describeAlignOutcome(outcome)).toBe('作成したものはありません。2件失敗: ステータス(IDの形式が不正です)');
});
