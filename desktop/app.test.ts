/*
 * Checks the order in which a console ends by running real ones in child processes and comparing
 * the lines they print. Each case hands `run` a name and some steps, which go at the end of a
 * small program that logs its quitting work, its closed windows and its exit. The cases run
 * concurrently, so each name must differ: it picks the data folder whose lock the console takes.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

vi.setConfig({ testTimeout: 30_000 });

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'app-'));
});
afterAll(() => rm(folder, { recursive: true }));

/** Runs a console whose work before quitting takes a moment, then `steps`. Answers what it wrote. */
async function run(name: string, steps: string) {
  // The interval keeps the process alive, so only quitting ends it. The throwing job must not stop
  // the delayed one or change the exit code.
  const program = `
    import { app } from './desktop/app.ts';
    import { allWindowsClosed, ending } from './desktop/signals.ts';
    import { setTimeout as delay } from 'node:timers/promises';
    await app.requestSingleInstance(() => {});
    app.beforeQuit(() => delay(200).then(() => console.log('work done')));
    app.beforeQuit(() => { throw new Error('this one fails'); });
    app.onAllWindowsClosed(() => { console.log('closed'); app.quit(); });
    ending.on(() => allWindowsClosed.send());
    process.on('exit', () => console.log('exit'));
    setInterval(() => {}, 1000);
    ${steps}
  `;
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '--eval', program], {
    env: { ...process.env, QUILLMARK_USER_DATA: join(folder, name) },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // A relaunched console inherits this stdout, so the text is complete only when both have ended;
  // the code is the first one's.
  const [output, [code]] = await Promise.all([text(child.stdout), once(child, 'exit')]);
  expect(code).toBe(0);
  return output.trim().split('\n');
}

// In `windows`, `ending` sends the closed signal again, yet `closed` appears once because quitting
// mutes the listener.
test.concurrent.each([
  // A terminal and the script that started the console both pass on one Ctrl+C.
  ['signals', `process.kill(process.pid, 'SIGINT'); process.kill(process.pid, 'SIGTERM');`, ['work done', 'exit']],
  ['windows', 'allWindowsClosed.send();', ['closed', 'work done', 'exit']],
  ['twice', 'app.quit(); app.quit();', ['exit']],
])('quitting waits for the work before it, unless asked twice: %s', async (name, steps, expected) => {
  expect(await run(name, steps)).toEqual(expected);
});

test.concurrent('a relaunch skips that work, and the closing window does not keep the new start back', async () => {
  // The variable passes to the new process through its environment, so the second start quits
  // instead of relaunching forever.
  const steps = `
    if (process.env.ANEW) { console.log('anew'); app.quit(); }
    else { process.env.ANEW = 'yes'; app.relaunch(); }
  `;
  expect(await run('relaunch', steps)).toEqual(['exit', 'anew', 'work done', 'exit']);
});
