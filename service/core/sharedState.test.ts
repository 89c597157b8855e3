/*
 * Checks how a reply of the shared store is judged, in the order envelope, refusal, status and
 * record. practice.trouble sets the reply for a path, and practice.requests shows what was sent.
 */
import { expect, test } from 'vitest';
import { z } from '#shared/lib/schema';
import { startTestProfile } from '../../practice/testProfile';
import { requestCloudflareSharedState, sharedStateProjectPath } from './sharedState';

const { practice } = await startTestProfile();
const path = sharedStateProjectPath('pelorin', 'order');
const record = z.object({ queue: z.array(z.string()) });

// The first two bodies lack a field of the envelope, so they are malformed whatever the status. In
// the fourth the server's own words win over the status 403; in the fifth a well-formed success
// still fails because of the 500.
test.each([
  [200, '{"ok":true,"data":{"queue":[]}}', 'Cloudflare共有ストアAPIの応答が不正です（HTTP 200）'],
  [403, '{"ok":false,"error":"x"}', 'Cloudflare共有ストアAPIの応答が不正です（HTTP 403）'],
  [502, '<html>', 'Cloudflare共有ストアAPIの応答が不正です（HTTP 502）'],
  [403, '{"ok":false,"data":null,"error":"権限がありません"}', '権限がありません'],
  [500, '{"ok":true,"data":null,"error":null}', 'Cloudflare共有ストアAPIエラー（HTTP 500）'],
  [200, '{"ok":true,"data":{"queue":1},"error":null}', 'Cloudflare共有ストアのデータ形式が不正です'],
])('status %i with %s fails with "%s"', async (status, body, message) => {
  practice.trouble({ match: path, reply: { status }, body });
  await expect(requestCloudflareSharedState('token', path, record)).rejects.toThrow(message);
});

test('a record is sent as JSON with the bare token, and comes back as the platform stored it', async () => {
  // The stored queue differs from the one sent, so the result can only come from the reply.
  practice.trouble({ match: path, reply: { status: 200 }, body: '{"ok":true,"data":{"queue":["B-2"]},"error":null}' });
  const body = { queue: ['A-1'] };
  expect(await requestCloudflareSharedState('token', path, record, { method: 'PUT', body })).toEqual({
    queue: ['B-2'],
  });
  expect(practice.requests.at(-1)).toMatchObject({
    method: 'PUT',
    headers: { authorization: 'token', 'content-type': 'application/json' },
    body,
  });
});

// A key becomes part of the address, so "../x" must not get through. At most 24 characters are
// allowed; the last key has 25.
test.each(['Pelorin', '1a', '../x', '', 'a'.repeat(25)])('"%s" is no project key', (key) => {
  expect(() => sharedStateProjectPath(key, 'order')).toThrow('プロジェクト指定が不正です');
});
