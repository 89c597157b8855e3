/*
 * Checks that a change made by somebody else is spoken aloud. A tiny engine stands in for the
 * voice software, and `spokenIn` turns the sounds it made back into text. The page's sounds are
 * collected inside the browser, another person's change is sent straight to the practice server,
 * and the test then waits for the matching sentence. Without a compiler the engine cannot be built
 * and the test is skipped.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { usualSettings } from '../practice/login';
import { HOST_HEADER, startPractice } from '../practice/server';
import { hasCompiler, makeTinyEngine, spokenIn } from '../service/voice/tinyEngine';
import { site } from '../shared/site';
import { startConsole } from './console';
import { signIn, usualLogin } from './steps';

const folder = await mkdtemp(join(tmpdir(), 'voice-'));
afterAll(() => rm(folder, { recursive: true, force: true }));

test.skipIf(!hasCompiler)('people hear what others do with their tickets', async () => {
  await makeTinyEngine(join(folder, 'engine'));
  // Has to lie in the data folder before the console starts there, since it says where the engine
  // is and which style to use.
  await writeFile(join(folder, 'voicevox.json'), JSON.stringify({ directory: join(folder, 'engine'), styleId: 3 }));
  const practice = await startPractice();
  const { page, close } = await startConsole({ practice: practice.origin, dataFolder: folder, settings: {} });
  try {
    await signIn(page, usualLogin(practice));
    await page.getByText('VOICEVOX:さくら').waitFor();
    // Keeps every sound that the page plays.
    await page.evaluate(() => {
      // The original function is kept and still called, so the page plays as usual while a copy of
      // the reference is stored. This must be in place before the change is made.
      const createAddress = URL.createObjectURL;
      const sounds: Blob[] = [];
      URL.createObjectURL = (sound) => {
        sounds.push(sound as Blob);
        return createAddress(sound);
      };
      // The sounds are read as text inside the page, because blobs cannot be passed out of it but
      // strings can.
      Object.assign(window, { heard: () => Promise.all(sounds.map((sound) => sound.text())) });
    });
    const heard = async () => ((await page.evaluate('heard()')) as string[]).map(spokenIn);

    await page.getByText('受付').waitFor();
    const { world } = practice;
    const pelorin = world.projects.get('pelorin');
    const target = pelorin?.states.find(({ name }) => name === '検証中');
    const person = [...world.people.values()].find(({ displayName }) => displayName === usualSettings.userName);
    // Takes a pelorin ticket of the signed-in person that is not yet in the target state;
    // otherwise the request would change nothing worth announcing.
    const ticket = [...world.tickets.values()].find(
      ({ projectKey, assigneeId, stateId }) =>
        projectKey === 'pelorin' && assigneeId === person?.id && stateId !== target?.id,
    );
    // Uses the token of the second login, so the change counts as somebody else's.
    const answer = await fetch(`${practice.origin}/api/tickets/${ticket?.id}`, {
      method: 'PATCH',
      headers: { [HOST_HEADER]: site.PLATFORM_HOST, authorization: `Bearer ${practice.logins[1]?.token}` },
      body: JSON.stringify({ version: ticket?.version, stateId: target?.id }),
    });
    expect(answer.status).toBe(200);
    // Asks for the news at once instead of waiting for the next refresh.
    await page.getByRole('button', { name: /^同期/ }).click();
    // Making the sound takes time, so the collection is read repeatedly for up to 20 seconds.
    await expect.poll(heard, { timeout: 20_000 }).toContainEqual(expect.stringContaining('検証中になりました'));
  } finally {
    await close();
    await practice.close();
  }
});
