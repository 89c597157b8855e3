import { type CloudflareAccountUsage, CODEX_SLOTS, type CodexSlot } from '#shared/agents/accounts';
import { accountName } from './figures';

/** The order of the Codex slots holds each of them once, always. */

export const isCodexSlot = (name: string): name is CodexSlot => (CODEX_SLOTS as readonly string[]).includes(name);

/** Slots are named by their place: a slot that moves gets another name. */
export const codexSlotName = (slot: CodexSlot, order: readonly CodexSlot[] = CODEX_SLOTS): string =>
  accountName(order.indexOf(slot));

/** What is unknown falls away, and what is missing comes last. */
export const normalizeCodexOrder = (order: readonly string[]): CodexSlot[] => [
  ...new Set([...order.filter(isCodexSlot), ...CODEX_SLOTS]),
];

export const sameCodexOrder = (first: readonly CodexSlot[], second: readonly CodexSlot[]): boolean =>
  first.join() === second.join();

/** The dragged slot takes the place of the one that it is dropped on. */
export function reorderCodexSlots(order: readonly CodexSlot[], dragged: CodexSlot, target: CodexSlot): CodexSlot[] {
  const place = order.indexOf(target);
  if (place < 0 || !order.includes(dragged)) return [...order];
  return order.filter((slot) => slot !== dragged).toSpliced(place, 0, dragged);
}

/** The order that a measurement of the platform tells, or null when it does not name every slot's place. */
export function codexOrderFromCloudflareAccounts(rows: readonly CloudflareAccountUsage[]): CodexSlot[] | null {
  const placed = rows
    .filter(({ provider, slot, order }) => provider === 'codex' && isCodexSlot(slot) && order !== undefined)
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
    .map(({ slot }) => slot);
  return CODEX_SLOTS.every((slot) => placed.includes(slot)) ? normalizeCodexOrder(placed) : null;
}
