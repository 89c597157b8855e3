/*
 * Condenses the state of several stores into one row of small segments: sync, project, board
 * counts, running work, ticket speech and versions. Each segment subscribes to just the values it
 * shows, so a change in one store does not redraw the whole bar. `StatusBar` asks `onOpenPage` for
 * a handler per page and hands it down; where it gets undefined, the segment is plain text instead
 * of a button. Segments without anything to report return null, together with the divider they
 * bring along.
 */
import {
  ArrowUp,
  FlaskConical,
  MessageCircleQuestionMark,
  Rocket,
  TriangleAlert,
  Volume2,
  VolumeX,
} from 'lucide-react';
import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import { normalizedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { UpdateStatus } from '#shared/core/updates';
import { useBoardStore } from '../board';
import { Spinner } from '../kit';
import {
  avatarColor,
  formatClock,
  isUpdatePending,
  type PageId,
  relativeTime,
  ThemePicker,
  teamInitial,
  updateVersion,
  useTeamProfilesStore,
  useUpdateStatus,
} from '../shell';
import { useIntegrationTestStore } from '../tests';
import { refreshTicketSpeechVoice, ticketSpeechCredit, useQaChatStore, useTicketSpeechVoice } from '../voice';
import { boardCounts } from './boardCounts';
import { Divider, Dot, Segment } from './StatusSegment';
import { UsageSegments } from './UsageSegments';
import { WorkflowSegment } from './WorkflowSegment';

interface StatusBarProps {
  settings: AppSettings;
  /** The segments are shortcuts to pages; those to pages that do not exist only tell. */
  onOpenPage(id: PageId): (() => void) | undefined;
}

/** What stands how, in one line that is always in the same order. */
export function StatusBar({ settings, onOpenPage }: StatusBarProps) {
  return (
    <footer className="theme-chrome flex h-7 shrink-0 items-center overflow-hidden border-t border-line font-mono text-[10px] text-mute select-none">
      <SyncSegment onOpenBoard={onOpenPage('board')} />
      <Divider />
      <ProjectSegment teamName={settings.teamName} onOpen={onOpenPage('team')} />
      <WorkflowSegment />
      <Divider />
      <BoardSegments onOpen={onOpenPage('board')} />
      <ActivitySegments onOpenQuestions={onOpenPage('qa')} onOpenTests={onOpenPage('test')} />
      <TicketSpeechIndicator enabled={settings.ticketStatusSpeech} onOpen={onOpenPage('settings')} />
      <UsageSegments />
      <Divider />
      <VersionSegment />
      <ThemePicker settings={settings} />
    </footer>
  );
}

/**
 * Stays clickable even without a board page, because its click handler refreshes in any case and
 * treats opening the board as an extra.
 */
function SyncSegment({ onOpenBoard }: { onOpenBoard?: () => void }) {
  const syncStatus = useBoardStore((store) => store.syncStatus);
  const syncError = useBoardStore((store) => store.syncError);
  const lastSyncAt = useBoardStore((store) => store.lastSyncAt);
  const refresh = useBoardStore((store) => store.refresh);
  const failed = syncStatus === 'error';
  // Empty before the first successful sync, so the tooltip then simply leaves out the age.
  const ago = lastSyncAt ? `(${relativeTime(lastSyncAt)})` : '';
  return (
    <Segment
      tone={failed ? 'danger' : 'default'}
      title={
        failed ? `同期エラー: ${syncError ?? '不明'}(クリックで再試行)` : `チケットを同期${ago}。クリックで今すぐ更新`
      }
      onClick={() => {
        // Retries first, then opens the board if the sync had failed when this was drawn. `failed`
        // belongs to that render and does not change through the refresh just started.
        refresh();
        if (failed) onOpenBoard?.();
      }}
    >
      <Dot tone={failed ? 'danger' : syncStatus === 'syncing' ? 'accent' : 'ok'} pulse={syncStatus === 'syncing'} />
      {failed ? '同期エラー' : `同期 ${formatClock(lastSyncAt)}`}
    </Segment>
  );
}

function ProjectSegment({ teamName, onOpen }: { teamName: string; onOpen?: () => void }) {
  // Calls the store's own lookup inside the selector, so the segment redraws when the answer for
  // this project changes, not with each profile.
  const inProduction = useTeamProfilesStore((store) => store.isInProduction(teamName));
  // Text, avatar colour and initial all come from this normalized form, while the production
  // lookup above gets the name as it is in the settings.
  const name = normalizedProjectName(teamName);
  return (
    <Segment
      title={`プロジェクト: ${name}${inProduction ? '(本番運用中)' : ''}。クリックでチーム設定`}
      onClick={onOpen}
    >
      <span
        className="flex size-4 items-center justify-center rounded-full text-[8px] font-bold text-white"
        style={{ background: avatarColor(name) }}
      >
        {teamInitial(name)}
      </span>
      <span className="max-w-40 truncate">{name}</span>
      {inProduction && (
        <span className="flex items-center gap-0.5 rounded-sm bg-danger/12 px-1 font-semibold text-danger">
          <Rocket className="size-2.5" aria-hidden /> 本番
        </span>
      )}
    </Segment>
  );
}

function BoardSegments({ onOpen }: { onOpen?: () => void }) {
  const snapshot = useBoardStore((store) => store.snapshot);
  // Before the first snapshot nothing is shown, rather than zeros that would look like real
  // counts.
  if (!snapshot) return null;
  // The warning segment has its own condition below: with 3, 2, 4 and 0 the counts 3, 2 and 4
  // appear and the warning stays away; from 1 on it joins them.
  const { backlog, unstarted, started, needsHuman } = boardCounts(snapshot);
  return (
    <>
      <Segment title="課題発生(受付) / 未対応 / 進行中(実装・レビュー・検証)の件数。クリックでボード" onClick={onOpen}>
        <span>
          受付 <b>{backlog}</b>
        </span>
        <span className="opacity-50">·</span>
        <span>
          未対応 <b>{unstarted}</b>
        </span>
        <span className="opacity-50">·</span>
        <span>
          進行中 <b>{started}</b>
        </span>
      </Segment>
      {needsHuman > 0 && (
        <Segment tone="warn" title="人間のアクション待ち(要対応ラベル・要人間対応)。クリックでボード" onClick={onOpen}>
          <TriangleAlert className="size-3" aria-hidden />
          <span>
            要対応 <b>{needsHuman}</b>
          </span>
        </Segment>
      )}
    </>
  );
}

/** What this window is busy with while people are elsewhere. */
function ActivitySegments(props: { onOpenQuestions?: () => void; onOpenTests?: () => void }) {
  const isAnswering = useQaChatStore((store) => store.busy);
  // Selects the number of runs instead of the object, so progress inside a run does not redraw the
  // segment; a started or finished run does.
  const runs = useIntegrationTestStore(({ myRuns }) => Object.keys(myRuns).length);
  // Returns before the divider, so an idle window shows no stray line. With both activities going
  // on, they share that one divider.
  if (!isAnswering && runs === 0) return null;
  return (
    <>
      <Divider />
      {isAnswering && (
        <Segment tone="accent" title="仕様Q&Aの回答を作成中(クリックで質問ページ)" onClick={props.onOpenQuestions}>
          <Spinner className="size-3" />
          <MessageCircleQuestionMark className="size-3" aria-hidden />
          <span>質問に回答中</span>
        </Segment>
      )}
      {runs > 0 && (
        <Segment tone="accent" title="結合テストを実行中(クリックでテストページ)" onClick={props.onOpenTests}>
          <Spinner className="size-3" />
          <FlaskConical className="size-3" aria-hidden />
          <span>結合テスト {runs}件</span>
        </Segment>
      )}
    </>
  );
}

function TicketSpeechIndicator({ enabled, onOpen }: { enabled: boolean; onOpen?: () => void }) {
  const status = useTicketSpeechVoice((store) => store.status);
  useEffect(() => {
    // Runs on mount if speech is on, and again each time it is switched on. While it is off, the
    // voice status is not asked for, since the segment does not show it then.
    if (enabled) refreshTicketSpeechVoice();
  }, [enabled]);
  const Icon = enabled ? Volume2 : VolumeX;
  return (
    <Segment title={`ステータス変更の音声報告: ${enabled ? 'オン' : 'オフ'}。設定で変更できます`} onClick={onOpen}>
      <Icon className="size-3" aria-hidden />
      <span className="text-[9px]">{enabled ? ticketSpeechCredit(status) : '音声報告オフ'}</span>
    </Segment>
  );
}

/**
 * Tests the downloaded state first, because a finished download still counts as pending and would
 * otherwise be described as downloading. Without an update the own version is named: "1.4.0" gives
 * "tavin-dev-ops v1.4.0", and an empty one just the app name.
 */
function versionTitle(version: string, status: UpdateStatus): string {
  if (status.state === 'downloaded') {
    return `新しいバージョン v${status.version} の準備ができました(左下のアプリアイコンから更新)`;
  }
  if (isUpdatePending(status)) return `新しいバージョン v${updateVersion(status) ?? ''} をダウンロード中`;
  return version ? `tavin-dev-ops v${version}` : 'tavin-dev-ops';
}

function VersionSegment() {
  const status = useUpdateStatus();
  const [version, setVersion] = useState('');
  useEffect(() => {
    // Asked once, as the running version does not change under an open window. A failure is
    // swallowed on purpose of display: the version stays empty and the segment shows no number.
    quillmark.getAppVersion().then(setVersion, () => {});
  }, []);
  const pending = isUpdatePending(status);
  const coming = updateVersion(status);
  return (
    <Segment tone={pending ? 'accent' : 'default'} title={versionTitle(version, status)}>
      {version && `v${version}`}
      {pending && (
        <span className="flex items-center gap-0.5 rounded-full bg-accent px-1.5 text-on-accent">
          <ArrowUp className="size-2.5" aria-hidden />
          {coming ? `v${coming}` : '新版'}
        </span>
      )}
    </Segment>
  );
}
