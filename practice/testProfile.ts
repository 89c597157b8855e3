import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll } from 'vitest';
import type { ReplyOf, RequestChannel } from '#bridge/channels';
import { dispatch } from '#bridge/service';
import type { AppSettings } from '#shared/core/settings';
import { saveApiKey, saveSettings } from '../service/core';
import { usualSettings } from './login';
import { type Practice, type PracticeOptions, startPractice } from './server';

export interface TestProfile {
  /** The data folder. */
  folder: string;
  practice: Practice;
  /** Makes this the console of 佐倉さぎり, logged in, with these settings besides the defaults. */
  signIn(settings?: Partial<AppSettings>): Promise<AppSettings>;
  /** Puts a program of this name first on the search path, written in these lines of shell. */
  installProgram(name: string, lines: string): Promise<void>;
  /** Gives this process an empty home folder, whose login shells find the installed programs too. */
  moveHome(): Promise<string>;
}

/**
 * What a test file of the service needs around it: an empty data folder, a keychain that asks nobody, and
 * a practice platform in this process. Nobody is logged in. All of it ends with the file.
 */
export async function startTestProfile(options?: PracticeOptions): Promise<TestProfile> {
  const own = await mkdtemp(join(tmpdir(), 'console-'));
  const [folder, programs] = [join(own, 'data'), join(own, 'programs')];
  await mkdir(folder);
  await mkdir(programs);
  const practice = await startPractice(options);
  const hasKeychain = process.platform !== 'linux' || process.env.DBUS_SESSION_BUS_ADDRESS;
  if (!hasKeychain) process.env.QUILLMARK_KEYCHAIN ??= 'kernel';
  Object.assign(process.env, {
    QUILLMARK_USER_DATA: folder,
    QUILLMARK_PRACTICE: practice.origin,
    QUILLMARK_PRACTICE_TOOLS: programs,
    PATH: `${programs}${delimiter}${process.env.PATH}`,
  });
  afterAll(async () => {
    await practice.close();
    // The log of outside calls may still be written.
    await rm(own, { recursive: true, force: true, maxRetries: 5 });
  });
  return {
    folder,
    practice,
    async signIn(settings) {
      await saveApiKey(practice.logins[0]?.token ?? '');
      return saveSettings({ ...usualSettings, ...settings });
    },
    installProgram: (name, lines) => writeFile(join(programs, name), `#!/bin/sh\n${lines}\n`, { mode: 0o755 }),
    async moveHome() {
      const home = join(own, 'home');
      await mkdir(home);
      // The machine's own profile sets the search path anew.
      for (const profile of ['.profile', '.zprofile']) {
        await writeFile(join(home, profile), `PATH='${process.env.PATH}'\n`);
      }
      Object.assign(process.env, { HOME: home, SHELL: '/bin/sh' });
      return home;
    },
  };
}

/** Calls a channel as a page does that hears no pushes. The answer reads as when all went well. */
export const call = async <Channel extends RequestChannel>(channel: Channel, input?: unknown) =>
  (await dispatch(channel, input, { send: () => {} })) as WhenWell<ReplyOf<Channel>>;

type WhenWell<Reply> = Reply extends { ok: false } ? never : Reply;

/** A clock that goes on by some seconds with every look, so that nobody waits for an answer of the platform. */
export function hurriedClock(): () => Date {
  let looks = 0;
  return () => {
    looks += 1;
    return new Date(Date.now() + looks * 5000);
  };
}
