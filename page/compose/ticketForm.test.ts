/*
 * Runs the ticket form from opening to submission against a practice service, and checks what is
 * sent, what is kept as a draft and what ends up in the ticket. Most tests open a form through one
 * helper, change it and open the same project again to see what was stored. Held answers and
 * single failures bring about the late and broken cases. Stored drafts are cleared before each
 * test, but the tickets stay, so the tests find theirs by title.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { agentMemberId } from '#shared/board/board';
import { FABLE_IMPLEMENTATION_LABEL_NAME, SKIP_REVIEW_LABEL_NAME } from '#shared/board/labels';
import { emptyTicketTest } from '#shared/compose/ticketTest';
import { startTestPage } from '../../practice/testPage';
import { registerTeamConfigHandlers } from '../../service/accounts';
import { registerLinearHandlers } from '../../service/board';
import { registerIncidentHandlers } from '../../service/incidents';

const { practice, settings, stored } = await startTestPage();
registerLinearHandlers();
registerTeamConfigHandlers();
registerIncidentHandlers();
const { quillmark } = await import('#bridge/page');
const { openTicketForm } = await import('./ticketForm');
const { laneOf, useIncidentLanes } = await import('./incidentLane');
const { useTeamProfilesStore } = await import('../shell');
// The label preselection of a new form asks these profiles whether the project is in production,
// so they are loaded before a form opens.
await useTeamProfilesStore.getState().load();

/** A dialog opened on this project's board, with what it has kept. */
async function open(project: string) {
  const reply = await quillmark.fetchBoard(project, { completedVisibleDays: 7 });
  if (!reply.ok) throw new Error(reply.error);
  const store = openTicketForm(reply.snapshot, settings.userName);
  const form = store.getState;
  // The form is usable before its list of teams arrives. Waiting here keeps that answer from
  // landing in the middle of a test.
  await vi.waitUntil(() => form().teams.length > 0);
  const labelId = (name: string) => form().options.labels.find((label) => label.name === name)?.id ?? '';
  return { store, form, labelId };
}

/**
 * Finds the first ticket with exactly this title and puts names in place of its state and label
 * ids. It gives undefined when there is none, which the tests use to show that nothing was
 * created.
 */
const ticketNamed = (title: string) => {
  const ticket = [...practice.world.tickets.values()].find((entry) => entry.title === title);
  const project = practice.world.projects.get(ticket?.projectKey ?? '');
  return (
    ticket && {
      ...ticket,
      state: project?.states.find(({ id }) => id === ticket.stateId)?.name,
      labels: project?.labels.filter(({ id }) => ticket.labelIds.includes(id)).map(({ name }) => name),
    }
  );
};
/**
 * The POST addresses from position `start` on, in the order sent. Readings are left out, since
 * they may come at any time.
 */
const requestsSince = (start: number) =>
  practice.requests
    .slice(start)
    .filter(({ method }) => method === 'POST')
    .map(({ url }) => url);

beforeEach(() => stored.clear());

test('a draft keeps every word, and of another project nothing but the words', async () => {
  const { form, labelId } = await open('fendral');
  const verify = labelId('人間検証あり');
  // Merely looking at the dialog leaves nothing, though this project preselects a label.
  expect(form().labelIds).toEqual([verify]);
  // A draft is stored on a change, not on opening; otherwise a preselected label alone would count
  // as one.
  expect(stored.size).toBe(0);

  const parentId = form().options.issues[0]?.id ?? null;
  const kindLabelId = labelId('バグ');
  form().change({ title: '写真が', body: ' ', parentId, kindLabelId, agentEnabled: true, priority: 2 });
  const again = (await open('fendral')).form();
  expect(again).toMatchObject({
    restored: true,
    title: '写真が',
    body: ' ',
    parentId,
    kindLabelId,
    agentEnabled: true,
  });
  expect(again).toMatchObject({ priority: 2, labelIds: [verify], formMode: 'normal' });
  // Drafts are kept by project, so the one of "fendral" does not show up here.
  expect((await open('qtm')).form()).toMatchObject({ restored: false, title: '' });

  // The dialog was opened on "fendral" and keeps its draft there after the switch. Title, body and
  // priority go along, while parent, kind and agent belong to the project that was left and fall
  // back to their defaults.
  await again.changeTeam('kiosk-lab');
  const other = (await open('fendral')).form();
  again.change({ title: '写真が消える', kindLabelId: 'of the other project' });
  const back = (await open('fendral')).form();
  for (const draft of [other, back]) {
    expect(draft).toMatchObject({ parentId: null, kindLabelId: null, agentEnabled: false, labelIds: [verify] });
  }
  expect(back).toMatchObject({ title: '写真が消える', priority: 2 });

  // Discarding removes the stored entry itself and does not leave an empty draft behind.
  back.discardDraft();
  expect(stored.size).toBe(0);
});

test('late answers to a dialog that was closed leave the words of the next one alone', async () => {
  const reply = await quillmark.fetchBoard('pelorin', { completedVisibleDays: 7 });
  if (!reply.ok) throw new Error(reply.error);
  const answerList = practice.hold(/GET \/api\/projects$/);
  const closed = openTicketForm(reply.snapshot, settings.userName);
  // The request has to be out before the next dialog opens, so that the held answer is the one for
  // the closed dialog.
  await vi.waitUntil(() => practice.requests.at(-1)?.url === '/api/projects');
  const { form } = await open('pelorin');
  form().change({ title: '最初' });
  answerList();
  await vi.waitUntil(() => closed.getState().teams.length > 0);
  expect((await open('pelorin')).form().title).toBe('最初');

  // The same danger with a switch of project: its answer arrives after a newer dialog has stored
  // longer words, and must not write the older "最初" over them.
  const answerOptions = practice.hold(/GET .*kiosk-lab\/workflow/);
  const switched = form().changeTeam('kiosk-lab');
  const next = (await open('pelorin')).form;
  next().change({ title: '最初から最後まで' });
  answerOptions();
  await switched;
  expect((await open('pelorin')).form().title).toBe('最初から最後まで');
});

test('a draft from before names the agent as assignee, and what the project no longer has is not sent', async () => {
  const draft = { reporter: settings.userName, title: '古い下書き', body: '', kindLabelId: 'gone', priority: 0 };
  const rest = { assigneeLabelIds: [], labelIds: ['gone'], attachments: [] };
  // Written straight into the storage, in the shape of an old draft: it has no `agentEnabled`, and
  // the agent's member id stands in `assigneeId`.
  stored.set(
    'quillmark.issue-draft.v1.pelorin',
    JSON.stringify({ ...draft, ...rest, assigneeId: agentMemberId('pelorin') }),
  );
  const { form } = await open('pelorin');
  // The agent's id becomes the switch, and the assignee is empty because agents are not offered as
  // assignees. The label "gone" drops out, as the project has none with that id.
  expect(form()).toMatchObject({ title: '古い下書き', agentEnabled: true, assigneeId: null, labelIds: [] });
  expect(form().kindLabelId).toBeNull();
  // JSON that breaks off counts as no draft, and the dialog still opens.
  stored.set('quillmark.issue-draft.v1.pelorin', '{"title":');
  expect((await open('pelorin')).form().restored).toBe(false);
});

test('labels are made once, however often the ticket is refused, and the draft stays until the ticket exists', async () => {
  const { form, labelId } = await open('fendral');
  const title = '検索結果の並び順がおかしい';
  const bug = labelId('バグ');
  // The kind is also among the labels, and the ticket must carry it once. "$&" would insert the
  // matched text if the body served as a replacement string, so it has to arrive unchanged.
  form().change({ title: `  ${title} `, body: '$& のまま', kindLabelId: bug, labelIds: [bug], agentEnabled: true });
  form().toggleLabel(SKIP_REVIEW_LABEL_NAME);
  // The project has no such label yet, so the form remembers its name until the submission makes
  // it.
  expect(form().wantedLabels).toEqual([SKIP_REVIEW_LABEL_NAME]);

  const start = practice.requests.length;
  practice.trouble({ match: 'POST /api/projects/fendral/labels', reply: { status: 403, error: '権限がありません' } });
  expect(await form().submit()).toBeNull();
  expect(form().error).toMatch(/^「レビューなしでマージ」ラベルを作成できませんでした: .*権限がありません/);
  // This time the label is made and the ticket itself is refused. The label stays in the form for
  // the next try.
  practice.trouble({ match: 'POST /api/projects/fendral/tickets', reply: { status: 500 } });
  expect(await form().submit()).toBeNull();
  expect(form()).toMatchObject({ busy: false, title: `  ${title} ` });
  expect(form().error).toBeTruthy();
  expect(ticketNamed(title)).toBeUndefined();
  // The draft keeps the blanks around the title; they are trimmed for the ticket alone.
  expect((await open('fendral')).form().title).toBe(`  ${title} `);

  // The first call marks the form as busy before it waits for anything, so the second one sends
  // nothing.
  const [identifier, second] = await Promise.all([form().submit(), form().submit()]);
  expect(identifier).toMatch(/^FEN-\d+$/);
  expect(second).toBeNull();
  const created = ticketNamed(title);
  // "人間検証あり" was not chosen: merging without a review brings it along where the project has it.
  expect(created?.labels?.toSorted()).toEqual(['バグ', 'レビューなしでマージ', '人間検証あり']);
  expect(created?.description).toContain('$& のまま');
  expect(created?.aiDelegated).toBe(true);
  const [labels, tickets] = ['labels', 'tickets'].map((kind) => `/api/projects/fendral/${kind}`);
  // One label request was refused and one succeeded, then one ticket request was refused and one
  // succeeded. The third try made no label, since it found the one from the second.
  expect(requestsSince(start)).toEqual([labels, labels, tickets, tickets]);
  expect(stored.size).toBe(0);
});

test('a switch works on the label where the project has it, and on a wish where it has none', async () => {
  const { form, labelId } = await open('pelorin');
  const fable = labelId(FABLE_IMPLEMENTATION_LABEL_NAME);
  form().toggleLabel(FABLE_IMPLEMENTATION_LABEL_NAME);
  expect(form()).toMatchObject({ labelIds: [fable], wantedLabels: [] });
  form().toggleLabel(FABLE_IMPLEMENTATION_LABEL_NAME);
  expect(form().labelIds).toEqual([]);

  await form().changeTeam('kiosk-lab');
  for (const name of [FABLE_IMPLEMENTATION_LABEL_NAME, SKIP_REVIEW_LABEL_NAME]) form().toggleLabel(name);
  // Toggled twice, the wish is gone again, so the submission makes only the other label.
  form().toggleLabel(SKIP_REVIEW_LABEL_NAME);
  form().change({ title: '注文が二重になる' });
  expect(await form().submit()).toMatch(/^KSK-/);
  expect(ticketNamed('注文が二重になる')).toMatchObject({ labels: [FABLE_IMPLEMENTATION_LABEL_NAME], state: '受付' });
});

test('a ticket test is its block alone, with one label, on the way to the agent', async () => {
  const { form } = await open('pelorin');
  // 254 characters, more than the 200 a title may have.
  const goal = `見積書が${'あ'.repeat(250)}`;
  const personId = form().options.members[0]?.id ?? null;
  form().change({ body: '通常の本文', priority: 1, assigneeId: personId, formMode: 'test', title: 'だけ' });
  const start = practice.requests.length;
  // The title alone does not do for a ticket test: without a goal it fails while the input is
  // checked, before any request.
  expect(await form().submit()).toBeNull();
  expect(form().error).toBe('確認したいことを入力してください');
  expect(requestsSince(start)).toEqual([]);

  // A blank title gives way to the goal, which is trimmed before it is cut. The line break in
  // front therefore costs none of the 200 characters.
  form().change({ title: ' ', ticketTest: { ...emptyTicketTest(), goal: `\n${goal}` } });
  expect(await form().submit()).toMatch(/^PEL-/);
  const created = ticketNamed(goal.slice(0, 200));
  // Priority 1 and the person chosen in the normal form do not reach the ticket.
  expect(created).toMatchObject({ labels: ['テスト'], state: '未対応', priority: 0, assigneeId: null });
  expect(created?.aiDelegated).toBe(true);
  expect(created?.description).not.toContain('通常の本文');
});

test('an incident is filed urgently where incidents wait, and its lane starts once the ticket exists', async () => {
  const { form } = await open('morva');
  form().change({ title: '請求書が出ない', body: '朝から', incidentSeverity: 'P0', priority: 3 });
  expect((await open('morva')).form()).toMatchObject({ incidentSeverity: 'P0', restored: true });
  const start = practice.requests.length;
  expect(await form().submit()).toMatch(/^MOR-/);
  expect(form().incidentStart).toEqual({ ok: true });
  // The incident's own priority wins over the 3 that was set in the form.
  expect(ticketNamed('請求書が出ない')).toMatchObject({ priority: 1, labels: ['障害対応', '障害:P0'] });
  const [label, ticket] = ['labels', 'tickets'].map((kind) => `/api/projects/morva/${kind}`);
  const lane = `/api/issues/${ticketNamed('請求書が出ない')?.id}/incident`;
  // Label requests are left out, as their number depends on what the project already has. The lane
  // comes after the ticket because its address needs the ticket's id.
  expect(requestsSince(start).filter((url) => url !== label)).toEqual([ticket, lane]);
  // The state is taken from the request, which shows where the ticket was filed whatever has
  // happened to it since.
  const filed = practice.requests.slice(start).find(({ url }) => url === ticket)?.body as { stateId: string };
  expect(form().options.states.find(({ id }) => id === filed.stateId)?.name).toBe('課題発生');

  const test = (await open('pelorin')).form;
  test().change({ incidentSeverity: 'P0', formMode: 'test', ticketTest: { ...emptyTicketTest(), goal: '試す' } });
  expect(await test().submit()).toMatch(/^PEL-/);
  // In test mode the severity left in the form has no effect, and no lane is started.
  expect(test().incidentStart).toBeNull();
});

test('an incident whose lane did not start can be started later, with a caution when nobody knows', async () => {
  const labels = [{ name: '障害対応', color: '' }];
  for (const [trouble, outcome] of [
    [{ reply: { status: 503, error: '混み合っています' } }, 'refused'],
    [{ drop: 'answer' }, 'uncertain'],
  ] as const) {
    // In the first round the service says no, so the lane surely did not start. In the second the
    // answer is lost, and it may have started. The submission succeeds in both, since the ticket
    // exists by then.
    const { form } = await open('pelorin');
    form().change({ title: `止まった ${outcome}`, incidentSeverity: 'P1' });
    practice.trouble({ match: '/incident', ...trouble });
    expect(await form().submit()).toMatch(/^PEL-/);
    expect(form().incidentStart).toMatchObject({ ok: false, uncertain: outcome === 'uncertain' });
    // Outcomes are kept by ticket id outside the form, so they can be looked up without it.
    const known = useIncidentLanes.getState().outcomes.get(ticketNamed(`止まった ${outcome}`)?.id ?? '');
    expect(laneOf(labels, '課題発生', known)).toBe(outcome);
    // Agents have taken it up after all.
    expect(laneOf(labels, '実装中', known)).toBe('started');
  }
  // With no outcome known, the incident label alone makes the lane count as started; without the
  // label there is no lane.
  expect([laneOf(labels, '課題発生', undefined), laneOf([], '実装中', undefined)]).toEqual(['started', null]);
});

test('uploads end in any order and each adds itself to the text of that moment, also when the dialog has gone', async () => {
  const { form } = await open('pelorin');
  const { files, changeBody } = form();
  const letGo = practice.hold('/uploads');
  form().change({ title: '画面が崩れる', body: '最初' });
  const slow = files.upload(new File(['slow'], '', { type: 'image/png' }), changeBody);
  // The slow upload has to be the one that is held, so its request must be out before the quick
  // one starts.
  await vi.waitUntil(() => practice.requests.at(-1)?.url.includes('/uploads'));
  await files.upload(new File(['quick'], '[記録].txt', { type: 'text/plain' }), changeBody);
  form().change({ body: `${form().body}続き` });
  // An upload is still running, and a ticket sent now would lack its link.
  expect(await form().submit()).toBeNull();

  const reopened = (await open('pelorin')).form;
  // While an upload runs, opening the project again gives the same form, so the link lands in the
  // text that is on screen.
  expect(reopened()).toBe(form());
  letGo();
  await slow;
  // Attachments stand in the order in which they finished, so the text file comes first although
  // it started last.
  const [text, picture] = files.store.getState().attachments;
  // The words typed between the two uploads survive, because each link is added to the current
  // body. The brackets of the file name are dropped, as they would break the link text.
  expect(form().body).toBe(`最初\n\n[記録.txt](${text?.assetUrl})\n続き\n\n![image](${picture?.assetUrl})\n`);
  expect(picture).toMatchObject({ name: 'clipboard.png', kind: 'image' });

  const restored = (await open('pelorin')).form();
  expect(restored.body).toBe(form().body);
  const [, restoredPicture] = restored.files.store.getState().attachments;
  // A restored picture is previewed from its uploaded address.
  expect(restoredPicture).toEqual({ ...picture, previewUrl: picture?.assetUrl });
  if (text) restored.files.remove(text, restored.changeBody);
  // Removing a file takes its link out of the body and leaves the words and blank lines around it.
  expect((await open('pelorin')).form().body).toBe(`最初\n\n続き\n\n![image](${picture?.assetUrl})\n`);
});

test('a file over the limit is never sent, and an empty one is refused by the service', async () => {
  const { form } = await open('pelorin');
  const { files, changeBody } = form();
  const upload = (size: number) => files.upload(new File([new Uint8Array(size)], '記録.zip'), changeBody);
  const start = practice.requests.length;
  // One byte over the limit; exactly 10 * 1024 * 1024 would not be over it.
  await upload(10 * 1024 * 1024 + 1);
  expect(form().uploadError).toBe('「記録.zip」は10MBを超えているため添付できません');
  await upload(0);
  expect(form().uploadError).toBe('ファイルは10MB以内にしてください');
  expect(requestsSince(start)).toEqual([]);
  await upload(1);
  // A successful upload also clears the message of the one that failed before.
  expect(form()).toMatchObject({ uploadError: null, uploading: false });
});
