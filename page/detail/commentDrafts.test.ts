/*
 * Takes one comment draft through its whole life in a practice page: an upload in flight, recovery
 * from storage, a refused post and an accepted one. The steps share one draft and one store, so
 * each relies on what the step before left behind.
 */
import { expect, test, vi } from 'vitest';
import { MAX_UPLOAD_BYTES } from '#shared/board/issue';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';

const { practice, stored } = await startTestPage();
registerLinearHandlers();
/**
 * Imported only here because static imports would run before the practice page and its handlers
 * are set up.
 */
const { commentDraftOf } = await import('./commentDrafts');

const [ticket, other] = practice.world.tickets.values();
if (!ticket || !other) throw new Error('The practice platform has no tickets');
const postedTo = ({ id }: { id: string }) => practice.world.tickets.get(id)?.comments.map(({ body }) => body) ?? [];

test('a comment stays with its ticket, whole, until the server has it', async () => {
  const draft = commentDraftOf(ticket.id);
  const before = postedTo(ticket);
  draft.changeText(() => '画面を添えます');
  const finishUpload = practice.hold('/uploads');
  // One byte over the limit, so this file is refused while the other of the same choice still
  // uploads; hence the wait for a count of 1.
  const tooLarge = new File([new Uint8Array(MAX_UPLOAD_BYTES + 1)], '録画.mp4');
  const chosen = [tooLarge, new File(['a,b'], '一覧.csv', { type: 'text/csv' })];
  const upload = draft.files.upload(chosen, draft.changeText);
  await vi.waitUntil(() => draft.files.store.getState().uploadCount === 1);
  // The file would be missing.
  expect(await draft.send()).toBe(false);
  finishUpload();
  await upload;
  expect(draft.files.store.getState().uploadError).toBe('「録画.mp4」は10MBを超えているため添付できません');
  const { text } = draft.store.getState();
  expect(text).toMatch(/^画面を添えます\n\n\[一覧\.csv\]\(https:.+\)\n$/);

  // What one ticket has kept is what a new console finds, so another ticket can show it.
  expect(commentDraftOf(ticket.id)).toBe(draft);
  // Copies the kept draft under the other ticket's key. That ticket has no draft in memory yet, so
  // its first lookup must read storage.
  const [[key = '', value = ''] = []] = stored;
  stored.set(key.replace(ticket.id, other.id), value);
  const found = commentDraftOf(other.id);
  expect(found.store.getState().text).toBe(text);
  expect(found.files.store.getState().attachments).toMatchObject([{ name: '一覧.csv', previewUrl: null }]);

  practice.trouble({ match: '/comments', reply: { status: 409, error: '課題は移動中です' } });
  expect(await draft.send()).toBe(false);
  expect(draft.store.getState()).toEqual({ text, sending: false, error: '課題は移動中です' });
  expect(postedTo(ticket)).toEqual(before);

  // A second press while the first is on its way is not a second comment.
  expect(await Promise.all([draft.send(), draft.send()])).toEqual([true, false]);
  // The text ends in a line break after the file's link, and the post goes out trimmed.
  expect(postedTo(ticket)).toEqual([...before, text.trim()]);
  expect(draft.store.getState()).toEqual({ text: '', sending: false, error: null });
  expect(draft.files.store.getState().attachments).toEqual([]);
  // Sending removed the ticket's own key, and the copy stays.
  expect([...stored.keys()]).toEqual([key.replace(ticket.id, other.id)]);
});
