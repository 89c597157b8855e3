/*
 * Sums up a copy that is being set up and offers the button that submits it for a preview. The
 * route comes in through props, while scope, selection and mode are read from the editor in the
 * copy store. Whether submitting is possible is decided by the parent, which also does the work in
 * onSubmit.
 */
import { ArrowRight, Eye } from 'lucide-react';
import { useId } from 'react';
import { Button, Card } from '../kit';
import { type Route, routeLabels, SHORT_MODE_LABELS } from './copyLabels';
import { useDataCopyStore } from './copyStore';

interface CopyStartBarProps extends Route {
  busy: boolean;
  /**
   * Null lets the button be pressed. A text disables it, unless busy is set, and replaces the
   * default help line that the button is described by.
   */
  disabledReason: string | null;
  onSubmit(): void;
}

/** Sums up what will be copied, and what is still missing. */
export function CopyStartBar({ busy, disabledReason, onSubmit, ...route }: CopyStartBarProps) {
  // With three entries selected, the scope 'tree' reads "3か所を丸ごと" and the other scope "3件".
  const { scope, selected, mode } = useDataCopyStore((store) => store.editor);
  const { from, to } = routeLabels(route);
  const helpId = useId();
  return (
    <Card className="flex flex-wrap items-center gap-x-6 gap-y-2">
      <div className="min-w-0 flex-1 basis-80">
        <p className="flex flex-wrap items-center gap-x-1.5 text-sm font-semibold tabular-nums">
          {from}
          <ArrowRight aria-label="から" className="size-3.5 text-accent" />
          {to}・{scope === 'tree' ? `${selected.length}か所を丸ごと` : `${selected.length}件`}
        </p>
        <p className="text-xs text-mute">{SHORT_MODE_LABELS[mode]} / まず差分を確認します</p>
      </div>
      <Button
        tone="accent"
        icon={<Eye aria-hidden className="size-3.5" />}
        aria-describedby={helpId}
        busy={busy}
        disabled={!busy && disabledReason !== null}
        onClick={onSubmit}
      >
        コピーのプレビューを作成
      </Button>
      <p id={helpId} aria-live="polite" className="basis-full text-xs text-mute">
        {disabledReason ?? 'この操作ではまだ書き込みません。次の画面で件数と差分を確認してから適用します。'}
      </p>
    </Card>
  );
}
