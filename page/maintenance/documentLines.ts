import type { JsonValue } from '#shared/maintenance/documents';
import { isRecord } from './documentJson';

interface DocumentLine {
  text: string;
  /** The other document has nothing like it in this place. */
  changed: boolean;
}

/** A document as indented JSON, line by line, beside what it was or will be. The order of fields is no difference. */
export function documentLines(value: JsonValue, other: JsonValue | undefined): DocumentLine[] {
  const isList = Array.isArray(value);
  const members = isList || isRecord(value) ? Object.entries(value as Record<string, JsonValue>) : [];
  if (members.length === 0) {
    const text = JSON.stringify(value);
    return [{ text, changed: text !== JSON.stringify(other) }];
  }
  const isAlike = isList ? Array.isArray(other) : isRecord(other);
  const others: Readonly<Record<string, JsonValue>> = isAlike ? (other as Record<string, JsonValue>) : {};
  const inner = members.flatMap(([name, member], index) => {
    const lines = documentLines(member, Object.hasOwn(others, name) ? others[name] : undefined);
    const [first, last] = [lines.at(0), lines.at(-1)];
    if (first && !isList) first.text = `${JSON.stringify(name)}: ${first.text}`;
    if (last && index < members.length - 1) last.text += ',';
    for (const line of lines) line.text = `  ${line.text}`;
    return lines;
  });
  const [opening, closing] = isList ? '[]' : '{}';
  return [{ text: `${opening}`, changed: !isAlike }, ...inner, { text: `${closing}`, changed: !isAlike }];
}
