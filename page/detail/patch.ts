export interface PatchLine {
  /** A hunk's text says where it lies; a note is what the tool remarks about the line before. */
  kind: 'hunk' | 'note' | 'add' | 'remove' | 'context';
  /** The line's number in the old file and in the new one. */
  before: number | null;
  after: number | null;
  text: string;
}

/** Two lines that stand beside each other, or a heading over both sides. */
type SplitLine = { heading: string } | { before: PatchLine | null; after: PatchLine | null };

const HUNK = /^@@ -(\d+)(?:,\d+)? \+(\d+)(?:,\d+)? @@(.*)$/s;

export function parsePatch(patch: string): PatchLine[] {
  const lines = patch.split('\n');
  if (lines.at(-1) === '') lines.pop();
  let before = 0;
  let after = 0;
  let isInHunk = false;
  return lines.map((line): PatchLine => {
    const [, oldStart, newStart, rest] = line.match(HUNK) ?? [];
    if (oldStart && newStart) {
      before = Number(oldStart);
      after = Number(newStart);
      isInHunk = true;
      return { kind: 'hunk', before: null, after: null, text: `変更前 ${before}行 → 変更後 ${after}行${rest}` };
    }
    if (!isInHunk || line.startsWith('\\')) return { kind: 'note', before: null, after: null, text: line };
    if (line.startsWith('+')) return { kind: 'add', before: null, after: after++, text: line.slice(1) };
    if (line.startsWith('-')) return { kind: 'remove', before: before++, after: null, text: line.slice(1) };
    return { kind: 'context', before: before++, after: after++, text: line.replace(/^ /, '') };
  });
}

/** Lines up what was taken out with what was put in its place, from the top of each run. */
export function splitPatch(lines: readonly PatchLine[]): SplitLine[] {
  const split: SplitLine[] = [];
  let removed: PatchLine[] = [];
  let added: PatchLine[] = [];
  function flush(): void {
    for (let index = 0; index < Math.max(removed.length, added.length); index += 1) {
      split.push({ before: removed[index] ?? null, after: added[index] ?? null });
    }
    removed = [];
    added = [];
  }
  for (const line of lines) {
    const pending = added.length > 0 ? added : removed;
    const last = pending.at(-1);
    if (line.kind === 'remove') removed.push(line);
    else if (line.kind === 'add') added.push(line);
    else if (line.kind === 'note' && last)
      pending[pending.length - 1] = { ...last, text: `${last.text}\n${line.text}` };
    else {
      flush();
      split.push(line.kind === 'context' ? { before: line, after: line } : { heading: line.text });
    }
  }
  flush();
  return split;
}
