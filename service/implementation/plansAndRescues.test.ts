/*
 * Checks how the wait for a study ends: with the result of the run it started, or with an error
 * once the reads are used up. The pause between reads is passed in, so no test waits for real, and
 * requests are counted from where each test began.
 */
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { generateCloudflareRescue } from './plansAndRescues';

const { practice } = await startTestProfile();
const token = practice.logins[0]?.token ?? '';
const stuck = [...practice.world.tickets.values()].find(({ number }) => number === 515);
const study = { issueId: stuck?.id ?? '', laps: 2, force: true };
const readsSince = (start: number) => practice.requests.slice(start).filter(({ method }) => method === 'GET').length;

test('only the result of the study that was asked for ends the wait', async () => {
  const start = practice.requests.length;
  // A failed read counts as one that found nothing; the ticket's earlier advice is there all the time.
  practice.trouble({ match: /^GET .+rescue$/, reply: { status: 500 } });
  const pauses: number[] = [];
  const found = await generateCloudflareRescue(token, study, async () => pauses.push(readsSince(start)));
  expect(found).toMatchObject({ laps: 2, by: '佐倉さぎり' });
  expect(practice.requests[start]?.body).toEqual({ laps: 2, force: true });
  // Read 1 fails and read 2 finds the earlier advice, so a pause follows each. Read 3 brings the
  // awaited result and ends the wait without another pause.
  expect(pauses).toEqual([1, 2]);
});

test('a study that brings nothing is given up after 180 reads', async () => {
  const start = practice.requests.length;
  const end = practice.trouble({ match: /^GET .+rescue$/, times: 999, body: '{"ok":true,"shared":null}' });
  await expect(generateCloudflareRescue(token, study, async () => {})).rejects.toThrow('15分以内に完了しませんでした');
  expect(readsSince(start)).toBe(180);
  end();
});
