/*
 * Lists the Codex slots in their order of use and lets people change that order or register a
 * credential. The order lives in the store: it is loaded on mount, the cards are drawn from it,
 * and a drop computes a new one and hands it back to be saved. Only the open credential dialog and
 * whether a drag is under way are kept here. While a registration runs in one slot, the others are
 * blocked and sorting is off.
 */
import {
  type Announcements,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { rectSortingStrategy, SortableContext, sortableKeyboardCoordinates } from '@dnd-kit/sortable';
import { GripVertical } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { CodexSlot } from '#shared/agents/accounts';
import { Notice, Spinner, useLayer } from '../kit';
import { formatLocalDateTime } from '../shell';
import { AccountCards } from './AccountCard';
import { useAiUsageStore } from './aiUsageStore';
import { SortableCodexAccountCard } from './CodexAccountCard';
import { CodexCredentialModal } from './CodexCredentialModal';
import { codexSlotName, isCodexSlot, reorderCodexSlots } from './codexOrder';

/** The pointer moves this far with the button held before a press is a drag. */
const DRAG_DISTANCE = 6;

/** A drag by pointer or keyboard ends as it does when the window is hidden. */
const cancelDrag = () => window.dispatchEvent(new Event('visibilitychange'));

/** The Codex accounts in their order of use, which people change by dragging them. */
export function CodexAccountList() {
  const store = useAiUsageStore();
  const { codexOrder, codexReloginSlot, codexReloginNote, loadCodexOrder } = store;
  // The slot whose dialog is open, or null for none.
  const [credentialSlot, setCredentialSlot] = useState<CodexSlot | null>(null);
  const [dragging, setDragging] = useState(false);
  // The distance keeps a plain click on the handle from counting as a drag. The keyboard sensor
  // needs the sortable getter so that an arrow key moves the card to the next place rather than by
  // a few pixels.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_DISTANCE } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  // Claims Escape during a drag alone. The cancelled drag comes back through onDragCancel, which
  // clears the flag and releases the key.
  useLayer({ open: dragging, onEscape: cancelDrag });
  // Runs again if loadCodexOrder changes identity, so the store has to keep handing out the same
  // function.
  useEffect(() => {
    loadCodexOrder();
  }, [loadCodexOrder]);

  // The name belongs to the place, not the slot: whichever slot moves to the front becomes 主アカウント.
  const nameOf = (slot: CodexSlot) => codexSlotName(slot, codexOrder);
  // Counts from 1 for people; an id that is not in the order would give 0.
  const placeOf = (id: unknown) => codexOrder.indexOf(id as CodexSlot) + 1;
  // Read out by screen readers. The order does not change during a drag, so the place of the card
  // underneath is where the dragged one will land: over the third card, that is 3.
  const announcements: Announcements = {
    onDragStart: ({ active }) => `${placeOf(active.id)}番目の位置です`,
    onDragOver: ({ over }) => (over ? `${placeOf(over.id)}番目の位置です` : undefined),
    onDragEnd: ({ over }) => (over ? `${placeOf(over.id)}番目に置きました` : '元の位置に戻しました'),
    onDragCancel: () => '元の位置に戻しました',
  };

  // Without a card underneath, over is null and the target becomes the text "undefined", which is
  // no slot, so nothing is saved. The flag is cleared in either case, or Escape would stay
  // claimed.
  function drop({ active, over }: DragEndEvent) {
    setDragging(false);
    const [dragged, target] = [String(active.id), String(over?.id)];
    if (isCodexSlot(dragged) && isCodexSlot(target))
      store.saveCodexOrder(reorderCodexSlots(codexOrder, dragged, target));
  }

  // Sorting is blocked when codexOrderSupported is exactly false, so cards can be dragged while
  // the answer is still unknown. The dialog gets the same note as the notice above the list, and
  // decides by itself whether the note concerns its own attempt.
  return (
    <>
      {codexReloginNote && <Notice>{codexReloginNote}</Notice>}
      <OrderStatus />
      <DndContext
        sensors={sensors}
        collisionDetection={closestCenter}
        accessibility={{
          announcements,
          screenReaderInstructions: {
            draggable:
              'スペースキーで持ち上げ、矢印キーで動かし、もう一度スペースキーで置きます。Escapeキーで戻します。',
          },
        }}
        onDragStart={() => setDragging(true)}
        onDragEnd={drop}
        onDragCancel={() => setDragging(false)}
      >
        <SortableContext items={codexOrder} strategy={rectSortingStrategy}>
          <AccountCards wide>
            {codexOrder.map((slot, index) => (
              <SortableCodexAccountCard
                key={slot}
                slot={slot}
                name={nameOf(slot)}
                priority={index + 1}
                account={store.codexAccounts[slot]}
                busy={codexReloginSlot === slot}
                disabled={codexReloginSlot !== null}
                sortDisabled={
                  codexReloginSlot !== null || store.codexOrderSaving || store.codexOrderSupported === false
                }
                onRelogin={() => store.reloginCodex(slot)}
                onRegister={() => setCredentialSlot(slot)}
              />
            ))}
          </AccountCards>
        </SortableContext>
      </DndContext>
      {credentialSlot && (
        <CodexCredentialModal
          slot={credentialSlot}
          slotName={nameOf(credentialSlot)}
          busy={codexReloginSlot === credentialSlot}
          note={codexReloginNote}
          onClose={() => setCredentialSlot(null)}
          onPickFile={store.pickCodexCredentialFile}
          onSubmit={store.registerCodexCredential}
        />
      )}
    </>
  );
}

/** Who changed the order last, and whether it can be changed now. */
function OrderStatus() {
  // While a save runs, its progress takes the place of the last change, which is about to be
  // outdated. The order note is independent of both and can stand beside them.
  const { codexOrderSaving, codexOrderMeta, codexOrderSupported, codexOrderNote } = useAiUsageStore();
  return (
    <p role="status" className="flex min-h-5 flex-wrap items-center gap-x-4 gap-y-1 text-xs text-mute">
      <span className="flex items-center gap-1">
        <GripVertical className="size-3.5" aria-hidden />
        カード右上のハンドルをドラッグすると使用順(全メンバー共通)を変えられます
      </span>
      {codexOrderSaving && (
        <span className="flex items-center gap-1">
          <Spinner className="size-3" />
          並び順を保存中…
        </span>
      )}
      {!codexOrderSaving && codexOrderMeta && (
        <span>
          並び順: {codexOrderMeta.updatedBy}さんが {formatLocalDateTime(codexOrderMeta.updatedAt)} に変更
        </span>
      )}
      {codexOrderSupported === false && <span className="text-warning">基盤が並び替えに未対応のため固定順です</span>}
      {codexOrderNote && <span className="text-danger">{codexOrderNote}</span>}
    </p>
  );
}
