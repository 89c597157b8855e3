import type { StoreApi } from 'zustand';
import { quillmark } from '#bridge/page';
import { createIssueInputSchema } from '#shared/board/issue';
import { FABLE_IMPLEMENTATION_LABEL, HUMAN_VERIFY_LABEL_NAME, SKIP_REVIEW_LABEL } from '#shared/board/labels';
import { emptyTicketTest, prepareTicketTestBody } from '#shared/compose/ticketTest';
import { INCIDENT_ISSUE_PRIORITY, incidentLabelSpecs } from '#shared/incidents/incidentLabels';
import { Failure, failureText } from '#shared/lib/failure';
import { useBoardStore } from '../board';
import { configuredAgentForTeam } from '../shell';
import { startIncidentLane } from './incidentLane';
import { createLabel } from './labels';
import type { TicketForm } from './ticketForm';
import { hasLabel, isSendable, projectNameOf, severityOf, targetState } from './ticketRules';

const TEST_LABEL = { name: 'テスト', color: '#14b8a6' };
const TITLE_MAX = 200;

/** The ticket as the form has it, without its labels. An incomplete one fails with the first problem. */
function ticketOf(form: TicketForm) {
  const { options, reporter, title } = form;
  const state = targetState(form);
  const severity = severityOf(form);
  if (severity && !state) throw new Failure('障害対応は「課題発生」または「未対応」から起票してください');
  if (!state) throw new Failure(`「${projectNameOf(form)}」には起票できるステータスがありません`);
  const common = { teamId: options.teamId, stateId: state.id, reporterName: reporter, labelIds: [] };
  if (form.formMode === 'test') {
    const test = form.ticketTest ?? emptyTicketTest();
    const goal = test.mode === 'goal' ? (test.goal ?? '').trim().slice(0, TITLE_MAX) : '';
    return createIssueInputSchema.parse({
      ...common,
      title: title.trim() || goal,
      body: prepareTicketTestBody('', test),
      priority: 0,
      assigneeId: null,
    });
  }
  const agent = form.agentEnabled && configuredAgentForTeam(options.teamName, options.members);
  return createIssueInputSchema.parse({
    ...common,
    title,
    body: prepareTicketTestBody(form.body, null),
    priority: severity ? INCIDENT_ISSUE_PRIORITY : form.priority,
    assigneeId: form.assigneeId,
    parentId: form.parentId,
    delegateId: agent ? agent.id : null,
  });
}

/**
 * Sends what the form holds, one request after the other, and stops at the first failure. The labels made until
 * then are in the form, so that the next try finds them. `forgetDraft` runs as soon as the ticket exists.
 */
export async function submitTicket(store: StoreApi<TicketForm>, forgetDraft: () => void): Promise<string | null> {
  const form = store.getState();
  if (!isSendable(form)) return null;
  let ticket: ReturnType<typeof ticketOf>;
  try {
    ticket = ticketOf(form);
  } catch (error) {
    store.setState({ error: failureText(error, '入力内容を確認してください') });
    return null;
  }

  const severity = severityOf(form);
  const { teamName } = form.options;
  store.setState({ busy: true, error: null });
  try {
    if (severity) {
      const ready = await quillmark.prepareIncident({ teamName });
      if (!ready.ok) throw new Failure(ready.error);
    }
    const labelIds = form.formMode === 'test' ? await testLabels(store) : await chosenLabels(store);
    const reply = await quillmark.createIssue({ ...ticket, labelIds: [...new Set(labelIds)] });
    if (!reply.ok) throw new Failure(reply.error);
    forgetDraft();
    const { issueId, identifier } = reply;
    const { title, body: description } = ticket;
    const incidentStart =
      severity && (await startIncidentLane({ teamName, issueId, identifier, title, description, severity }));
    store.setState({ created: true, incidentStart });
    return identifier;
  } catch (error) {
    const text = error instanceof Failure ? error.message : 'Issueの作成に失敗しました。もう一度お試しください';
    store.setState({ busy: false, error: text });
    // The ticket may exist all the same, and people are sent to the board to see.
    useBoardStore.getState().refreshAnew();
    return null;
  }
}

const knownLabel = ({ options }: TicketForm, name: string) => options.labels.find((label) => label.name === name);

/** The project's label of that name, which the form knows from now on if it had to be made. */
async function ensureLabel(store: StoreApi<TicketForm>, spec: { name: string; color: string }): Promise<string> {
  const known = knownLabel(store.getState(), spec.name);
  if (known) return known.id;
  const made = await createLabel(store.getState().options.teamId, spec);
  store.setState(({ options }) => ({ options: { ...options, labels: [...options.labels, made] } }));
  return made.id;
}

const testLabels = async (store: StoreApi<TicketForm>) => [await ensureLabel(store, TEST_LABEL)];

async function chosenLabels(store: StoreApi<TicketForm>): Promise<string[]> {
  for (const spec of [FABLE_IMPLEMENTATION_LABEL, SKIP_REVIEW_LABEL]) {
    if (!hasLabel(store.getState(), spec.name)) continue;
    const id = await ensureLabel(store, spec);
    store.setState(({ labelIds }) => (labelIds.includes(id) ? {} : { labelIds: [...labelIds, id] }));
  }
  const incidentLabelIds: string[] = [];
  const severity = severityOf(store.getState());
  for (const spec of severity ? incidentLabelSpecs(severity) : []) {
    incidentLabelIds.push(await ensureLabel(store, spec));
  }
  const form = store.getState();
  // What was merged without a review waits for a person, whatever the switch says.
  const verify = hasLabel(form, SKIP_REVIEW_LABEL.name) && knownLabel(form, HUMAN_VERIFY_LABEL_NAME);
  return [form.kindLabelId, ...form.labelIds, verify ? verify.id : null, ...incidentLabelIds].filter(
    (id) => id !== null,
  );
}
