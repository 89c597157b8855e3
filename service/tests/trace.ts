/*
 * Reads the .trace and .network entries of a ZIP archive, one JSON value per line, and turns them
 * into a single list of short Japanese texts with times. Recorded calls and their errors come
 * first, in the order of their lines. Replies with status 400 or above follow, and carry the time
 * of the last action. Lines, calls and fields that do not fit are dropped without a word, but an
 * archive entry whose position lies outside the data makes the reader throw.
 */
import type { TraceAction } from '#shared/tests/evidence';
import { readZipEntries } from './zip';

/** Turns the browser trace of a test into a short timeline that people can read. */

const MAX_ACTIONS = 400;
const MESSAGE_MAX = 160;
const SELECTOR_MAX = 60;
const URL_MAX = 80;

type Fields = Record<string, unknown>;
/**
 * An action without its time, because only summarizeCalls knows when the trace began.
 */
type Described = Omit<TraceAction, 'at'>;

/**
 * Arrays pass too. That does no harm, since a named field looked up on one is simply undefined.
 */
const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
/**
 * Lets nested lookups go on without checks: a missing parent becomes an empty object, and its
 * fields undefined.
 */
const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});
const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null);

function parseJsonLines(text: string): Fields[] {
  // The empty piece after a final newline fails to parse and is dropped here, and a line cut short
  // costs only itself.
  return text.split('\n').flatMap((line) => {
    try {
      const value: unknown = JSON.parse(line);
      return isRecord(value) ? [value] : [];
    } catch {
      return [];
    }
  });
}

function pathForm(address: string): string {
  if (!URL.canParse(address)) return address.slice(0, URL_MAX);
  // Origin and fragment are left out, so a page at /orders?id=5#top is shown as /orders?id=5.
  const { pathname, search } = new URL(address);
  return pathname + search;
}

const quoted = (text: string) => `「${text}」`;

/** What people would call the element that a selector finds. */
export function describeSelector(selector: string): string {
  // Nested test ids are all kept, outermost first: list and then row gives 「list」 内の 「row」. The
  // optional backslash lets the pattern match quotes that are escaped inside a longer selector.
  const testIds = [...selector.matchAll(/data-testid\s*=\s*\\?["']([^"'\\]+)/g)].map(([, id = '']) => quoted(id));
  if (testIds.length > 0) return testIds.join(' 内の ');
  const [, text] =
    /internal:text=\\?["']([^"'\\]+)/.exec(selector) ?? /has-text\(\s*\\?["']([^"'\\]+)/.exec(selector) ?? [];
  if (text) return quoted(text);
  // A role counts only together with a name: role button named 保存 becomes 「保存」(button). The search
  // stops at ">", so it takes no name from a later step of the chain.
  const [, role, name] = /internal:role=(\w+)[^>]*?\[name=\\?["']([^"'\\]+)/.exec(selector) ?? [];
  if (role && name) return `${quoted(name)}(${role})`;
  // The position is removed before the cut, so that it uses up none of the 60 characters.
  return selector.replace(/\s*>>\s*nth=-?\d+/g, '').slice(0, SELECTOR_MAX);
}

/** What testers type there is nobody's to read. */
const SECRET_FIELD = /passw|secret|パスワード|暗証/i;

/** Null for a call that tells people nothing. */
function describeAction(method: string, params: Fields): Described | null {
  const target = describeSelector(textOf(params.selector) ?? '');
  const value = textOf(params.value) ?? textOf(params.text);
  switch (method) {
    case 'goto':
      return { kind: 'goto', text: `画面を開く ${pathForm(textOf(params.url) ?? '')}` };
    case 'fill':
    case 'type':
      // The mask has a fixed length, so it does not tell how long the value was.
      return { kind: 'fill', text: `${target} に${quoted(SECRET_FIELD.test(target) ? '••••' : (value ?? ''))}を入力` };
    case 'click':
    case 'dblclick':
      return { kind: 'click', text: `${target} をクリック` };
    case 'check':
    case 'uncheck':
      return { kind: 'click', text: `${target} を${method === 'check' ? 'オン' : 'オフ'}にする` };
    case 'selectOption':
      return { kind: 'select', text: `${target} で選択${value === null ? '' : quoted(value)}` };
    case 'press':
    case 'keyboardPress': {
      const key = `キー${quoted(textOf(params.key) ?? '')}を押す`;
      // A key pressed on the page as a whole has no selector, and then the brackets are left out.
      return { kind: 'key', text: target ? `${key}(${target})` : key };
    }
    case 'setInputFiles':
      return { kind: 'fill', text: `${target} にファイルを選択` };
    case 'waitForSelector':
      return { kind: 'wait', text: `${target} を待つ` };
    case 'hover':
      return { kind: 'click', text: `${target} をホバー` };
    case 'focus':
      return { kind: 'click', text: `${target} をフォーカス` };
    case 'blur':
      return { kind: 'click', text: `${target} をフォーカスアウト` };
    default:
      return null;
  }
}

function failureText(error: unknown): string {
  const message = textOf(error) ?? textOf(fieldsOf(error).message) ?? '';
  return message.split('\n', 1)[0]?.slice(0, MESSAGE_MAX) ?? '';
}

function summarizeCalls(events: readonly Fields[]): TraceAction[] {
  // The earliest start among all events is time zero, even if its call is never shown. Without any
  // start this stays infinite, but then no call gets past the check below either.
  const start = events.reduce(
    (earliest, { startTime }) => (typeof startTime === 'number' ? Math.min(earliest, startTime) : earliest),
    Number.POSITIVE_INFINITY,
  );
  const actions: TraceAction[] = [];
  const byCall = new Map<string, TraceAction>();
  for (const { type, method, startTime, callId, params, error } of events) {
    const call = textOf(callId);
    if (type === 'before' && typeof method === 'string' && typeof startTime === 'number') {
      const described = describeAction(method, fieldsOf(params));
      // A skipped call is not remembered, so its error later appears without the text in brackets.
      if (!described) continue;
      // Milliseconds become seconds with one decimal: 1234 gives 12 after rounding, then 1.2.
      const action = { at: Math.round((startTime - start) / 100) / 10, ...described };
      actions.push(action);
      if (call) byCall.set(call, action);
    } else if (type === 'after' && error != null) {
      const failed = call === null ? undefined : byCall.get(call);
      // An error takes the time at which its call began. If the call is unknown, the latest action
      // listed so far lends its time.
      const at = failed?.at ?? actions.at(-1)?.at ?? 0;
      const where = failed ? `(${failed.text})` : '';
      actions.push({ at, kind: 'error', text: `エラー: ${failureText(error)}${where}` });
    }
  }
  return actions;
}

function failedRequests(entries: readonly Fields[], at: number): TraceAction[] {
  return entries.flatMap((entry): TraceAction[] => {
    const snapshot = fieldsOf(entry.snapshot);
    const { status } = fieldsOf(snapshot.response);
    const url = textOf(fieldsOf(snapshot.request).url);
    // The framework of the tested products asks for parts of pages that may be gone; nobody misses them.
    if (typeof status !== 'number' || status < 400 || url === null || url.includes('_next/')) return [];
    return [{ at, kind: 'http', text: `HTTP ${status} ${pathForm(url)}` }];
  });
}

/** The steps of a trace archive, with the failed requests at the end. Data that is no trace has none. */
export function summarizeTraceZip(bytes: Buffer): TraceAction[] {
  const entries = readZipEntries(bytes, (name) => /\.(trace|network)$/.test(name));
  const linesOf = (ending: string) =>
    [...entries].flatMap(([name, data]) => (name.endsWith(ending) ? parseJsonLines(data.toString('utf8')) : []));
  const actions = summarizeCalls(linesOf('.trace'));
  const failures = failedRequests(linesOf('.network'), actions.at(-1)?.at ?? 0);
  // The cut takes from the end, so failed requests go first: of 390 actions and 20 failures, 10
  // failures remain.
  return [...actions, ...failures].slice(0, MAX_ACTIONS);
}
