import type { VerdictCounts } from '#shared/tests/records';

/** What the progress log of a running test tells. */
export interface RunLog {
  /** Distinct cases that have ended; null when the log shows no progress. */
  completed: number | null;
  /** Those judged ok or ng. */
  resolved: number | null;
  verdictCounts: VerdictCounts | null;
  /** The announced number of tests. */
  total: number | null;
  current: string | null;
  /** Newest first. */
  recent: string[];
}

type Verdict = keyof VerdictCounts;
interface Completion {
  key: string;
  name: string;
  verdict: Verdict | null;
}

const RECENT_MAX = 8;
const TIME_STAMP = /^\S+Z\s/;
const TOTAL = /Running (\d+) tests?|▷ 合計:\s*(\d+)/;
const BROWSER_RESULT = /([✓✘])\s+\d+\s+\[([^\]]+)\]\s+›\s*(.+?)\s*\(\d+(?:\.\d+)?m?s\)\s*$/;
const RETRY = /\s+\(retry #\d+\)$/;
const TESTER_DONE = /✔ 完了:\s*(.+?)\s*(?:\((ok|ng|unknown)\)\s*)?$/i;
const TESTER_START = /▶ 開始:\s*(\S.*)$/;
/** The first word of a tester's case text, when it is an id such as "orders:TC-007" or "3-2". */
const CASE_ID = /^([A-Za-z0-9][\w-]*(?::[A-Za-z0-9][\w-]*)+|[A-Za-z0-9]+(?:-[A-Za-z0-9]+)+)(?=\s|$)/;

function browserResult(line: string): Completion | null {
  const [, mark, project = '', found = ''] = BROWSER_RESULT.exec(line) ?? [];
  if (!mark) return null;
  const path = found.trim().replace(RETRY, '');
  return {
    key: `playwright:${project.trim()}:${path}`,
    name: path.split(/\s+›\s+/).at(-1) ?? path,
    verdict: mark === '✓' ? 'ok' : 'ng',
  };
}

function testerResult(line: string): Completion | null {
  const [, text, verdict] = TESTER_DONE.exec(line) ?? [];
  if (!text) return null;
  const name = text.trim();
  const [id] = CASE_ID.exec(name) ?? [];
  return {
    key: id ? `case:${id}` : `named:${name}`,
    name,
    verdict: (verdict?.toLowerCase() as Verdict | undefined) ?? null,
  };
}

/** Reads the lines of the browser's test runner and of the AI tester. Any text gives a record. */
export function parseIntegrationRunLog(log: string): RunLog {
  /** In the order in which the cases ended last: a repeated case moves to the end. */
  const completions = new Map<string, Completion>();
  let total: number | null = null;
  let current: string | null = null;

  for (const stamped of log.split('\n')) {
    const line = stamped.replace(TIME_STAMP, '');
    const announced = TOTAL.exec(line);
    if (announced) {
      total = Number(announced[1] ?? announced[2]);
      continue;
    }
    const completion = browserResult(line) ?? testerResult(line);
    if (completion) {
      completions.delete(completion.key);
      completions.set(completion.key, completion);
      current = null;
      continue;
    }
    current = TESTER_START.exec(line)?.[1]?.trim() ?? current;
  }

  const ended = [...completions.values()];
  const count = (verdict: Verdict) => ended.filter((completion) => completion.verdict === verdict).length;
  const counts = { ok: count('ok'), ng: count('ng'), unknown: count('unknown') };
  const showsProgress = ended.length > 0 || total !== null;
  return {
    completed: showsProgress ? ended.length : null,
    resolved: showsProgress ? counts.ok + counts.ng : null,
    verdictCounts: showsProgress ? counts : null,
    total,
    current,
    recent: ended
      .slice(-RECENT_MAX)
      .reverse()
      .map(({ name }) => name),
  };
}
