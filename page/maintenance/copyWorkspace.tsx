/*
 * Connects the copy store to the maintenance page: it gives the heading, the content and the
 * history that the page's frame shows. With a copy selected the content is its detail, otherwise
 * the editor for a new one. Steps started in either go through `run`, which selects the resulting
 * copy and reports the outcome. While listed copies run in the background, a timer asks for their
 * state, and the store's updates draw the page again.
 */
import { useEffect, useLayoutEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { CopyResult, CreateCopyInput } from '#shared/maintenance/copies';
import { CopyDetail } from './CopyDetail';
import { CopyEditor } from './CopyEditor';
import { CopyHistory } from './CopyHistory';
import { isCopyRunning } from './copyProgress';
import { copyStepReport } from './copySteps';
import { useDataCopyStore } from './copyStore';
import type { MaintenanceAction } from './maintenanceRecords';
import { useDataMaintenanceStore } from './maintenanceStore';
import type { Reports } from './reports';
import type { Workspace, WorkspaceContext } from './workspace';

const REFRESH_MS = 5000;

/** The platform works on long copies by itself, also while nobody looks. */
function useRunningCopies(teamName: string, copyIds: readonly string[], { fail }: Reports) {
  // The ids become one string because the effect compares its dependencies by identity. The caller
  // builds a new array on each draw, which would restart the timer every time and could keep it
  // from ever firing. Ids must not contain a comma, since the string is split again below.
  const running = copyIds.join();
  useEffect(() => {
    // When the last copy finishes, the string changes, the old timer is cleared and no new one is
    // set.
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
  // Between a change of project and `loadCopies` the store still holds the other project's copies.
  // This keeps them out of what is returned.
  const isListed = projectKey !== null && copiesTeam === teamName;
  const copies = isListed ? store.copies : [];
  const copy = copies.find(({ id }) => id === store.selectedId);

  // Before anything is drawn, because the store still holds what another project's copy is put together from.
  useLayoutEffect(() => {
    // `loadCopies` sets `copiesTeam` at once, so the condition is false on the next draw and the
    // effect does not load in a loop.
    if (projectKey !== null && copiesTeam !== teamName) loadCopies(teamName);
  }, [projectKey, copiesTeam, teamName, loadCopies]);
  // `reports.fail` is a dependency of the timer and should stay the same function between draws,
  // or the five seconds start over.
  useRunningCopies(
    teamName,
    copies.filter(({ status }) => isCopyRunning(status)).map(({ id }) => id),
    reports,
  );

  /** What a step gives back is shown. */
  async function run(action: MaintenanceAction, answer: Promise<CopyResult>): Promise<boolean> {
    // The store gives refusals back as replies, so they are told here from `reply.error`.
    const reply = await answer;
    if (reply.ok) {
      // After a create this is what moves the page from the editor to the new copy.
      setSelectedId(reply.copy.id);
      reports.tell(copyStepReport(action, reply.copy), reply.warning);
    } else reports.fail(reply.error);
    return reply.ok;
  }

  async function submit(input: CreateCopyInput) {
    // The editor is emptied only on success. After a failure what was filled in stays and can be
    // sent again.
    if (await run('create', store.create(input))) resetEditor();
  }

  // The key gives each copy a detail of its own, so nothing typed for one, such as a confirmation,
  // carries over to the next.
  const detail = copy && (
    <CopyDetail
      key={copy.id}
      copy={copy}
      busy={busy}
      onPreview={() => run('preview', store.preview({ teamName, copyId: copy.id, confirmation: '' }))}
      onApply={(confirmation) => run('apply', store.apply({ teamName, copyId: copy.id, confirmation }))}
      onRollback={(confirmation) => run('rollback', store.rollback({ teamName, copyId: copy.id, confirmation }))}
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
          // Without a selection the content falls back to the editor.
          leave: () => setSelectedId(null),
        }
      : null,
    missingBecause: isListed && !copy && store.selectedId !== null ? store.copiesError : null,
    content:
      detail ??
      (isListed && (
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
    // Receives `close` from the frame and calls it after a choice, so the history goes away once
    // something was picked.
    history: (close) => (
      <CopyHistory
        records={copies}
        status={isListed ? store.copiesStatus : 'idle'}
        error={store.copiesError}
        selectedId={store.selectedId}
        onSelect={(copyId) => {
          const selected = copies.find(({ id }) => id === copyId);
          // The page's environment follows the target of the chosen copy, so the two agree when
          // the detail appears.
          if (selected) setView({ environment: selected.targetEnvironment });
          setSelectedId(copyId);
          close();
        }}
        onNew={() => {
          // The editor still holds what was being put together, since selecting a copy does not
          // touch it.
          setSelectedId(null);
          close();
        }}
      />
    ),
  };
}
