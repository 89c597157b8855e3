import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { type Practice, startPractice } from './server';

/**
 * What a test file of the service needs around it: an empty data folder, a keychain that asks nobody, and
 * a practice platform in this process. All of it ends with the file.
 */
export async function startTestProfile(): Promise<{ folder: string; practice: Practice }> {
  const folder = await mkdtemp(join(tmpdir(), 'console-'));
  const practice = await startPractice();
  Object.assign(process.env, {
    QUILLMARK_USER_DATA: folder,
    QUILLMARK_PRACTICE: practice.origin,
    QUILLMARK_KEYCHAIN: 'kernel',
  });
  afterAll(async () => {
    await practice.close();
    await rm(folder, { recursive: true, force: true });
  });
  return { folder, practice };
}
