/*
 * Lays out the side pane from top to bottom: heading, run button, warnings, the tabs passed in as
 * children, and the run history. The pane takes the warnings from the store itself, whereas
 * starting a run is left to the page through `onRun`.
 */
import { FlaskConical, Play } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, PaneHeading } from '../kit';
import { SidePane } from '../shell';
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
  // A warning about the catalogue and an error from the run list are independent: either, both or
  // neither may show. They don't block the run button, which depends on `onRun` alone.
  const manifestWarning = useIntegrationTestStore((store) => store.manifestWarning);
  const runsError = useIntegrationTestStore((store) => store.runsError);
  // The button takes undefined and not null for a missing handler, hence the `??` below.
  return (
    <SidePane storageKey="test-run-pane-width">
      <div className="flex shrink-0 flex-col gap-3 px-4 pt-4 pb-4">
        <PaneHeading eyebrow="INTEGRATION" icon={<FlaskConical />} title="テストセンター" />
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
    </SidePane>
  );
}
