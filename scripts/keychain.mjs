import { spawnSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

let privateSession;

/**
 * A console keeps its login in the system's keychain, which needs a desktop session. On machines without one
 * (containers, continuous integration) this adds to its environment what gives it another keychain: the kernel's
 * key ring, or where that is forbidden a session of its own, which forgets everything when this process ends.
 */
export function withKeychain(environment) {
  const hasOne = process.platform !== 'linux' || environment.DBUS_SESSION_BUS_ADDRESS || environment.QUILLMARK_KEYCHAIN;
  if (hasOne) return environment;
  if (!filtersSystemCalls()) return { ...environment, QUILLMARK_KEYCHAIN: 'kernel' };
  privateSession ??= startPrivateSession();
  return { ...environment, ...privateSession };
}

/** Containers that filter system calls usually forbid those of the key ring. */
const filtersSystemCalls = () => /^Seccomp:\s*2$/m.test(readFileSync('/proc/self/status', 'utf8'));

function startPrivateSession() {
  const folder = mkdtempSync(join(tmpdir(), 'keychain-'));
  const bus = spawnSync('dbus-daemon', ['--session', '--fork', '--nopidfile', '--print-address=1', '--print-pid=1']);
  const [address, pid] = String(bus.stdout).split('\n');
  if (!pid) throw new Error(`No D-Bus session could be started: ${bus.error ?? bus.stderr}`);
  process.on('exit', () => {
    spawnSync('kill', [pid]);
    rmSync(folder, { recursive: true, force: true });
  });
  const session = { DBUS_SESSION_BUS_ADDRESS: address };
  spawnSync('gnome-keyring-daemon', ['--unlock', '--components=secrets'], {
    input: randomBytes(16).toString('hex'),
    env: { ...process.env, ...session, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: folder },
  });
  return session;
}
