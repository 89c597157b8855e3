/*
 * Shows a test campaign in one panel: either a way to start one, with the state of that request,
 * or its progress, what is running now and how it ended. Which of the two appears depends on the
 * store, where a start that is still pending outranks a campaign already listed. The views read
 * their state through store selectors and hand starting and stopping to the callbacks in the
 * props. Lasting counts come from the campaign, and the live figures of its current run are added
 * to them for as long as that run may still be going.
 */
import clsx from 'clsx';
import {
  Activity,
  CircleCheck,
  CircleDashed,
  Clock,
  type LucideIcon,
  OctagonX,
  Play,
  RefreshCw,
  Square,
} from 'lucide-react';
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { IntegrationLiveProgress } from '#shared/tests/records';
import { Badge, Button, Notice, OutsideLink, Panel, Spinner, Tooltip } from '../kit';
import { relativeTime, useNow } from '../shell';
import { displayProgress, stopReasonLabel, streamLabel } from './campaignProgress';
import { linkedNgCases } from './findings';
import { useIsRead } from './firstReading';
import { ProgressBar } from './ProgressBar';
import { isRunning } from './runHistory';
import { useIntegrationTestStore } from './testStore';

interface CampaignProgressPanelProps {
  /**
   * Used only to label the parallel streams. The list of current scopes shows the ids themselves.
   */
  unitNames: Readonly<Record<string, string>>;
  /**
   * Blocks the start button in both views. It has no effect on stopping.
   */
  startDisabled: boolean;
  /** What a start would run, or why there is none. */
  startHint: string;
  /**
   * Called by the first start button and by the one that replaces the stop button once a campaign
   * is no longer active.
   */
  onStart(): void;
  onStop(): void;
}

/** The campaign that tests the whole catalogue by itself, for a project without a verdict ledger. */
export function CampaignProgressPanel(props: CampaignProgressPanelProps) {
  // Only the first campaign is shown. An empty list gives undefined, which leads to the start
  // view.
  const campaign = useIntegrationTestStore((store) => store.campaigns[0]);
  // While a new start waits for its first data, the start view hides the earlier campaign, whose
  // result could otherwise be taken for the new one.
  const isPending = useIntegrationTestStore((store) => store.pendingCampaign !== null);
  return campaign && !isPending ? <CampaignView {...props} campaign={campaign} /> : <StartView {...props} />;
}

const TITLE = '全自動テスト Enforce';

/**
 * Also stands in while the campaigns have not been read yet, when an empty list does not mean that
 * there are none.
 */
function StartView({ startDisabled, startHint, onStart }: CampaignProgressPanelProps) {
  const pending = useIntegrationTestStore((store) => store.pendingCampaign);
  const starting = useIntegrationTestStore((store) => store.campaignStarting);
  const loading = useIntegrationTestStore((store) => store.campaignsLoading);
  const startError = useIntegrationTestStore((store) => store.campaignStartError);
  const error = useIntegrationTestStore((store) => store.campaignsError);
  const isRead = useIsRead(loading);
  // Covers the three phases that `text` tells apart: the request is being sent, it was accepted
  // but has no data yet, or the first reading is not finished.
  const isBusy = starting || pending !== null || !isRead;
  // Errors are held back while something is under way, so the message of an earlier attempt does
  // not stand beside the spinner. Afterwards a failed start goes before a failed reading.
  const failure = isBusy ? null : (startError ?? error);

  // The order of the checks decides the message when several phases overlap. The last line is
  // reached only when `isBusy` is false, so `failure` is then the real error or null, and null
  // gives way to the hint.
  function text(): string {
    if (starting) return 'Cloudflareテストセンターへ開始を依頼しています…';
    if (pending) return '起動済みです。最初の進捗データを待っています…';
    if (!isRead) return 'Cloudflareからキャンペーンの状態を確認しています…';
    return failure ?? startHint;
  }

  // While starting, the button is marked by `busy` and not by `disabled`. A pending campaign with
  // a run address shows a link in place of the button; without an address the button stays,
  // disabled.
  return (
    <Panel icon={isBusy ? <Spinner /> : <CircleDashed aria-hidden className="size-4" />} title={TITLE}>
      <div className="flex flex-wrap items-center gap-3">
        <div role="status" className="min-w-0 flex-1 text-sm">
          <p className={clsx('wrap-anywhere', failure !== null ? 'text-danger' : 'text-mute')}>{text()}</p>
          {pending && <p className="font-mono text-xs text-mute wrap-anywhere">{pending.campaignId}</p>}
        </div>
        {pending?.runUrl ? (
          <OutsideLink href={pending.runUrl}>起動の実行ログを見る</OutsideLink>
        ) : (
          <Button
            tone="accent"
            busy={starting}
            disabled={!starting && (isBusy || startDisabled)}
            icon={<Play aria-hidden className="size-3.5" />}
            onClick={onStart}
          >
            未実施を全件実行
          </Button>
        )}
      </div>
    </Panel>
  );
}

interface StatusPresentation {
  text: string;
  tone: 'accent' | 'success' | 'danger';
  icon: LucideIcon;
}

/**
 * Aborted and stopped differ only in their text. A stop that is under way is no status of its own,
 * so the panel shows a separate badge for it in place of these.
 */
const STATUS: Readonly<Record<IntegrationCampaign['status'], StatusPresentation>> = {
  active: { text: '自動実行中', tone: 'accent', icon: Activity },
  completed: { text: '完了', tone: 'success', icon: CircleCheck },
  aborted: { text: '中断', tone: 'danger', icon: OctagonX },
  stopped: { text: '停止', tone: 'danger', icon: OctagonX },
};

interface CampaignProps extends CampaignProgressPanelProps {
  campaign: IntegrationCampaign;
}

/** The progress of the run that the campaign has under way. */
function useCampaignLive({ currentRequestId }: IntegrationCampaign): IntegrationLiveProgress | null {
  // Gives null or the very object that the store holds, never a new one, so the result keeps its
  // identity until the store's entry changes.
  return useIntegrationTestStore(({ ghRuns, liveByRequest }) => {
    // Stays undefined when the list of runs does not contain the request.
    const run = ghRuns.find(({ requestId }) => requestId === currentRequestId);
    // Only a run that is known to have ended hides its figures. A request that is missing from
    // `ghRuns` still shows what `liveByRequest` holds for it, and without a current request there
    // is nothing to look up.
    return currentRequestId === null || (run && !isRunning(run)) ? null : (liveByRequest[currentRequestId] ?? null);
  });
}

/**
 * The live section and the note on continuing appear only while the campaign is active. The
 * outcome is always rendered, because it also carries the errors of refreshing and stopping.
 */
function CampaignView(props: CampaignProps) {
  const { campaign, unitNames } = props;
  const { status, campaignId, round, runCount, maxRuns, currentScopes } = campaign;
  const live = useCampaignLive(campaign);
  const stopping = useIntegrationTestStore((store) => store.campaignStopping);
  // Compared with this campaign's id, so a stop that was asked for another campaign does not mark
  // this one.
  const stopRequested = useIntegrationTestStore((store) => store.stopRequestedCampaignId === campaignId);
  const isActive = status === 'active';
  // `icon` gets a capital letter because JSX takes a lowercase tag for an HTML element.
  const { text, tone, icon: Icon } = STATUS[status];
  // A `round` of null reads as preparation. A campaign that has ended keeps its last scopes under
  // a different heading. The two columns depend on the width of the container, not of the window.
  return (
    <Panel
      icon={<Activity aria-hidden className="size-4" />}
      title={
        <span className="flex flex-wrap items-center gap-2">
          {TITLE}
          {stopping || stopRequested ? (
            <Badge tone="warning" icon={<Spinner className="size-3" />}>
              停止処理中
            </Badge>
          ) : (
            <Badge tone={tone} icon={<Icon aria-hidden className={clsx('size-3', isActive && 'animate-pulse')} />}>
              {text}
            </Badge>
          )}
        </span>
      }
      actions={<Actions {...props} isStopping={stopping || stopRequested} />}
    >
      <div className="flex flex-col gap-4">
        <p className="truncate font-mono text-xs text-mute" title={campaignId}>
          {campaignId}
        </p>
        <div className="grid gap-5 @min-[680px]:grid-cols-[minmax(0,1fr)_16rem]">
          <Progress campaign={campaign} live={live} />
          <section className="min-w-0 text-sm">
            <h3 className="text-xs text-mute">現在の周回</h3>
            <p className="flex items-baseline justify-between">
              <span className="text-lg font-bold">{round === null ? '準備中' : `第${round}周`}</span>
              <span className="font-mono text-xs text-mute tabular-nums">
                {runCount} / {maxRuns} run
              </span>
            </p>
            <h3 className="mt-2 border-t border-line pt-2 text-xs text-mute">
              {isActive ? '今回の実行対象' : '最後の実行対象'}
            </h3>
            {currentScopes.length > 0 ? (
              <ul className="mt-1.5 flex flex-wrap gap-1.5">
                {currentScopes.map((unitId) => (
                  <li key={unitId} className="rounded-md bg-hover px-2 py-0.5 font-mono text-xs wrap-anywhere">
                    {unitId}
                  </li>
                ))}
              </ul>
            ) : (
              <p className="mt-1 text-xs text-mute">{isActive ? '次の対象を選定中です' : '対象情報はありません'}</p>
            )}
          </section>
        </div>
        {isActive && (
          <p className="flex items-start gap-2 text-xs text-mute">
            <RefreshCw aria-hidden className="mt-0.5 size-3.5 shrink-0" />
            Cloud Run更新時も確定済みケースを引き継ぎ、最新の正常なrevisionで残りだけを続行します
          </p>
        )}
        {isActive && stopRequested && (
          <Notice tone="warning">正準状態を停止中です。保存後に実行中のVMテストをキャンセルします</Notice>
        )}
        {isActive && <Live live={live} scopes={currentScopes} unitNames={unitNames} />}
        <Outcome campaign={campaign} />
      </div>
    </Panel>
  );
}

/**
 * Stop and start share one place: an active campaign offers only stopping, so this panel cannot
 * start a second one beside it.
 */
function Actions(props: CampaignProps & { isStopping: boolean }) {
  const { campaign, isStopping, startDisabled, startHint, onStart, onStop } = props;
  const starting = useIntegrationTestStore((store) => store.campaignStarting);
  // Renewed every minute by default, so the age of the last update keeps growing even when no new
  // data arrives.
  const now = useNow();
  // A disabled button sends no mouse events in browsers, so the span around it gives the tooltip
  // something to react to. The hint is passed only while starting is blocked.
  return (
    <>
      <span className="flex items-center gap-1 text-xs text-mute tabular-nums">
        <Clock aria-hidden className="size-3" />
        {relativeTime(campaign.updatedAt, now)}更新
      </span>
      {campaign.runUrl && <OutsideLink href={campaign.runUrl}>実行ログを見る</OutsideLink>}
      {campaign.status === 'active' ? (
        <Button
          size="small"
          busy={isStopping}
          icon={<Square aria-hidden className="size-3" />}
          onClick={onStop}
          className="text-danger!"
        >
          {isStopping ? '停止処理中' : 'Enforceを停止'}
        </Button>
      ) : (
        <Tooltip text={startDisabled ? startHint : ''}>
          <span>
            <Button
              size="small"
              busy={starting}
              disabled={startDisabled}
              icon={<Play aria-hidden className="size-3.5" />}
              onClick={onStart}
            >
              新しいEnforceを開始
            </Button>
          </span>
        </Tooltip>
      )}
    </>
  );
}

interface ProgressProps extends Pick<CampaignProps, 'campaign'> {
  /**
   * Null when the current run has ended or no figures for it are in the store.
   */
  live: IntegrationLiveProgress | null;
}

function Progress({ campaign, live }: ProgressProps) {
  const findings = useIntegrationTestStore((store) => store.findingIssues);
  // Counted from the linked findings and not taken from the campaign's own totals, so this number
  // can change when the findings do, even if the campaign stays the same.
  const ngCases = campaign.units.flatMap(({ cases }) => linkedNgCases(cases, findings)).length;
  const { totalCases, okCases, unknownCases, deferredCases } = campaign;
  // The percentage and the bar include live results, while the OK, unknown and deferred tiles keep
  // the campaign's own counts. The heading can therefore be ahead of the tiles during a run.
  const { processedCases, remainingCases, progressPercent, liveResolvedCases } = displayProgress(campaign, live);
  // Turns false and undefined alike into null, so each note below is either a text or null. With
  // 40 cases OK and 3 more in the current run, the tile shows 40 and the note "LIVE +3".
  const added = (campaign.status === 'active' && live?.verdictCounts) || null;
  const tiles = [
    { label: 'OK', count: okCases, tone: 'text-success', note: added && `LIVE +${added.ok}` },
    { label: 'NG', count: ngCases, tone: 'text-danger' },
    { label: '未確認', count: unknownCases, tone: 'text-warning', note: added && `LIVE +${added.unknown}` },
    { label: '保留', count: deferredCases, tone: 'text-mute', note: added && '実行前に確定' },
  ];
  return (
    <section className="min-w-0">
      <h3 className="flex flex-wrap items-center gap-2 text-xs text-mute">
        キャンペーン全体の進捗
        {liveResolvedCases > 0 && (
          <Tooltip text="実行中runでOK/NGまで判定できた一意ケース数です。正準の内訳はrun完了後に確定します">
            <span>
              <Badge tone="accent">LIVE反映 +{liveResolvedCases}件</Badge>
            </span>
          </Tooltip>
        )}
      </h3>
      <div className="flex items-baseline gap-3 tabular-nums">
        <span className="text-2xl font-bold">{progressPercent}%</span>
        <span className="flex-1 text-sm text-mute">
          {processedCases.toLocaleString()} / {totalCases.toLocaleString()} 件
        </span>
        <Badge>残り {remainingCases.toLocaleString()}</Badge>
      </div>
      <ProgressBar label="Enforceキャンペーン進捗" percent={progressPercent} className="mt-2" />
      <dl className="mt-3 grid grid-cols-4 gap-2">
        {tiles.map(({ label, count, tone, note }) => (
          <div key={label} className="min-w-0 rounded-lg border border-line px-2.5 py-1.5">
            <dt className="text-xs text-mute">{label}</dt>
            <dd title="run完了後の正準値" className={clsx('text-lg font-bold tabular-nums', tone)}>
              {count.toLocaleString()}
            </dd>
            {note && <dd className="truncate text-[10px] text-mute">{note}</dd>}
          </div>
        ))}
      </dl>
    </section>
  );
}

interface LiveProps extends Pick<CampaignProgressPanelProps, 'unitNames'> {
  live: IntegrationLiveProgress | null;
  scopes: readonly string[];
}

/**
 * Falls back in steps: the parallel streams if any is at work, else the single current case, else
 * a text that says the machine is still being prepared.
 */
function Live({ live, scopes, unitNames }: LiveProps) {
  // Idle streams are left out, so with four streams of which one has no current case the heading
  // counts three. Missing progress or missing streams give an empty list.
  const running = live?.streams?.filter((stream) => stream.current !== null) ?? [];
  const current = live?.current ?? null;
  const heading =
    running.length > 0 ? `${running.length}件を並列実行中` : current === null ? '実行ケースを取得中' : 'テストを実行中';

  // Changes are announced to screen readers once they are idle. A stream's count appears only when
  // both numbers are known; the comparison with null lets a count of 0 through.
  return (
    <section aria-live="polite">
      <h3 className="flex items-center gap-2 text-xs">
        <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-accent" />
        LIVE · {heading}
        <span className="ml-auto font-normal text-mute">30秒ごとに更新</span>
      </h3>
      {running.length > 0 ? (
        <ul className="mt-2 grid gap-2 @min-[680px]:grid-cols-2">
          {running.map((stream) => (
            <li key={stream.key} className="min-w-0 rounded-lg border border-line px-3 py-2">
              <p className="flex gap-2 text-xs text-mute">
                <span className="min-w-0 flex-1 truncate">{streamLabel(stream, scopes, unitNames)}</span>
                {stream.completed !== null && stream.total !== null && (
                  <span className="font-mono tabular-nums">
                    {stream.completed} / {stream.total}
                  </span>
                )}
              </p>
              <p title={stream.current ?? undefined} className="truncate text-sm font-semibold">
                {stream.current}
              </p>
            </li>
          ))}
        </ul>
      ) : (
        <p className="mt-2 flex items-center gap-2 rounded-lg border border-line px-3 py-2 text-sm text-mute">
          <Spinner className="size-3.5 shrink-0" />
          <span className="min-w-0 wrap-anywhere">{current ?? 'VMの準備後、実行中のケース名がここに表示されます'}</span>
        </p>
      )}
    </section>
  );
}

/**
 * The notices do not exclude each other: a stopped campaign can show its reason together with a
 * failed refresh and a failed new start.
 */
function Outcome({ campaign: { status, stopReason } }: Pick<CampaignProps, 'campaign'>) {
  // Only a warning here, because the campaign read before is still on the screen. In the start
  // view the same error is the main message.
  const error = useIntegrationTestStore((store) => store.campaignsError);
  // Shown only once the campaign is not active, as a failed start says nothing about one that is
  // running.
  const startError = useIntegrationTestStore((store) => store.campaignStartError);
  const stopError = useIntegrationTestStore((store) => store.campaignStopError);
  return (
    <>
      {(status === 'stopped' || status === 'aborted') && <Notice tone="danger">{stopReasonLabel(stopReason)}</Notice>}
      {status === 'completed' && <Notice tone="success">自動実行できるテストをすべて処理しました</Notice>}
      {error !== null && <Notice tone="warning">最新状態を更新できませんでした: {error}</Notice>}
      {startError !== null && status !== 'active' && (
        <Notice tone="danger">Enforceを開始できませんでした: {startError}</Notice>
      )}
      {stopError !== null && <Notice tone="danger">Enforceを停止できませんでした: {stopError}</Notice>}
    </>
  );
}
