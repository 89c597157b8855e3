import type { ApiBoard, ApiTicket, ApiWorkflow } from '#shared/board/wire';
import { Failure } from '#shared/lib/failure';
import { readBoardPage } from './ticketServer';

const FULL_REFRESH_INTERVAL_MS = 10 * 60 * 1000;
const MAX_PAGES = 50;

interface Entry {
  token: string;
  cursor: number;
  tickets: ReadonlyMap<string, ApiTicket>;
  /** When the last complete read of the project finished. */
  fullAt: number;
}

interface BoardRead {
  workflow: ApiWorkflow;
  tickets: ApiTicket[];
}

/**
 * Keeps each project's tickets and brings them up to date by reading what changed since the last read.
 * Now and then everything is read anew, so that a missed change cannot stay. What is kept changes only
 * when a read has wholly succeeded.
 */
export function createBoardCache(now = Date.now) {
  const entries = new Map<string, Entry>();

  return {
    async read(
      token: string,
      projectKey: string,
      readPage: (cursor?: number) => Promise<ApiBoard>,
    ): Promise<BoardRead> {
      const kept = entries.get(projectKey);
      const reusable = kept && kept.token === token && now() - kept.fullAt < FULL_REFRESH_INTERVAL_MS;
      const tickets = new Map(reusable ? kept.tickets : []);
      let cursor = reusable ? kept.cursor : undefined;

      for (let pages = 0; pages < MAX_PAGES; pages += 1) {
        const page = await readPage(cursor);
        for (const ticket of page.tickets) {
          if (ticket.deletedAt === null) tickets.set(ticket.id, ticket);
          else tickets.delete(ticket.id);
        }
        cursor = page.cursor;
        if (!page.hasMore) {
          entries.set(projectKey, { token, cursor, tickets, fullAt: reusable ? kept.fullAt : now() });
          return { workflow: page, tickets: [...tickets.values()] };
        }
      }
      throw new Failure('課題が多すぎて最後まで読めませんでした');
    },
  };
}

const boardCache = createBoardCache();

export const readBoardTickets = (token: string, projectKey: string): Promise<BoardRead> =>
  boardCache.read(token, projectKey, (cursor) => readBoardPage(token, projectKey, cursor));
