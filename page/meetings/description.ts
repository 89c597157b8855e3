/**
 * Turns the flat text of a to-do back into headings, paragraphs and lists. Line breaks are first
 * put back before the marks, then each line becomes a block or joins the list before it.
 */
type DescriptionBlock = { kind: 'heading' | 'paragraph'; text: string } | { kind: 'list'; items: string[] };

/** To-dos arrive as one line in which only "###" and hyphens between blanks still tell headings and lists. */
const restoreLines = (text: string) => text.replace(/\s*(?<!#)###\s+/g, '\n### ').replace(/\s+-\s+(?=\S)/g, '\n- ');

export function parseDescriptionBlocks(description: string): DescriptionBlock[] {
  const blocks: DescriptionBlock[] = [];
  for (const line of restoreLines(description).split('\n')) {
    const text = line.trim();
    const last = blocks.at(-1);
    if (text.startsWith('### ')) {
      // Nothing tells where a heading ended, so its first word is the heading and the rest a
      // paragraph: "### B C" gives heading B and paragraph C.
      const [heading = '', ...words] = text.slice(4).trim().split(/\s+/);
      blocks.push({ kind: 'heading', text: heading });
      if (words.length > 0) blocks.push({ kind: 'paragraph', text: words.join(' ') });
    } else if (text.startsWith('- ')) {
      const item = text.slice(2).trim();
      // Blank lines add no block, so items on both sides of one share a list.
      if (last?.kind === 'list') last.items.push(item);
      else blocks.push({ kind: 'list', items: [item] });
    } else if (text) {
      blocks.push({ kind: 'paragraph', text });
    }
  }
  return blocks;
}
