/*
 * Runs edits of open tickets from the form's state to a practice ticket server and back. A test
 * reads a ticket through the bridge, changes the edit that `editOf` gives for it, saves, and
 * compares both the returned record and the server's own ticket. The last tests follow the notices
 * while a stopped ticket is handed back to its agent. All tests share one practice world, so a
 * ticket that one of them moves or changes stays so for the next.
 */
import { beforeEach, expect, test } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';

const { practice, settings, stored } = await startTestPage();
registerLinearHandlers();
/**
 * Static imports would run before the page above is started, so the modules under test are
 * imported dynamically from here on.
 */
const { quillmark } = await import('#bridge/page');
const { useBoardStore } = await import('../board');
const { useSettingsStore } = await import('../shell');
const { editOf, hasUnfinishedEdit } = await import('./unfinishedEdits');
const { endEdit, saveEdit } = await import('./issueEditSaving');
const { addedTriggerLabels, hasForeignDelegate, runningState } = await import('./issueEditRules');
const { restartWithFable } = await import('./restartWithFable');
type EditableTicket = Parameters<typeof editOf>[0];

/** An open ticket of the project, as the platform holds it. */
function ticketOf(projectKey: string, stateName = '未対応') {
  const project = practice.world.projects.get(projectKey);
  const state = project?.states.find(({ name }) => name === stateName);
  // Takes the first ticket in that state, so moves by earlier tests decide which one it is. It is
  // the server's live object: assertions see a save in it without reading it again.
  const ticket = [...practice.world.tickets.values()].find(({ stateId }) => stateId === state?.id);
  if (!project || !ticket) throw new Error(`${projectKey} has no ticket in ${stateName}`);
  const labelId = (name: string) => project.labels.find((label) => label.name === name)?.id ?? '';
  // The names come in the project's order, not in the order in which the ticket holds them.
  const labelNames = () => project.labels.filter(({ id }) => ticket.labelIds.includes(id)).map(({ name }) => name);
  return { ticket, labelId, labelNames };
}

/** What the form is given when somebody opens it on the ticket now. */
async function read(teamName: string, issueId: string): Promise<EditableTicket> {
  // The lists to choose from come with the board; the version, description, labels and delegate
  // come with the ticket's details.
  const [board, detail] = await Promise.all([quillmark.fetchBoard(teamName), quillmark.fetchIssueDetail(issueId)]);
  if (!board.ok || !detail.ok || !detail.detail.issue) throw new Error('the ticket cannot be read');
  const { states, members, labels: teamLabels, issues, teamId } = board.snapshot;
  const { issue, version, description, labels, delegateId } = detail.detail;
  const project = { states, members, teamLabels, issues, teamId, teamName };
  return {
    ...project,
    issue,
    version,
    description: description ?? '',
    initialLabelIds: labels.map(({ id }) => id),
    delegateId,
  };
}

// An unfinished edit left in storage would otherwise come back when a later test opens the same
// ticket.
beforeEach(() => stored.clear());

test('an edit waits for its ticket with the version that it began from, and is refused when another came first', async () => {
  const { ticket } = ticketOf('pelorin');
  const opened = await read('pelorin', ticket.id);
  const edit = editOf(opened);
  expect(hasUnfinishedEdit(ticket.id)).toBe(false);
  edit.setState({ title: '途中まで' });
  // Typing the old title again leaves nothing unfinished: the difference from the ticket counts,
  // not the typing.
  edit.setState({ title: ticket.title });
  expect(hasUnfinishedEdit(ticket.id)).toBe(false);
  // `$&` has a meaning in the replacement text of `String.replace`, so it shows whether the
  // description is kept literally.
  edit.setState({ title: '書きかけの題名', description: '本文 $&' });

  // A change from elsewhere gives the ticket a new version, while the edit keeps the one it began
  // from.
  await quillmark.moveIssue({
    issueId: ticket.id,
    stateId: opened.states.find(({ name }) => name === '検証中')?.id ?? '',
  });
  const again = await read('pelorin', ticket.id);
  expect(again.version).not.toBe(opened.version);
  expect(editOf(again)).toBe(edit);
  expect(await saveEdit(edit, again)).toBeNull();
  expect(edit.getState().error).toMatch(/更新|変更/);
  expect(ticket.title).toBe(opened.issue.title);

  // What the next start of the console finds is the storage alone.
  const left = [...stored];
  // Ending the edit also removes it from storage, so the entries were copied first and are put
  // back to imitate a restart.
  endEdit(edit);
  expect(hasUnfinishedEdit(ticket.id)).toBe(false);
  for (const [key, value] of left) stored.set(key, value);
  // An upload for the edit that has ended.
  edit.setState({ uploading: false });
  expect(hasUnfinishedEdit(ticket.id)).toBe(true);
  const { version, issue } = opened;
  // The restored edit has its old version and state although it is opened on the newer ticket.
  // With the newer version, a save would silently overwrite the move.
  expect(editOf(again).getState()).toMatchObject({
    title: '書きかけの題名',
    description: '本文 $&',
    version,
    stateId: issue.stateId,
    error: null,
  });
});

test('an edit whose answer got lost is saved at the next try, and not refused for its own change', async () => {
  const { ticket, labelId } = ticketOf('pelorin');
  const opened = await read('pelorin', ticket.id);
  const edit = editOf(opened);
  edit.setState({ title: '回線が切れても', labelIds: ['帳票', 'バグ'].map(labelId) });
  // The server carries out the change and only its answer is lost, so the save reports a failure
  // while the ticket already has the new title.
  practice.trouble({ match: 'PATCH', drop: 'answer' });
  expect(await saveEdit(edit, opened)).toBeNull();
  expect(ticket.title).toBe('回線が切れても');

  // Somebody else's change on top of it still counts.
  const again = await read('pelorin', ticket.id);
  // With another priority the ticket no longer reads as the edit wants it, so the update is sent
  // with its old version and refused. The next line passes the ticket as it really is: the version
  // differs, every field matches, and the edit ends without a request.
  expect(await saveEdit(edit, { ...again, issue: { ...again.issue, priority: 4 } })).toBeNull();
  expect(await saveEdit(edit, again)).toMatchObject({ title: '回線が切れても' });
  expect(hasUnfinishedEdit(ticket.id)).toBe(false);
});

test('a save keeps the delegation that nobody touched, under whatever id the project lists its agent', async () => {
  const { ticket } = ticketOf('tavin-hr');
  ticket.aiDelegated = true;
  const first = await read('tavin-hr', ticket.id);
  // The delegate's id is not among the members, yet it counts as the project's own agent, because
  // `isSameAgent` compares within the team and not by id alone.
  expect(first.members.some(({ id }) => id === first.delegateId)).toBe(false);
  expect(hasForeignDelegate(first)).toBe(false);
  const edit = editOf(first);
  edit.setState({ title: '  新しい題名 ' });
  const saved = await saveEdit(edit, first);
  expect(saved).toMatchObject({ title: '新しい題名', delegateName: 'TavinHR 自動実装エージェント' });
  expect(ticket).toMatchObject({ title: '新しい題名', aiDelegated: true });
  expect(hasUnfinishedEdit(ticket.id)).toBe(false);

  const second = await read('tavin-hr', ticket.id);
  const other = editOf(second);
  other.setState({ agentEnabled: false });
  expect(await saveEdit(other, second)).toMatchObject({ delegateId: null, delegateName: null });
  expect(ticket.aiDelegated).toBe(false);

  // Without members the project's agent cannot be found, so the same delegation now counts as
  // foreign.
  expect(hasForeignDelegate({ ...first, members: [] })).toBe(true);
});

test('a save sends the whole set of labels: those chosen, and those that the switches stand for', async () => {
  const { ticket, labelId, labelNames } = ticketOf('pelorin', '実装中');
  const person = '担当:岸本(物流センター)';
  ticket.labelIds = [person, 'バグ', 'Fable実装', '本番反映'].map(labelId);
  const opened = await read('pelorin', ticket.id);
  const edit = editOf(opened);
  // Of the four labels the form lists two: the person's label is held back, and Fable実装 shows as
  // the switch.
  expect(edit.getState()).toMatchObject({ fableEnabled: true, labelIds: ['バグ', '本番反映'].map(labelId) });
  edit.setState({ fableEnabled: false, labelIds: ['本番反映', '帳票', 'test反映'].map(labelId) });
  // 本番反映 is a trigger as well, but the ticket carried it when the edit began, so only test反映 is
  // new.
  expect(addedTriggerLabels(opened, edit.getState())).toEqual(['test反映']);
  expect(runningState(opened)?.name).toBe('実装中');
  const saved = await saveEdit(edit, opened);
  // The set that is sent replaces the ticket's whole set, so バグ, the person's label and Fable実装
  // are gone.
  expect(labelNames()).toEqual(['test反映', '本番反映', '帳票']);
  expect(saved?.labels.map(({ name }) => name)).toEqual(labelNames());

  const second = await read('pelorin', ticket.id);
  const restarting = editOf(second);
  restarting.setState({ fableEnabled: true, labelIds: [] });
  await saveEdit(restarting, second, { stopping: true });
  expect(labelNames()).toEqual(['Fable実装', '自動化:停止要求']);
});

test('a label that the project lacks is made once, however often the save fails after it', async () => {
  const { ticket, labelNames } = ticketOf('kiosk-lab');
  const opened = await read('kiosk-lab', ticket.id);
  const edit = editOf(opened);
  edit.setState({ fableEnabled: true });
  // The request log is shared by all tests, so only what comes after this point is counted.
  const start = practice.requests.length;
  const path = '/api/projects/kiosk-lab/labels';
  const made = () =>
    practice.requests.slice(start).filter(({ url, method }) => method === 'POST' && url === path).length;

  // A blank title fails before any label is made; otherwise each invalid try could leave a label
  // behind in the project.
  edit.setState({ title: ' ' });
  expect(await saveEdit(edit, opened)).toBeNull();
  expect(edit.getState()).toMatchObject({ error: 'タイトルを入力してください', busy: false });
  expect(made()).toBe(0);
  edit.setState({ title: '注文が二重になる' });
  practice.trouble({ match: `POST ${path}`, reply: { status: 403, error: '権限がありません' } });
  expect(await saveEdit(edit, opened)).toBeNull();
  expect(edit.getState().error).toMatch(/^「Fable実装」ラベルを作成できませんでした: .*権限がありません/);
  practice.trouble({ match: 'PATCH', reply: { status: 500 } });
  expect(await saveEdit(edit, opened)).toBeNull();
  expect(edit.getState()).toMatchObject({ title: '注文が二重になる', busy: false });

  // `opened` still lacks the label, so the edit itself must remember it. Of the two POST requests,
  // the first was refused and the second made the label; this save sends none.
  const saved = await saveEdit(edit, opened);
  expect(made()).toBe(2);
  expect(saved?.labels.at(-1)).toEqual({ name: 'Fable実装', color: '#7c3aed' });
  expect(labelNames()).toContain('Fable実装');
});

test('a parent that the board no longer shows stays, and keeps its name, until another one is chosen', async () => {
  const { ticket } = ticketOf('pelorin');
  const opened = await read('pelorin', ticket.id);
  const [parent, other] = opened.issues.filter(({ id }) => id !== ticket.id);
  if (!parent || !other) throw new Error('too few tickets');
  const named = { parentId: parent.id, parentIdentifier: parent.identifier, parentTitle: parent.title };
  const issue = { ...opened.issue, ...named };
  // The ticket has a parent that is missing from the list of issues, so its name can come only
  // from the ticket's own record.
  const unlisted = { ...opened, issue, issues: [other] };
  const edit = editOf(unlisted);
  expect(await saveEdit(edit, unlisted)).toMatchObject(named);
  expect(ticket.parentId).toBe(parent.id);

  // The first save raised the ticket's version, and an edit begun from the old one would be
  // refused.
  const second = { ...unlisted, version: ticket.version };
  const next = editOf(second);
  next.setState({ parentId: other.id });
  expect(await saveEdit(next, second)).toMatchObject({ parentId: other.id, parentIdentifier: other.identifier });
});

/** The board with one ticket that an agent works on, and a quick watcher. */
async function watch(limit = 5000) {
  useSettingsStore.setState({ settings: { ...settings, teamName: 'pelorin' } });
  await useBoardStore.getState().refresh();
  const { ticket } = ticketOf('pelorin', '実装中');
  const { states = [], issues = [] } = useBoardStore.getState().snapshot ?? {};
  const { identifier = '' } = issues.find(({ id }) => id === ticket.id) ?? {};
  const stateId = (name: string) => states.find((state) => state.name === name)?.id ?? '';
  const notices: string[] = [];
  // Subscribed before the restart begins, so that its first notice is caught too. Each changed
  // notice is kept once, without the ticket's identifier in front.
  const stop = useBoardStore.subscribe(({ notice }, before) => {
    if (notice && notice !== before.notice) notices.push(notice.replace(`${identifier}: `, ''));
  });
  // Not awaited here: the test moves the ticket while the restart is still watching it.
  const done = restartWithFable({ id: ticket.id, identifier }, states, { interval: 20, limit }).finally(stop);
  const moveElsewhere = (name: string) => quillmark.moveIssue({ issueId: ticket.id, stateId: stateId(name) });
  return { ticket, stateId, notices, done, moveElsewhere };
}
const STOPPING = '実行中の実装を停止しています…(Fableで再開します)';

test('a stopped ticket is handed to the agent again, also when the first attempt is refused', async () => {
  const { ticket, stateId, notices, done, moveElsewhere } = await watch();
  await moveElsewhere('要人間対応');
  // The attempt to hand the ticket back fails once, and the restart has to try again without
  // announcing success twice.
  practice.trouble({ match: `PATCH /api/tickets/${ticket.id}`, reply: { status: 500 } });
  await done;
  expect(ticket.stateId).toBe(stateId('未対応'));
  expect(notices[0]).toBe(STOPPING);
  expect(notices.at(-1)).toBe('停止を確認し、Fableで実装を再開しました');
  expect(notices.filter((notice) => notice.includes('再開しました'))).toHaveLength(1);
});

test('a ticket that somebody has already handed back is left alone, and one that never stops is named', async () => {
  const handed = await watch();
  await handed.moveElsewhere('未対応');
  const version = handed.ticket.version;
  await handed.done;
  expect(handed.notices).toEqual([STOPPING, 'Fableで実装を再開しました']);
  // An unchanged version shows that the restart wrote nothing to a ticket that was already back in
  // 未対応.
  expect(handed.ticket.version).toBe(version);

  // Nobody moves this ticket, so the short limit runs out while it is still in 実装中.
  const stuck = await watch(60);
  await stuck.done;
  expect(stuck.notices).toEqual([
    STOPPING,
    '停止の完了を確認できませんでした。停止後に「未対応」へ戻すとFableで再開します',
  ]);

  // Without any states there is nothing to wait for, so the restart ends at once with advice for
  // doing it by hand.
  await restartWithFable({ id: 'any', identifier: 'KSK-1' }, []);
  expect(useBoardStore.getState().notice).toBe(
    'KSK-1: 停止を要求しました。停止後に「未対応」へ戻すとFableで再開します',
  );
});
