/*
 * Shows one to-do taken from a meeting and lets people decide whether it becomes a ticket and
 * where. Both decisions live in the import store under the action's id; the card holds no state of
 * its own. The checkbox and a press on the card's free area change the same selection, and the
 * select changes the assignment. The description is split into blocks and drawn as paragraphs and
 * lists.
 */
import clsx from 'clsx';
import type { MouseEvent } from 'react';
import type { MeetingActionDraft, MeetingPreview } from '#shared/meetings/meetingImport';
import { Card, Checkbox, Select } from '../kit';
import { parseDescriptionBlocks } from './description';
import { useMeetingImportStore } from './importStore';

interface ActionCardProps {
  action: MeetingActionDraft;
  /**
   * Printed as it is in front of the title, so the caller decides where counting starts.
   */
  position: number;
  destinations: MeetingPreview['availableDestinations'];
  /** Nothing can be chosen now. */
  locked: boolean;
}

/** A press on a control means the control, and a marked text is to be copied. */
const isMeantForCard = ({ target }: MouseEvent) =>
  !(target as Element).closest('input, select, option, button, label, a') && getSelection()?.isCollapsed !== false;

/** One to-do with everything that people need to decide about it. */
export function ActionCard({ action, position, destinations, locked }: ActionCardProps) {
  // confidence is a fraction that is rounded for display: 0.876 is shown as 88%. A
  // suggestedDestinationKey of 'UNKNOWN' reads 判定なし. The suggestion is only displayed here; the
  // select takes its value from the store.
  const { id, title, description, assigneeName, dueDate, evidence, confidence, suggestedDestinationKey } = action;
  // The selector yields a plain boolean, so selecting another card does not render this one again.
  const selected = useMeetingImportStore((store) => store.selectedActionIds.has(id));
  // No assignment becomes '', the value of the placeholder option. On a selected card that marks
  // the select as invalid; on an unselected one the select is disabled and not marked.
  const destination = useMeetingImportStore((store) => store.assignments[id] ?? '');
  // Actions are taken without subscribing, so they cause no render.
  const { setActionSelected, setAssignment } = useMeetingImportStore.getState();

  function toggle(event: MouseEvent) {
    // Clicks on the controls bubble up to the wrapper. Without the check, opening the select would
    // also deselect the to-do, and letting go after marking text would toggle it. The locked test
    // is needed here because a div, unlike the controls, cannot be disabled.
    if (!locked && isMeantForCard(event)) setActionSelected(id, !selected);
  }
  return (
    // The keyboard has the card's checkbox.
    // biome-ignore lint/a11y: see above
    <div onClick={toggle}>
      <Card className={clsx('flex gap-3', !selected && 'bg-none! opacity-65', !locked && 'cursor-pointer')}>
        <Checkbox
          aria-label={`「${title}」を起票対象にする`}
          checked={selected}
          disabled={locked}
          onChange={(checked) => setActionSelected(id, checked)}
          className="shrink-0"
        />
        <div className="flex min-w-0 flex-1 flex-col gap-2">
          <div className="flex items-start gap-3">
            <h3 className="min-w-0 flex-1 text-base wrap-anywhere">
              <span className="mr-2 text-mute tabular-nums">{position}</span>
              {title}
            </h3>
            <span className="shrink-0 pt-1 text-xs text-mute tabular-nums">確度 {Math.round(confidence * 100)}%</span>
          </div>
          <ActionDescription text={description} />
          <dl className="flex flex-wrap gap-x-6 gap-y-1 text-xs">
            <PreviewMeta label="会議上の担当" value={assigneeName} />
            <PreviewMeta label="会議上の期限" value={dueDate} />
          </dl>
          <p className="text-xs leading-relaxed wrap-anywhere text-mute">抽出根拠: {evidence}</p>
          <div className="flex flex-wrap items-center justify-between gap-2 border-t border-line pt-2 text-xs text-mute">
            AI推定: {suggestedDestinationKey === 'UNKNOWN' ? '判定なし' : suggestedDestinationKey}
            <span className="flex min-w-0 items-center gap-2 whitespace-nowrap">
              登録先
              <Select
                aria-label={`「${title}」の登録先`}
                value={destination}
                disabled={locked || !selected}
                aria-invalid={(selected && destination === '') || undefined}
                onChange={(event) => setAssignment(id, event.target.value)}
              >
                <option value="">登録先を選択</option>
                {destinations.map(({ key, name }) => (
                  <option key={key} value={key}>
                    {name}
                  </option>
                ))}
              </Select>
            </span>
          </div>
        </div>
      </Card>
    </div>
  );
}

/**
 * Null reads 未指定; an empty string is not null and would show as an empty value.
 */
const PreviewMeta = ({ label, value }: { label: string; value: string | null }) => (
  <div className="flex gap-1.5">
    <dt className="text-mute">{label}</dt>
    <dd className="font-semibold">{value ?? '未指定'}</dd>
  </div>
);

/** The pieces of a text never change places, so their place is their key. */
const inOrder = <Piece,>(pieces: readonly Piece[]) => pieces.map((piece, index) => ({ piece, key: String(index) }));

/**
 * A list block becomes bullets. Other blocks become paragraphs, and a heading differs from plain
 * text by its style alone, so it adds no heading level below the card's h3.
 */
const ActionDescription = ({ text }: { text: string }) => (
  <div className="flex flex-col gap-1 text-sm leading-relaxed wrap-anywhere">
    {inOrder(parseDescriptionBlocks(text)).map(({ piece: block, key }) =>
      block.kind === 'list' ? (
        <ul key={key} className="list-disc pl-5">
          {inOrder(block.items).map(({ piece: item, key: itemKey }) => (
            <li key={itemKey}>{item}</li>
          ))}
        </ul>
      ) : (
        <p key={key} className={clsx(block.kind === 'heading' && 'mt-1 text-xs font-bold')}>
          {block.text}
        </p>
      ),
    )}
  </div>
);
