/** What is left of Markdown when it is read aloud, in the order in which it is taken away. */
const REPLACEMENTS: readonly (readonly [RegExp, string])[] = [
  // Code blocks; inline code keeps its words.
  [/```[\s\S]*?```/g, ''],
  [/`([^`]*)`/g, '$1'],
  // Pictures, links and bare addresses.
  [/!\[[^\]]*\]\([^)]*\)/g, ''],
  [/\[([^\]]+)\]\([^)]*\)/g, '$1'],
  [/https?:\/\/\S+/g, ''],
  // Tables: the line under the headings, then the lines between the cells.
  [/^[\s|:-]+\|[\s|:-]*$/gm, ''],
  [/\|/g, '、'],
  // Headings, bullets and numbers.
  [/^#{1,6}\s*/gm, ''],
  [/^\s*[-*+]\s+/gm, ''],
  [/^\s*\d+\.\s+/gm, ''],
  [/[*_~>]+/g, ''],
  [/\n{2,}/g, '\n'],
];

/** Markdown as plain text that can be read aloud. */
export const toSpeakableText = (markdown: string): string =>
  REPLACEMENTS.reduce((text, [pattern, words]) => text.replace(pattern, words), markdown).trim();

/** Short enough that the first sound comes soon. */
const LONGEST_PIECE = 120;

/** The text in pieces of at most `longest` characters: sentences where they fit, otherwise parts of them. */
export function splitForSpeech(text: string, longest = LONGEST_PIECE): string[] {
  return text
    .split(/(?<=[。！？!?\n])/)
    .map((sentence) => sentence.trim())
    .filter((sentence) => sentence !== '')
    .flatMap((sentence) => (sentence.length <= longest ? [sentence] : splitSentence(sentence, longest)));
}

function splitSentence(sentence: string, longest: number): string[] {
  const pieces: string[] = [];
  let piece = '';
  for (const part of sentence.split(/(?<=[、,])/)) {
    if (piece !== '' && piece.length + part.length > longest) {
      pieces.push(piece);
      piece = '';
    }
    piece += part;
    while (piece.length > longest) {
      pieces.push(piece.slice(0, longest));
      piece = piece.slice(longest);
    }
  }
  if (piece !== '') pieces.push(piece);
  return pieces;
}
