import { ticketUrl } from '#shared/board/board';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { IDENTIFIER_PATTERN } from '#shared/core/ticketLink';

const TICKET_PAGE = new RegExp(`^/t/(${IDENTIFIER_PATTERN})/?$`);

/** The ticket whose page on the platform an address leads to, or null. */
export function ticketOfAddress(address: string): string | null {
  if (!URL.canParse(address, PLATFORM_ORIGIN)) return null;
  const { origin, pathname } = new URL(address, PLATFORM_ORIGIN);
  return origin === PLATFORM_ORIGIN ? (TICKET_PAGE.exec(pathname)?.[1] ?? null) : null;
}

/** As much of a parsed Markdown text as matters here. */
interface TextNode {
  type: string;
  value?: string;
  url?: string;
  children?: TextNode[];
}

/**
 * Makes links of the project's tickets where a text names them, such as "PEL-123". Only the project's own prefix
 * tells them from names such as "UTF-8". What already is a link or code stays as it is.
 */
export function linkTickets(prefix: string) {
  // An identifier inside a longer word, such as a branch's name, is part of that word.
  const mentioned = new RegExp(`(?<![\\w/.-])(${prefix}-\\d{1,9})(?![\\w/-])`);

  const linked = (node: TextNode): TextNode[] => {
    if (node.type === 'link' || node.type === 'linkReference') return [node];
    if (node.type === 'text') {
      // Of the pieces every second one is an identifier.
      return (node.value ?? '').split(mentioned).map((value, place) => {
        const text = { type: 'text', value };
        return place % 2 === 0 ? text : { type: 'link', url: ticketUrl(value), children: [text] };
      });
    }
    return [node.children ? { ...node, children: node.children.flatMap(linked) } : node];
  };
  return (tree: TextNode): void => {
    tree.children = tree.children?.flatMap(linked);
  };
}
