import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { closeSync, openSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';

/** How long a start waits for a console that holds the folder but does not answer: it may be starting or ending. */
const PATIENCE_MS = 12_000;
const ANSWER_MS = 2_000;

export interface Instance {
  /** Later starts are no longer heard. The folder stays locked until the process ends. */
  stopListening(): void;
}

/**
 * Takes the lock of a data folder. Null when another console holds it and has been handed the command line.
 * The lock belongs to the process, so a killed console leaves none behind.
 */
export async function takeInstance(
  folder: string,
  commandLine: string[],
  onSecondStart: (commandLine: string[]) => void,
): Promise<Instance | null> {
  const server = listenFor(onSecondStart);
  const end = Date.now() + PATIENCE_MS;
  while (!(await claim(folder, server))) {
    if (await handOver(folder, commandLine)) return null;
    if (Date.now() > end) {
      console.error(`Another console holds ${folder} and does not answer.`);
      return null;
    }
    await delay(50);
  }
  return { stopListening: () => server.close() };
}

async function claim(folder: string, server: Server): Promise<boolean> {
  if (process.platform === 'win32') return listen(server, address(folder));
  if (!(await lockFile(join(folder, 'instance.lock')))) return false;
  rmSync(address(folder), { force: true });
  await listen(server, address(folder));
  return true;
}

/** The system frees the lock when the process ends, however it ends. */
async function lockFile(path: string): Promise<boolean> {
  const { default: koffi } = await import('koffi');
  const flock = koffi.load(null).func('int flock(int file, int operation)');
  const exclusiveWithoutWaiting = 2 | 4;
  const file = openSync(path, 'a', 0o600);
  if (flock(file, exclusiveWithoutWaiting) === 0) return true;
  closeSync(file);
  return false;
}

/** Where the console of a data folder listens. Windows lets only one process listen there, so the name is the lock too. */
function address(folder: string): string {
  const short = `tavin-corvel-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${short}`;
  const inFolder = join(folder, 'instance.sock');
  // The system cuts longer socket paths silently.
  return Buffer.byteLength(inFolder) <= 103 ? inFolder : join(tmpdir(), short);
}

/** False when another process listens there. */
async function listen(server: Server, path: string): Promise<boolean> {
  server.listen(path);
  try {
    await once(server, 'listening');
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return false;
    throw error;
  }
}

function listenFor(onSecondStart: (commandLine: string[]) => void): Server {
  return createServer({ allowHalfOpen: true }, async (socket) => {
    try {
      // Reading a socket to its end closes it in both directions, unless told otherwise.
      const commandLine: unknown = JSON.parse(await text(socket.iterator({ destroyOnReturn: false })));
      if (!Array.isArray(commandLine)) throw new Error('not a command line');
      socket.end('taken');
      onSecondStart(commandLine.map(String));
    } catch (error) {
      console.error('A second start could not be understood:', error);
      socket.destroy();
    }
  });
}

/** True when the console that holds the folder has taken the command line. */
async function handOver(folder: string, commandLine: string[]): Promise<boolean> {
  const socket = connect(address(folder));
  socket.setTimeout(ANSWER_MS, () => socket.destroy());
  socket.end(JSON.stringify(commandLine));
  return text(socket).then(
    (answer) => answer === 'taken',
    () => false,
  );
}
