/*
 * Starts real processes that compete for one data folder, because the lock belongs to a process
 * and cannot be tried out within one. Each child runs the same small program and reports on its
 * standard output, which the tests read line by line to learn who won, what the winner heard and
 * when it is ending. Signals then end a child abruptly or in an orderly way.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

// Each start is a process of its own, which takes its time on a busy machine.
vi.setConfig({ testTimeout: 30_000 });

/**
 * With `--eval` the arguments have no script path among them, so `slice(1)` begins at the folder.
 * The heard command line is joined by commas when it is added to a string. After SIGUSR2 the
 * process stays alive for 300 ms without listening, still holding the lock.
 */
const program = `
  import { takeInstance } from './desktop/single-instance.ts';
  const [folder, ...commandLine] = process.argv.slice(1);
  const instance = await takeInstance(folder, commandLine, (other) => console.log('heard ' + other));
  process.on('SIGUSR2', () => { instance.stopListening(); console.log('ending'); setTimeout(process.exit, 300); });
  console.log(instance ? 'first' : 'second');
  if (!instance) process.exit();
`;

let folder: string;
let started: ChildProcess[];

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'instance-'));
  started = [];
});
afterEach(async () => {
  for (const child of started) child.kill('SIGKILL');
  await rm(folder, { recursive: true });
});

function start(dataFolder: string, ...commandLine: string[]) {
  const tsx = ['--import', 'tsx', '--input-type=module', '--eval', program];
  // A long data folder moves the socket to the temporary folder; with TMPDIR set, that too lies in
  // the test's folder and is removed with it.
  const child = spawn(process.execPath, [...tsx, dataFolder, ...commandLine], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, TMPDIR: folder },
  });
  started.push(child);
  // One iterator serves all reads of a child, so lines that arrive early wait for the next call.
  const lines = createInterface(child.stdout)[Symbol.asyncIterator]();
  return { child, nextLine: async () => (await lines.next()).value as string };
}

test('of consoles started at the same moment one wins and hears of the others, also with a long folder name', async () => {
  // Twelve times three characters of three bytes each make 108 bytes, more than the 103 that a
  // socket path may have, although it is only 36 characters.
  const long = join(folder, 'データ'.repeat(12));
  await mkdir(long);
  const starts = ['a', 'b', 'c', 'd'].map((name) => ({ name, ...start(long, name, 'tavincorvel://t/PEL-1') }));
  const answers = await Promise.all(starts.map(async (one) => ({ ...one, answer: await one.nextLine() })));
  // The winner may hear of another start before it has said that it is the first.
  const [winner, ...none] = answers.filter((one) => one.answer !== 'second');
  expect(none).toEqual([]);
  // The winner says four lines, its own answer and one for each of the three others. Their order
  // is open, so both sides are sorted.
  const heard = [winner?.answer, await winner?.nextLine(), await winner?.nextLine(), await winner?.nextLine()];
  const others = answers.filter((one) => one !== winner).map((one) => `heard ${one.name},tavincorvel://t/PEL-1`);
  expect(heard.sort()).toEqual(['first', ...others].sort());
});

test('a killed console blocks nobody, and one that ends is waited for', async () => {
  const killed = start(folder);
  expect(await killed.nextLine()).toBe('first');
  // The socket file stays behind after this; the next start gets the lock and removes the file
  // before it listens.
  killed.child.kill('SIGKILL');
  await once(killed.child, 'exit');

  const ending = start(folder);
  expect(await ending.nextLine()).toBe('first');
  ending.child.kill('SIGUSR2');
  expect(await ending.nextLine()).toBe('ending');
  // This start finds the lock held and nobody listening, so it has to try again until the other
  // process has gone.
  expect(await start(folder).nextLine()).toBe('first');
  expect(ending.child.exitCode).toBe(0);
});
