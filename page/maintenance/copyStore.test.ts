/*
 * Runs the copy store against a practice platform whose answers can be refused, lost or held back.
 * The tests are about timing: answers that come late, answers that never come, and drafts that
 * have to survive a change of project. All of them use the same store and the same storage, so
 * what one test leaves behind is there for the next.
 */
import { expect, test, vi } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { registerDataMaintenanceHandlers } from '../../service/maintenance';

const { practice, stored } = await startTestPage();
registerDataMaintenanceHandlers();
/**
 * Imported here and not at the top, where imports run before any other code: loading the store
 * already takes the page's bridge and waits for recovered drafts.
 */
const { collectionsKey, useDataCopyStore } = await import('./copyStore');

const store = useDataCopyStore.getState;
const teamName = 'PelorinTeam';

test('collections that nobody waits for any more are dropped', async () => {
  await store().loadCopies(teamName);
  const late = store().loadCollections(teamName, 'dev', '');
  // Another source makes the read that is under way useless. Loading ends at once, before the
  // answer is in, and the answer is then ignored.
  store().setEditor({ sourceEnvironment: 'test' });
  expect(store().collectionsLoading).toBe(false);
  await late;
  expect(store().collections).toEqual({});
  practice.trouble({ match: '/collections', reply: { status: 503, error: '混み合っています' } });
  await store().loadCollections(teamName, 'test', '');
  expect(store()).toMatchObject({ collectionsLoading: false, collectionsError: '混み合っています' });
  // The trouble applied to one request, so this second read succeeds and also clears the error of
  // the first.
  await store().loadCollections(teamName, 'test', '');
  expect(store().collections[collectionsKey('test', '', teamName)]).toHaveLength(3);
  expect(store().collectionsError).toBeNull();
});

test('a copy whose answer was lost is found in the list', async () => {
  practice.trouble({ match: /POST .*\/copies/, drop: 'answer' });
  const outcome = await store().create({
    teamName,
    sourceEnvironment: 'production',
    targetEnvironment: 'dev',
    mode: 'upsert',
    scope: 'collections',
    includeAuth: false,
    collections: ['tavin-ERP-master/v0/items'],
    title: '商品だけ',
    purpose: '',
    createTicket: false,
    execution: 'sync',
  });
  // The platform made the copy, but the page cannot know that. The outcome is a failure, and the
  // list brings the copy in afterwards.
  expect(outcome).toMatchObject({ ok: false, error: expect.stringContaining('確認できません') });
  expect(store().busy).toBeNull();
  await vi.waitUntil(() => store().copies[0]?.title === '商品だけ');
});

test('a late look at a copy does not hide what was done to it since', async () => {
  await store().loadCopies(teamName);
  const copy = store().copies.find(({ execution }) => execution === 'async');
  if (!copy) throw new Error('The practice platform has no copy in the background');
  // The held answer carries the copy as it was before the apply.
  const letGo = practice.hold(`/copies/${copy.id}`, { body: JSON.stringify({ ok: true, copy }) });
  const look = store().refresh(teamName, copy.id);
  // The look must be on its way before the apply begins, or the two would not overlap.
  await vi.waitUntil(() => practice.requests.at(-1)?.url.endsWith(copy.id));
  expect(await store().apply({ teamName, copyId: copy.id, confirmation: 'dev' })).toMatchObject({ ok: true });
  letGo();
  await look;
  expect(store().copies.find(({ id }) => id === copy.id)?.status).toBe('applying');
});

test('a copy that was begun waits for its project, also after a new start', async () => {
  await store().loadCopies(teamName);
  store().setEditor({ title: '書きかけ', selected: ['tavin-ERP-master/v0/items'] });
  const other = store().loadCopies('TavinHR');
  // Checked before `other` is awaited: the old project's list and editor have to be gone at once,
  // not when the new list arrives.
  expect(store()).toMatchObject({ copies: [], selectedId: null, editor: { title: '', selected: [] } });
  await other;
  // The draft was written under 'PelorinTeam' and is found under 'pelorin', because the storage
  // key is made from the project and not from the name as given.
  await store().loadCopies('pelorin');
  expect(store().editor).toMatchObject({ title: '書きかけ', selected: ['tavin-ERP-master/v0/items'] });
  store().resetEditor();
  // Resetting removes the stored draft instead of storing an empty one.
  expect([...stored.keys()].filter((key) => key.includes('copy'))).toEqual([]);
});
