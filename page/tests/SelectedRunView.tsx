/*
 * Shows one chosen run in whichever state it is in: live progress, a notice that it was stopped,
 * or its result. A selection has two sides, `own` with progress of its own and `listed` with the
 * record from the history, and either may be absent. The live part combines both sides with what
 * the store holds under the listed request id, and a stop passes through a confirmation before it
 * reaches the store. The ended part only reads the store and moves from loading to a result, or to
 * an error with a retry.
 */
import { CircleStop, CircleX, ExternalLink } from 'lucide-react';
import { useState } from 'react';
import type { IntegrationRunSummary, TestUnit } from '#shared/tests/records';
import { Button, buttonLook, Card, ConfirmDialog, EmptyState, Loading } from '../kit';
import { useNow } from '../shell';
import { isCloudflareRunUrl, RunLiveView } from './RunLiveView';
import { RunResultView } from './RunResultView';
import { activeCampaign } from './refresh';
import { isRunning, joinNames, scopeLabel } from './runHistory';
import type { RunSelection } from './runSelection';
import { useIntegrationTestStore } from './testStore';

interface SelectedRunViewProps {
  selection: RunSelection;
  onOpenSpec(unit: TestUnit): void;
}

/** The chosen run: its progress while it is under way, afterwards what it found. */
export function SelectedRunView({ selection, onOpenSpec }: SelectedRunViewProps) {
  const { own, listed } = selection;
  // `own` is checked first, so such a run keeps the live view even when its record isn't listed
  // yet or no longer counts as running. Below this line only `listed` matters.
  if (own || (listed && isRunning(listed))) return <LiveRun {...selection} />;
  if (!listed) return null;
  return listed.conclusion === 'cancelled' ? (
    <StoppedRun run={listed} />
  ) : (
    <EndedRun run={listed} onOpenSpec={onOpenSpec} />
  );
}

/**
 * An unreadable time gives null instead of a NaN count. A start that lies ahead of `now` gives 0,
 * so the display never runs negative. A start 61,400 ms ago gives 61, one 2,600 ms ago gives 3.
 */
const secondsSince = (time: number, now: number): number | null =>
  Number.isNaN(time) ? null : Math.max(0, Math.round((now - time) / 1000));

function LiveRun({ own, listed }: RunSelection) {
  const manifest = useIntegrationTestStore((store) => store.manifest);
  // Without a listed run there is no request id to look up, so this selector and the next two pass
  // the empty value on.
  const polled = useIntegrationTestStore((store) => listed && store.liveByRequest[listed.requestId]);
  const stopping = useIntegrationTestStore((store) => listed && store.cancelRequestedRunIds[listed.requestId]);
  const stopError = useIntegrationTestStore((store) => listed && store.cancelRunErrors[listed.requestId]);
  // The request that the active campaign is working on at the moment, or undefined without a
  // campaign. It is compared with the listed run below to decide whether a stop is offered.
  const campaignRunId = useIntegrationTestStore((store) => activeCampaign(store)?.currentRequestId);
  // Holds the record itself and not just a flag. The dialog's text and the stop therefore stay
  // with the run whose button was pressed, even when a refresh replaces `listed` while the dialog
  // is open.
  const [runToStop, setRunToStop] = useState<IntegrationRunSummary | null>(null);
  const now = useNow(1000);
  // A campaign would only start the next run: it is stopped as a whole.
  const canStop = listed && isRunning(listed) && listed.requestId !== campaignRunId;
  // The names that `own` carries need no manifest, so they are preferred. A listed run has its
  // label worked out from the manifest.
  const label = own ? joinNames(own.scopeNames) : listed ? scopeLabel(listed, manifest) : '';

  return (
    <>
      <RunLiveView
        scopeLabel={label}
        live={(own ? own.progress?.live : polled) ?? null}
        stage={own?.progress?.stage ?? null}
        runUrl={(own ? own.progress?.runUrl : listed?.runUrl) ?? null}
        startedByOther={!own}
        elapsedSec={secondsSince(own?.startedAt ?? Date.parse(listed?.createdAt ?? ''), now)}
        onStop={canStop ? () => setRunToStop(listed) : null}
        stopping={stopping}
        stopError={stopError}
      />
      {runToStop && (
        <ConfirmDialog
          title="テストを停止しますか？"
          message={`${scopeLabel(runToStop, manifest)} の実行中のテストを停止します。\n未完了のケースの結果は確定されず、この実行からの自動継続も行いません。`}
          confirmLabel="テストを停止"
          tone="danger"
          onCancel={() => setRunToStop(null)}
          onConfirm={() => {
            // Closes the dialog without waiting for the stop; `stopping` and `stopError` from the
            // store then tell the live view how it goes. `runToStop` still holds the run on the
            // next line, because setting state doesn't change the constant of this render.
            setRunToStop(null);
            useIntegrationTestStore.getState().cancelRun(runToStop);
          }}
        />
      )}
    </>
  );
}

/**
 * Nothing is looked up in the store here, as the record alone is enough. The link is left out for
 * run URLs that `isCloudflareRunUrl` recognises.
 */
const StoppedRun = ({ run }: { run: IntegrationRunSummary }) => (
  <div className="flex min-h-full items-center justify-center p-6">
    <Card>
      <EmptyState
        icon={<CircleStop aria-hidden />}
        title="この通常テストは停止されました"
        action={
          !isCloudflareRunUrl(run.runUrl) && (
            <a href={run.runUrl} target="_blank" rel="noreferrer" className={buttonLook('plain', 'small')}>
              <ExternalLink aria-hidden className="size-3.5" />
              停止状態を見る
            </a>
          )
        }
      >
        未完了のケースはこのrunでは確定されていません。
      </EmptyState>
    </Card>
  </div>
);

/**
 * Starts no fetch by itself: it shows what the store has under this request id, and the retry
 * button is its only request.
 */
function EndedRun({ run, onOpenSpec }: { run: IntegrationRunSummary } & Pick<SelectedRunViewProps, 'onOpenSpec'>) {
  const manifest = useIntegrationTestStore((store) => store.manifest);
  const result = useIntegrationTestStore((store) => store.results[run.requestId]);
  const error = useIntegrationTestStore((store) => store.resultErrors[run.requestId]);
  const findingIssues = useIntegrationTestStore((store) => store.findingIssues);
  // The result is checked before the error, so a message left from a failed attempt can't hide a
  // result that is there.
  if (result) {
    return (
      <RunResultView
        scopeLabel={scopeLabel(run, manifest)}
        createdAt={run.createdAt}
        result={result}
        manifest={manifest}
        findingIssues={findingIssues}
        onOpenSpec={onOpenSpec}
      />
    );
  }
  // Neither a result nor an error means that the answer is still awaited. The test is for
  // undefined, so even an empty message leads to the card with the retry and not to endless
  // loading.
  if (error === undefined) return <Loading label="結果を読み込み中…" className="h-full" />;
  return (
    <div className="flex min-h-full items-center justify-center p-6">
      <Card role="alert">
        <EmptyState
          icon={<CircleX aria-hidden className="text-danger" />}
          title="結果を取得できませんでした"
          action={<Button onClick={() => useIntegrationTestStore.getState().retryResult(run)}>再試行</Button>}
        >
          {error}
        </EmptyState>
      </Card>
    </div>
  );
}
