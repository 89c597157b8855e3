/*
 * Builds the request half of the maintenance page: the editor while no request is selected,
 * otherwise the detail of the selected one, plus the history. Store actions are passed through
 * run, which selects the returned request and reports the outcome. New, duplicated and restored
 * requests all go through openNew, which asks first if the editor holds input. The list in the
 * store belongs to one team at a time, so it is used only while requestsTeam matches the current
 * team.
 */
import { useEffect, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import type { CreateRequestInput, DataMaintenanceRequest, RequestResult } from '#shared/maintenance/requests';
import { ConfirmDialog } from '../kit';
import { exactTime } from './exactTime';
import type { MaintenanceAction } from './maintenanceRecords';
import { useDataMaintenanceStore } from './maintenanceStore';
import { RequestDetail } from './RequestDetail';
import { RequestEditor } from './RequestEditor';
import { RequestHistory } from './RequestHistory';
import { requestStepReport } from './requestSteps';
import { isEditorEmpty, type RequestSeed } from './requestWork';
import { buildRestoreOperations, restoreRequestTitle } from './restoreRequest';
import { isMaintenanceTargetProductionLocked, isMaintenanceTargetWritable } from './targets';
import type { Workspace, WorkspaceContext } from './workspace';

/** Where it changes something, and what it begins with, when it is made from another request. */
interface NewRequest {
  /**
   * Left out for a plain new request, in which case setView receives no environment at all.
   */
  environment?: DataMaintenanceEnvironment;
  seed?: RequestSeed;
}

/** Changes single documents of one environment. */
export function useRequestWorkspace(context: WorkspaceContext): Workspace {
  const { teamName, projectKey, environment, locked, reports, openTicketFor } = context;
  // What is being typed draws the editor alone.
  const store = useDataMaintenanceStore(useShallow(({ editor: _, assistant: __, ...others }) => others));
  const { requestsTeam, busy, view, targets, loadRequests, setView, resetEditor, setAssistant } = store;
  // Until the store holds this team's list, requests is empty, so another team's records are
  // neither shown nor selectable.
  const isListed = projectKey !== null && requestsTeam === teamName;
  const requests = isListed ? store.requests : [];
  // Undefined when nothing is selected or the id is not in the list; both cases bring up the
  // editor.
  const request = requests.find(({ id }) => id === view.selectedId);
  const [replacing, setReplacing] = useState<NewRequest | null>(null);

  useEffect(() => {
    // Nothing is loaded for a project the platform does not maintain, nor again while the store
    // already holds this team.
    if (projectKey !== null && requestsTeam !== teamName) loadRequests(teamName);
  }, [projectKey, requestsTeam, teamName, loadRequests]);

  /** What a step gives back is shown. */
  async function run(action: MaintenanceAction, answer: Promise<RequestResult>): Promise<boolean> {
    // The store call has already started when run receives it; run just waits for its reply.
    const reply = await answer;
    if (reply.ok) {
      setView({ selectedId: reply.request.id });
      // An ok reply may still carry a request whose step failed. requestStepReport finds that out
      // from the status, so ok and a failure message can occur together.
      reports.tell(requestStepReport(action, reply.request), reply.warning);
    } else reports.fail(reply.error);
    return reply.ok;
  }

  async function submit(input: CreateRequestInput) {
    // A refused call leaves the editor as it was, so the input can be corrected and sent again. A
    // request that was created but has no preview yet still counts as ok, and the editor is
    // emptied.
    if (!(await run('create', store.create(input)))) return;
    resetEditor();
    // The request keeps what the AI answered. The next one has nothing to do with it.
    setAssistant({ answer: null, answerOpen: false, message: null });
  }

  /** What somebody has begun to write is not thrown away without a question. */
  function openNew(wanted: NewRequest = {}) {
    // The editor is read from the store at this moment, because the subscription above leaves it
    // out and typing does not render this hook again.
    if (isEditorEmpty(useDataMaintenanceStore.getState().editor)) replaceEditor(wanted);
    else setReplacing(wanted);
  }
  // Closes the dialog, leaves the selected request and then fills the editor; without a seed,
  // resetEditor gets undefined, as after a submit.
  function replaceEditor({ seed, ...target }: NewRequest) {
    setReplacing(null);
    setView({ ...target, selectedId: null });
    resetEditor(seed);
  }

  function select(requestId: string) {
    const selected = requests.find(({ id }) => id === requestId);
    // The environment changes together with the selection, so the page's target fits the request
    // on show. An id that is not listed is ignored.
    if (selected) setView({ environment: selected.environment, selectedId: requestId });
  }

  // The key gives each team a fresh editor component, so local state does not pass from one team
  // to the next.
  const editor = (
    <RequestEditor
      key={teamName}
      teamName={teamName}
      environment={environment}
      connected={isMaintenanceTargetWritable(projectKey, environment, targets)}
      productionLocked={isMaintenanceTargetProductionLocked(projectKey, environment, targets)}
      busy={locked}
      onSubmit={submit}
    />
  );
  // Keyed by the request, so local state inside the detail, whatever it may be, starts anew when
  // another request is selected.
  const detail = request && (
    <RequestDetail
      key={request.id}
      request={request}
      busy={busy}
      onPreview={() => run('preview', store.preview({ teamName, requestId: request.id, confirmation: '' }))}
      onApply={(confirmation) => run('apply', store.apply({ teamName, requestId: request.id, confirmation }))}
      onRollback={(confirmation) => run('rollback', store.rollback({ teamName, requestId: request.id, confirmation }))}
      onDuplicate={() => {
        // The purpose is left blank on a copy, since the new request needs its own; title and
        // operations are taken over.
        const { title, operations } = request;
        openNew({ environment: request.environment, seed: { title, purpose: '', operations } });
      }}
      onRestore={() => openNew({ environment: request.environment, seed: restoringSeed(request) })}
      onOpenTicket={() => openTicketFor(request)}
    />
  );

  return {
    heading: request?.title ?? '新しいデータ変更',
    note: '操作を組み立て、実際のデータとの差分を確認してから適用します。',
    shown: request
      ? {
          id: request.id,
          isDone: request.status === 'applied' || request.status === 'rolled_back',
          // Clearing the selection is enough to come back to the editor, whose input was not
          // touched.
          leave: () => setView({ selectedId: null }),
        }
      : null,
    missingBecause: isListed && !request && view.selectedId !== null ? store.requestsError : null,
    content: (
      <>
        {detail ?? editor}
        {replacing && (
          <ConfirmDialog
            title="入力中の依頼を破棄しますか？"
            message="まだ送っていない依頼の入力があります。新しい依頼を始めると、その内容は失われます。続きを書くときは、キャンセルして入力画面に戻ってください。"
            confirmLabel="破棄して始める"
            tone="danger"
            onConfirm={() => replaceEditor(replacing)}
            onCancel={() => setReplacing(null)}
          />
        )}
      </>
    ),
    historyCount: requests.length,
    history: (close) => (
      <RequestHistory
        records={requests}
        status={isListed ? store.requestsStatus : 'idle'}
        error={store.requestsError}
        selectedId={view.selectedId}
        onSelect={(requestId) => {
          select(requestId);
          close();
        }}
        onOpenTicket={(requestId) => {
          // The record is looked up here because openTicketFor needs the whole request, while the
          // history passes just its id.
          const opened = requests.find(({ id }) => id === requestId);
          select(requestId);
          close();
          if (opened) openTicketFor(opened);
        }}
        onNew={() => {
          close();
          openNew();
        }}
      />
    ),
  };
}

/**
 * Defined below the hook that uses it, which works because it is first called on a click, long
 * after the module has been evaluated.
 */
const restoringSeed = (request: DataMaintenanceRequest): RequestSeed => ({
  title: restoreRequestTitle(request),
  purpose: `${request.issueIdentifier ?? request.title} で適用したデータ保守を適用前のスナップショット(${exactTime(request.preview.generatedAt)} 時点)へ戻す`,
  operations: buildRestoreOperations(request),
});
