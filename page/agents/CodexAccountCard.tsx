/*
 * Shows one Codex slot as a card with its owner, its quota or the reason there is none, and two
 * ways to give it a credential. The sortable wrapper connects the card to the drag and drop of the
 * surrounding list and hands it a drag handle; the card itself knows nothing of dragging. State
 * and callbacks come in through props, so the list decides what a click does and when buttons are
 * blocked.
 */
import { useSortable } from '@dnd-kit/sortable';
import clsx from 'clsx';
import { FileJson, GripVertical, LogIn } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CodexSlot } from '#shared/agents/accounts';
import type { CodexUsage } from '#shared/agents/usage';
import { Button, IconButton, Tooltip } from '../kit';
import { OpenAiIcon } from '../shell';
import { AccountCard } from './AccountCard';
import type { CodexAccountState } from './codexAccounts';
import { resetTime } from './figures';
import { UsageBar } from './UsageBar';

/**
 * 7 days × 24 hours × 60 minutes.
 */
const WEEK_MINUTES = 10_080;

/**
 * Hours are rounded: 300 minutes give 5時間枠 and 90 give 2時間枠, since 1.5 rounds up. Below an hour
 * there is no number, so 30 gives 使用枠.
 */
export function codexWindowName(minutes: number): string {
  if (minutes >= WEEK_MINUTES) return '週間';
  return minutes >= 60 ? `${Math.round(minutes / 60)}時間枠` : '使用枠';
}

/**
 * The slot's own address goes before the measured one. Without either, the slot counts as
 * unregistered just when configured is exactly false; an unknown value says that the address is
 * unknown.
 */
function ownerOf({ email, usage, configured }: CodexAccountState): string {
  return email ?? usage?.email ?? (configured === false ? '未登録' : 'メール不明');
}

/**
 * Both can be present: a failed measurement leaves the earlier figures in place, and the reason
 * then adds that they are from the last time.
 */
const Usage = ({ usage, reason }: { usage: CodexUsage | null; reason: string | null }) => (
  <>
    {usage && (
      <UsageBar
        label={codexWindowName(usage.windowMinutes)}
        usedPercent={usage.usedPercent}
        resetsAt={resetTime(usage.resetsAt)}
      />
    )}
    {usage?.planType && <p className="text-xs text-mute">プラン: {usage.planType}</p>}
    {reason && (
      <p className="rounded-lg border border-danger/35 bg-danger/10 px-3 py-2 text-xs wrap-anywhere text-danger">
        {reason}
        {usage && '（表示は前回取得値）'}
      </p>
    )}
  </>
);

interface CodexAccountCardProps {
  name: string;
  priority: number;
  account: CodexAccountState;
  /** This slot is about to get a credential. */
  busy: boolean;
  /** Some slot is. */
  disabled: boolean;
  /**
   * Goes to the top right of the card; the sortable wrapper fills it in, which is why its own
   * props omit it.
   */
  dragHandle: ReactNode;
  onRelogin(): void;
  onRegister(): void;
}

function CodexAccountCard(props: CodexAccountCardProps) {
  const { name, priority, account, busy, disabled, dragHandle, onRelogin, onRegister } = props;
  const { usage, reason } = account;
  // Usage must be null, not an element that renders nothing, when there is neither a reading nor a
  // reason: AccountCard falls back to its "not measured" text on null. The login button of the
  // busy slot shows progress instead of looking disabled.
  return (
    <AccountCard
      icon={<OpenAiIcon />}
      name={name}
      priority={priority}
      accountLabel={ownerOf(account)}
      capturedAt={usage?.capturedAt ?? null}
      trailing={dragHandle}
      usage={usage || reason ? <Usage usage={usage} reason={reason} /> : null}
      actions={
        <div className="flex flex-wrap gap-2 *:flex-auto">
          <Tooltip text="ブラウザでChatGPTにログインし、その認証をこの枠としてCloudflareへ登録します（Codex CLIは不要）">
            <Button
              size="small"
              busy={busy}
              disabled={disabled && !busy}
              onClick={onRelogin}
              icon={<LogIn className="size-3.5" aria-hidden />}
            >
              {busy ? '登録中…' : '再ログインして登録'}
            </Button>
          </Tooltip>
          <Tooltip text="手元の auth.json を選ぶか貼り付けて、この枠としてCloudflareへ登録します">
            <Button
              size="small"
              disabled={disabled}
              onClick={onRegister}
              icon={<FileJson className="size-3.5" aria-hidden />}
            >
              auth.jsonを登録
            </Button>
          </Tooltip>
        </div>
      }
    />
  );
}

interface SortableCodexAccountCardProps extends Omit<CodexAccountCardProps, 'dragHandle'> {
  slot: CodexSlot;
  sortDisabled: boolean;
}

/** A card that people drag by its handle, or move with the keyboard from there. */
export function SortableCodexAccountCard({ slot, sortDisabled, ...card }: SortableCodexAccountCardProps) {
  // The list item is what moves, but the listeners sit on the handle alone, so the buttons in the
  // card stay usable without starting a drag. The id has to be the slot, as that is what the
  // list's SortableContext holds.
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({
    id: slot,
    disabled: sortDisabled,
  });
  // Takes just the offset from the transform. dnd-kit also supplies scale factors, which would
  // stretch a card passing over one of another size.
  return (
    <li
      ref={setNodeRef}
      style={transform ? { transform: `translate(${transform.x}px, ${transform.y}px)` } : undefined}
      className={clsx(
        transition && 'transition-transform duration-200 ease-out',
        isDragging && 'relative z-10 opacity-80',
      )}
    >
      <CodexAccountCard
        {...card}
        dragHandle={
          <IconButton
            ref={setActivatorNodeRef}
            {...attributes}
            {...listeners}
            label={`${card.name}を並び替え`}
            tooltip={sortDisabled ? '今は並び替えできません' : 'ドラッグして使用順を変える'}
            disabled={sortDisabled}
            className="-mt-1 -mr-1.5 touch-none enabled:cursor-grab"
          >
            <GripVertical className="size-4" />
          </IconButton>
        }
      />
    </li>
  );
}
