/*
 * Calls the updater's handlers as the page would, in a test profile where the app is not packaged,
 * and compares their answers.
 */
import { expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { registerUpdaterHandlers } from './updater';

const { practice } = await startTestProfile();
registerUpdaterHandlers();

test('a run from the repository never looks for updates', async () => {
  expect(await call('updater:check')).toEqual({ ok: false, error: '開発モードでは更新を確認できません' });
  expect(await call('updater:getStatus')).toEqual({ state: 'idle' });
  expect(practice.requests).toEqual([]);
});

// Missing notes become an empty text. A page in place of JSON makes the parsing throw, and the
// answer is then the handler's fallback text, while a bad status is named by its number.
test.each([
  [200, '{"version":"2.0.0"}', { ok: true, version: '2.0.0', notes: '' }],
  [200, '<html>', { ok: false, error: '取得できませんでした' }],
  [404, '', { ok: false, error: 'HTTP 404' }],
])('release notes answered with %i and %s', async (status, body, reply) => {
  practice.trouble({ match: 'release-notes.json', reply: { status }, body });
  expect(await call('updater:releaseNotes')).toEqual(reply);
});
