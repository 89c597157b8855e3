/*
 * Saves an edit of a ticket in a fixed order: check the input, make labels that the project lacks,
 * send the update, end the edit. A failure at any of these steps puts its text into the edit's
 * store and leaves the edit open for another try. The store also remembers labels already made, so
 * that a retry reuses them.
 */
import { quillmark } from '#bridge/page';
import type { BoardIssue, IssueLabel } from '#shared/board/board';
import { updateIssueInputSchema } from '#shared/board/issue';
import { FABLE_IMPLEMENTATION_LABEL, STOP_REQUEST_LABEL } from '#shared/board/labels';
import { failureText } from '#shared/lib/failure';
import { agentOf, type EditableTicket, hasArrived, updatedIssue } from './issueEditRules';
import { createLabel } from './labels';
import type { IssueEditStore } from './unfinishedEdits';

/** Forgets the edit, saved or not. */
export function endEdit(edit: IssueEditStore): void {
  edit.setState({ ended: true });
  edit.getState().files.clear();
}

/** The ticket as the form has it, without its labels. An invalid one fails with the first problem. */
function updateOf(edit: IssueEditStore, ticket: EditableTicket) {
  const { version, title, description, priority, assigneeId, parentId, stateId, agentEnabled } = edit.getState();
  // The delegate is null both when the switch is off and when the project has no agent.
  return updateIssueInputSchema.parse({
    issueId: ticket.issue.id,
    version,
    title,
    description,
    priority,
    assigneeId,
    parentId,
    stateId,
    delegateId: (agentEnabled && agentOf(ticket)?.id) || null,
  });
}

/**
 * A made label drops out once the project's own list has its id, so none appears twice.
 */
const knownLabels = (edit: IssueEditStore, { teamLabels }: EditableTicket) => [
  ...teamLabels,
  ...edit.getState().madeLabels.filter((made) => teamLabels.every(({ id }) => id !== made.id)),
];

async function ensureLabel(edit: IssueEditStore, ticket: EditableTicket, spec: IssueLabel): Promise<string> {
  const known = knownLabels(edit, ticket).find(({ name }) => name === spec.name);
  if (known) return known.id;
  const made = await createLabel(ticket.teamId, spec);
  edit.setState(({ madeLabels }) => ({ madeLabels: [...madeLabels, made] }));
  return made.id;
}

/**
 * Saves the edit and gives the ticket's new record; or null, when `error` says why it is not saved. `stopping`
 * also asks the running automation to stop.
 */
export async function saveEdit(
  edit: IssueEditStore,
  ticket: EditableTicket,
  { stopping = false } = {},
): Promise<BoardIssue | null> {
  const { busy, uploading, fableEnabled, labelIds: chosen } = edit.getState();
  // A second call during a save gives null too, but leaves `error` as it is.
  if (busy) return null;
  const fail = (error: string) => {
    edit.setState({ busy: false, error });
    return null;
  };
  if (uploading) return fail('添付ファイルのアップロードが終わってから保存してください');
  // Set before the first await, so that a second click already meets the check above.
  edit.setState({ busy: true, error: null });

  let update: ReturnType<typeof updateOf>;
  try {
    update = updateOf(edit, ticket);
  } catch (error) {
    return fail(failureText(error, '入力内容を確認してください'));
  }
  try {
    const wanted = [...(fableEnabled ? [FABLE_IMPLEMENTATION_LABEL] : []), ...(stopping ? [STOP_REQUEST_LABEL] : [])];
    const labelIds = new Set(chosen);
    // One after the other, so each label made is in the store before the next is looked up; the
    // set drops repeated ids.
    for (const label of wanted) labelIds.add(await ensureLabel(edit, ticket, label));
    update.labelIds = [...labelIds];
  } catch (error) {
    return fail(failureText(error, 'ラベルを作成できませんでした'));
  }
  // If an earlier save arrived but its answer was lost, sending it again would be refused for the
  // old version, so it counts as saved.
  if (!hasArrived(ticket, update)) {
    const reply = await quillmark
      .updateIssue(update)
      .catch(() => ({ ok: false as const, error: '更新に失敗しました。もう一度お試しください' }));
    if (!reply.ok) return fail(reply.error);
  }
  endEdit(edit);
  return updatedIssue(ticket, update, knownLabels(edit, ticket));
}
