/** A piece of a text, with what it is called there. */
export interface LabelledText {
  /** Empty for a text without one. */
  label: string;
  body: string;
}

/** The scheme of a web address is no label. */
const LABELLED = /^([^:]{1,12}):(?!\/\/)\s*(.*)$/;
const OBSERVED = /^(再現手順|期待値|期待結果|実測値|実測):\s*([\s\S]*)$/;

/** What the spec says of a case. A line without a label goes on with the one before. */
export function splitSpecText(text: string): LabelledText[] {
  const fields: LabelledText[] = [];
  for (const line of text.split(/\r?\n/).map((part) => part.trim())) {
    if (!line) continue;
    const [, label, body = ''] = LABELLED.exec(line) ?? [];
    const last = fields.at(-1);
    if (label === undefined && last) last.body += `\n${line}`;
    else fields.push(label === undefined ? { label: '', body: line } : { label, body });
  }
  return fields;
}

export const splitObserved = (observed: readonly string[]): LabelledText[] =>
  observed.map((item) => {
    const [, label = '', body = item] = OBSERVED.exec(item) ?? [];
    return { label, body };
  });

const MIB = 1024 * 1024;

export const formatEvidenceBytes = (bytes: number): string =>
  bytes >= MIB ? `${(bytes / MIB).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1024))} KB`;

export function formatActionTime(at: number): string {
  const seconds = Math.floor(at);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
