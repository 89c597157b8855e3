/**
 * Starts the console for a newcomer: set-up, build, the practice platform unless a real host is named,
 * and the console's window. Without a display it leaves a picture of the first screen instead.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { build } from './build.mjs';
import { withKeychain } from './keychain.mjs';
import { serviceWords } from './service.mjs';
import { main, root, setup } from './setup.mjs';

const PRACTICE_PORT = 47_830;

await main(async () => {
  setup();
  await build();
  const practice = process.env.QUILLMARK_PLATFORM_HOST ? null : ((await runningPractice()) ?? (await startPractice()));
  if (practice) tellLogins(practice);
  try {
    return hasDisplay() ? await runConsole(withKeychain(environmentWith(practice))) : await takeFirstPicture(practice);
  } finally {
    await practice?.close?.();
  }
});

function hasDisplay() {
  return process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** Another start may have a practice platform running already, which then serves both. */
async function runningPractice() {
  const origin = `http://127.0.0.1:${PRACTICE_PORT}`;
  try {
    const hello = await (await fetch(`${origin}/practice/hello`, { signal: AbortSignal.timeout(2000) })).json();
    return hello.practice === true ? { origin, logins: hello.logins } : null;
  } catch {
    return null;
  }
}

/** The practice platform lives in this process and so ends with it. */
async function startPractice() {
  const server = await import('../build/practice/server.js');
  return server.startPractice({ port: PRACTICE_PORT }).catch(() => server.startPractice());
}

function tellLogins({ origin, logins }) {
  const lines = logins.map((login) => `  ${login.loginId}  ${login.password}  (${login.note})`);
  console.log(`\nThe practice platform runs at ${origin}. Sign in with one of these:\n${lines.join('\n')}\n`);
}

/** Practice has a data folder of its own, so it never touches a real login or its settings. */
function environmentWith(practice) {
  if (!practice) return process.env;
  const dataFolder = process.env.QUILLMARK_USER_DATA || join(root, '.cache/practice');
  return {
    ...process.env,
    QUILLMARK_PRACTICE: practice.origin,
    QUILLMARK_PRACTICE_TOOLS: join(root, 'practice/tools'),
    QUILLMARK_USER_DATA: dataFolder,
  };
}

async function takeFirstPicture(practice) {
  console.log('There is no display here, so the console runs without a window.');
  const { tsImport } = await import('tsx/esm/api');
  const { firstPicture } = await tsImport('../e2e/firstPicture.ts', import.meta.url);
  console.log(`A picture of its first screen: ${await firstPicture(practice)}`);
}

/** Runs the console to its end, and again when it asks to be started anew. */
async function runConsole(environment) {
  // The ticket that these may name is opened once.
  let ownWords = process.argv.slice(2);
  let program;
  // The console ends in its own order, and this process after it.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill(signal));
  for (;;) {
    program = spawn(process.execPath, [...serviceWords, ...ownWords], {
      cwd: root,
      env: environment,
      stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    });
    ownWords = [];
    let again = false;
    program.on('message', (message) => {
      again ||= message === 'relaunch';
    });
    const [code] = await once(program, 'exit');
    if (!again) return code ?? 1;
  }
}
