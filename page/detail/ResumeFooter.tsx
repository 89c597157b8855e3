/*
 * Renders the notices about a resume request, the switch for the model and the buttons that send
 * or follow up. It holds no state: the request and the obstacle come in as props, and each press
 * goes back out through a callback. Several notices can be visible at once, since each depends on
 * its own field.
 */
import { Play } from 'lucide-react';
import { Button, Notice, Switch } from '../kit';
import type { ResumeState } from './resumeRequest';

interface ResumeFooterProps {
  request: ResumeState;
  /** Why it cannot be done now. */
  obstacle: string | null;
  /**
   * Held by RescueTab and sent along with the request; the switch only displays it and reports
   * changes.
   */
  fableEnabled: boolean;
  onFable(on: boolean): void;
  /** Reads again what the server asks for. */
  onCheck(): void;
  /**
   * Can be pressed only when there is no obstacle. While sending, an obstacle does not grey the
   * button out, which shows itself as busy instead.
   */
  onSend(): void;
  /** Asks what became of the request whose outcome is unknown. */
  onRetry(): void;
}

/** Sends the agent back to the ticket, or says what stands in the way. */
export function ResumeFooter(props: ResumeFooterProps) {
  const { request, obstacle, fableEnabled, onFable, onCheck, onSend, onRetry } = props;
  // A failed check comes with a button to check again, whereas error is plain text. An open
  // request adds the button that asks for its result, disabled while sending so that the two do
  // not overlap.
  const { checkError, progress, sending, open, error } = request;
  return (
    <div className="flex max-h-1/2 shrink-0 flex-col gap-2 overflow-y-auto border-t border-line px-5 py-3 scrollbar-thin">
      {checkError && (
        <Notice
          tone="danger"
          action={
            <Button size="small" onClick={onCheck}>
              再試行
            </Button>
          }
        >
          {checkError}
        </Notice>
      )}
      {progress && <Notice tone="info">{progress}</Notice>}
      {error && <Notice tone="danger">{error}</Notice>}
      <Switch
        aria-label="Fableで実装"
        checked={fableEnabled}
        onChange={onFable}
        title="ONにすると再開後の実装ノードで Claude Fable 5.2 を使います(レビュー・検証は通常どおり)。トークン量は通常の約2倍になります"
        hint="Fableで実装すると、通常(Opus 5)に比べてトークン量が約2倍になります。行き詰まりが続く難しい実装だけONにしてください"
      >
        <span className="flex flex-wrap items-baseline gap-x-3">
          <span className="font-semibold">Fableで実装</span>
          <span className="text-xs text-mute">
            再開後の実装は {fableEnabled ? 'Claude Fable 5.2' : 'Claude Opus 5(既定)'}
          </span>
        </span>
      </Switch>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Button
          tone="accent"
          icon={<Play className="size-3.5" />}
          busy={sending}
          disabled={obstacle !== null && !sending}
          onClick={onSend}
        >
          この方針で再開する
        </Button>
        {obstacle && <span className="min-w-0 flex-1 text-xs wrap-anywhere text-mute">{obstacle}</span>}
      </div>
      {open && (
        <Button size="small" className="self-start" disabled={sending} onClick={onRetry}>
          同じ受付IDで結果を再確認する
        </Button>
      )}
    </div>
  );
}
