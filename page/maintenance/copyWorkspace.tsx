import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { CopyResult, CreateCopyInput } from '#shared/maintenance/copies';
import { CopyDetail } from './CopyDetail';
import { CopyEditor } from './CopyEditor';
import { CopyHistory } from './CopyHistory';
import { isCopyRunning } from './copyProgress';
import { useDataCopyStore } from './copyStore';
import { useDataMaintenanceStore } from './maintenanceStore';
import type { Reports } from './reports';
import type { Workspace, WorkspaceContext } from './workspace';

const REFRESH_MS = 5000;

/** The platform works on long copies by itself, also while nobody looks. */
function useRunningCopies(teamName: string, copyIds: readonly string[], { fail }: Reports) {
  const running = copyIds.join();
  useEffect(() => {
    if (running === '') return;
    const timer = setInterval(() => {
      for (const copyId of running.split(',')) {
        useDataCopyStore
          .getState()
          .refresh(teamName, copyId)
          .then((problem) => problem !== null && fail(problem));
      }
    }, REFRESH_MS);
    return () => clearInterval(timer);
  }, [teamName, running, fail]);
}

/** Copies data from one environment into another. */
export function useCopyWorkspace(context: WorkspaceContext): Workspace {
  const { teamName, projectKey, environment, locked, reports, openTicketFor } = context;
  // What is being typed draws the editor alone.
  const store = useDataCopyStore(useShallow(({ editor: _, ...others }) => others));
  const { copiesTeam, busy, loadCopies, setSelectedId, resetEditor } = store;
  const { setView } = useDataMaintenanceStore.getState();
  const isListed = projectKey !== null && copiesTeam === teamName;
  const copies = isListed ? store.copies : [];
  const copy = copies.find(({ id }) => id === store.selectedId);

  useEffect(() => {
    if (projectKey !== null && copiesTeam !== teamName) loadCopies(teamName);
  }, [projectKey, copiesTeam, teamName, loadCopies]);
  useRunningCopies(
    teamName,
    copies.filter(({ status }) => isCopyRunning(status)).map(({ id }) => id),
    reports,
  );

  /** What an action gives back is shown. */
  async function run(action: Promise<CopyResult>, success: string): Promise<boolean> {
    const outcome = await action;
    const isDone = reports.tell(outcome, success);
    if (isDone) setSelectedId(outcome.copy.id);
    return isDone;
  }

  async function submit(input: CreateCopyInput) {
    const isCreated = await run(
      store.create(input),
      input.execution === 'async'
        ? '一括コピーのプレビュー計算を基盤で開始しました。完了まで履歴で進捗を確認できます'
        : 'コピーのプレビューを作成しました。件数を確認して適用してください',
    );
    if (isCreated) resetEditor();
  }

  async function apply(copyId: string, confirmation: string) {
    const outcome = await store.apply({ teamName, copyId, confirmation });
    if (outcome.ok && outcome.copy.status === 'failed') {
      reports.fail(outcome.copy.error ?? 'コピーの適用に失敗しました');
      return;
    }
    const isUnderWay = outcome.ok && isCopyRunning(outcome.copy.status);
    reports.tell(outcome, isUnderWay ? '一括コピーの適用を基盤で開始しました' : 'コピーを適用しました');
  }

  const detail = copy && (
    <CopyDetail
      key={copy.id}
      copy={copy}
      busy={busy}
      onPreview={() => run(store.preview({ teamName, copyId: copy.id, confirmation: '' }), 'プレビューを更新しました')}
      onApply={(confirmation) => apply(copy.id, confirmation)}
      onRollback={(confirmation) =>
        run(store.rollback({ teamName, copyId: copy.id, confirmation }), 'コピー先を適用前の状態へ戻しました')
      }
      onOpenTicket={() => openTicketFor(copy)}
    />
  );

  return {
    heading: copy?.title ?? '新しい環境間コピー',
    note: 'コピー元のデータは変更しません。コピー先への変更をプレビューします。',
    shown: copy
      ? {
          id: copy.id,
          isDone: copy.status === 'applied' || copy.status === 'rolled_back',
          leave: () => setSelectedId(null),
        }
      : null,
    missingBecause: isListed && !copy && store.selectedId !== null ? store.copiesError : null,
    content:
      detail ??
      (projectKey !== null && (
        <CopyEditor
          key={teamName}
          teamName={teamName}
          projectKey={projectKey}
          targetEnvironment={environment}
          onTargetEnvironmentChange={(target) => !locked && setView({ environment: target })}
          busy={locked}
          onSubmit={submit}
        />
      )),
    historyCount: copies.length,
    history: (close) => (
      <CopyHistory
        copies={copies}
        status={isListed ? store.copiesStatus : 'idle'}
        error={store.copiesError}
        selectedId={store.selectedId}
        onSelect={(copyId) => {
          const selected = copies.find(({ id }) => id === copyId);
          if (selected) setView({ environment: selected.targetEnvironment });
          setSelectedId(copyId);
          close();
        }}
        onNew={() => {
          setSelectedId(null);
          close();
        }}
      />
    ),
  };
}
