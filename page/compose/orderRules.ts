import type { OrderIssue } from '#shared/compose/order';

/** How the open tickets of a project stand in the order in which the agents take them up. */

/** The ticket's place in the order, from 1 on. */
export function queuePosition(queue: readonly string[], identifier: string): number | null {
  const index = queue.indexOf(identifier);
  return index < 0 ? null : index + 1;
}

/** The open tickets of the order, first one first, and the others. The order may name tickets that are closed by now. */
export function partitionByQueue(issues: readonly OrderIssue[], queue: readonly string[]) {
  const open = new Map(issues.map((issue) => [issue.identifier, issue]));
  const inQueue = [...new Set(queue)].flatMap((identifier) => open.get(identifier) ?? []);
  return { inQueue, waiting: issues.filter((issue) => !inQueue.includes(issue)) };
}

const LOWEST = 4;
const rankOf = ({ priority }: OrderIssue) => ([1, 2, 3, LOWEST].includes(priority) ? priority : LOWEST + 1);

/** The most urgent first; those without a priority come last. */
export const sortIssuesByPriority = (issues: readonly OrderIssue[]): OrderIssue[] =>
  issues.toSorted((a, b) => rankOf(a) - rankOf(b));

export function moveItem<Item>(list: readonly Item[], from: number, to: number): Item[] {
  const isInside = (index: number) => index in list;
  const moved = [...list];
  if (isInside(from) && isInside(to)) moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}

/** The open tickets as the dialog has them: those in the order, and the others by priority. */
export interface OrderPanes {
  ordered: readonly OrderIssue[];
  pool: readonly OrderIssue[];
}
export type Pane = keyof OrderPanes;

/** Where a ticket stands in the dialog. */
export interface Place {
  pane: Pane;
  index: number;
}

/** Puts the ticket before the one at `target`, a ticket of the order in its place, or either at the end. */
export function addToOrder({ ordered, pool }: OrderPanes, { pane, index }: Place, target?: number): OrderPanes {
  if (pane === 'ordered') return { ordered: moveItem(ordered, index, target ?? ordered.length - 1), pool };
  return {
    ordered: ordered.toSpliced(target ?? ordered.length, 0, ...pool.slice(index, index + 1)),
    pool: pool.toSpliced(index, 1),
  };
}

export const removeFromOrder = ({ ordered, pool }: OrderPanes, index: number): OrderPanes => ({
  ordered: ordered.toSpliced(index, 1),
  pool: sortIssuesByPriority([...ordered.slice(index, index + 1), ...pool]),
});

/** Takes everything into the order, the most urgent first. */
export const prioritizeAll = ({ ordered, pool }: OrderPanes): OrderPanes => ({
  ordered: sortIssuesByPriority([...ordered, ...pool]),
  pool: [],
});
