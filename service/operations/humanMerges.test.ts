/*
 * Runs the human merge handlers against a practice platform whose clock the tests can move. The
 * first test follows one held change from preview to merged, so its calls depend on their order;
 * the second shows which inputs are turned away before a request is sent.
 */
import { beforeEach, expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { clearApiKey, saveApiKey } from '../core';
import { registerHumanMergeHandlers } from './humanMerges';

let now = Date.now();
/**
 * The clock is passed as a function, so raising now later takes effect at once.
 */
const { practice, signIn } = await startTestProfile({ now: () => new Date(now) });
registerHumanMergeHandlers();

const ticket = { teamName: 'PelorinTeam', identifier: 'PEL-508' };

// Saved anew for each test, because the second one clears the key.
beforeEach(() => saveApiKey(practice.logins[0]?.token ?? ''));

test('a held change is tried, released by name and then no longer held', async () => {
  expect((await call('humanMerge:status', ticket)).pending).toMatchObject({ phase: 'pending', baseBranch: 'dev' });
  const preview = await call('humanMerge:redeployPreview', ticket);
  expect(preview).toMatchObject({ ok: true, evictedIdentifier: null, slotProjectKey: expect.any(String) });
  // toMatchObject passes over additional fields, so the absence of this one needs its own check.
  expect(preview).not.toHaveProperty('executionId');
  expect((await call('humanMerge:status', ticket)).pending?.previewError).toBe('配信中(反映確認待ち)');

  expect(await call('humanMerge:run', ticket)).toMatchObject({ outcome: 'started', workflowId: expect.any(String) });
  // Before signIn the fallback actor is sent; afterwards it is the user's name.
  expect(practice.requests.at(-1)?.body).toEqual({ confirm: true, actor: 'tavin-dev-ops' });
  await signIn();
  expect(await call('humanMerge:run', ticket)).toEqual({ ok: true, outcome: 'already-running', workflowId: null });
  expect(practice.requests.at(-1)?.body).toEqual({ confirm: true, actor: '佐倉さぎり' });
  expect((await call('humanMerge:status', ticket)).pending?.phase).toBe('merging');
  now += 60_000;
  expect(await call('humanMerge:status', ticket)).toEqual({ ok: true, pending: null });
  expect(await call('humanMerge:run', ticket)).toEqual({ ok: false, error: 'マージ待ちの変更がありません' });
});

test('nothing is asked for tickets that cannot be held', async () => {
  const sent = practice.requests.length;
  const kiosk = { teamName: '店頭キオスク', identifier: 'KSK-31' };
  await clearApiKey();
  expect(await call('humanMerge:status', kiosk)).toEqual({ ok: true, pending: null });
  expect(await call('humanMerge:run', kiosk)).toMatchObject({ error: 'このチームはCloudflare配信の対象外です' });
  expect(await call('humanMerge:run', ticket)).toMatchObject({ error: 'トークンが未設定です' });
  // Lower-case letters, eleven letters, ten digits and an appended path: each has to fail before
  // it becomes part of a request path.
  for (const identifier of ['pel-1', 'ABCDEFGHIJK-1', 'PEL-1234567890', 'PEL-1/../../order']) {
    expect(await call('humanMerge:run', { ...ticket, identifier })).toMatchObject({
      error: 'チケットの指定が不正です',
    });
  }
  expect(practice.requests.length).toBe(sent);
});
