import clsx from 'clsx';
import { FlaskConical, Play } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../kit';
import { useResizableWidth } from '../shell';
import { RunHistory } from './RunHistory';
import { useIntegrationTestStore } from './testStore';

interface TestPaneProps {
  teamName: string;
  /** Null while there is nothing to run. */
  onRun: (() => void) | null;
  /** The tabs of the main area. */
  children: ReactNode;
}

/** The left side of the test page. */
export function TestPane({ teamName, onRun, children }: TestPaneProps) {
  const { width, resizing, startResize } = useResizableWidth({
    storageKey: 'test-run-pane-width',
    defaultWidth: 292,
    minWidth: 248,
    maxRatio: 0.4,
    anchor: 'left',
  });
  const manifestWarning = useIntegrationTestStore((store) => store.manifestWarning);
  const runsError = useIntegrationTestStore((store) => store.runsError);
  return (
    <aside style={{ width }} className="relative flex shrink-0 flex-col border-r border-line bg-surface">
      <div className="flex shrink-0 flex-col gap-3 px-4 pt-4 pb-4">
        <div className="flex items-center gap-3">
          <span className="flex size-9 shrink-0 items-center justify-center rounded-xl bg-accent/12 text-accent">
            <FlaskConical aria-hidden className="size-4.5" />
          </span>
          <div className="min-w-0">
            <p className="text-[10px] font-semibold tracking-[0.18em] text-mute">INTEGRATION</p>
            <h1 className="truncate text-lg leading-tight">テストセンター</h1>
          </div>
        </div>
        <Button
          tone="accent"
          disabled={!onRun}
          onClick={onRun ?? undefined}
          icon={<Play aria-hidden className="size-3.5" />}
        >
          テストを実行
        </Button>
        {[manifestWarning, runsError].map(
          (warning) =>
            warning && (
              <p key={warning} role="status" className="text-xs text-warning wrap-anywhere">
                {warning}
              </p>
            ),
        )}
        {children}
      </div>
      <RunHistory teamName={teamName} />
      <div
        title="ドラッグで幅を変更"
        onPointerDown={(press) => startResize(press)}
        className={clsx(
          'absolute inset-y-0 -right-1 z-10 w-2 cursor-col-resize touch-none hover:bg-accent/30',
          resizing && 'bg-accent/50',
        )}
      />
    </aside>
  );
}
