/*
 * Stores the GitHub token, either typed in by the user or taken from the command-line tool, and
 * tells whether there is one. Both ways run the same check before saving, so a refused token
 * leaves the stored one as it was.
 */
import { answer, handle } from '#bridge/service';
import { qaRepoFor } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { findGhCliToken } from './ghTool';
import { validateGhToken } from './github';
import { loadSettings } from './settings';
import { loadGhToken, saveGhToken } from './tokens';

/** Tries a token on the chosen project's reference repository; without one every token passes. */
async function tokenCheck(): Promise<(token: string) => Promise<void>> {
  // Read once for each save or import, so that all accounts tried in one import are measured
  // against the same repository.
  const settings = await loadSettings();
  const repository = settings && qaRepoFor(settings, settings.teamName);
  return async (token) => {
    if (repository) await validateGhToken(token, repository);
  };
}

async function save(input: unknown): Promise<void> {
  // Input that is no string is treated like an empty one and gets the same message.
  const token = typeof input === 'string' ? input.trim() : '';
  if (!token) throw new Failure('トークンを入力してください');
  const validate = await tokenCheck();
  await validate(token);
  await saveGhToken(token);
}

async function importFromCli(): Promise<void> {
  const { token } = await findGhCliToken(await tokenCheck());
  await saveGhToken(token);
}

export function registerGhTokenHandlers(): void {
  // Answers with a yes or no only; the token itself is not sent.
  handle('ghToken:status', async () => ({ saved: (await loadGhToken()) !== null }));
  answer('ghToken:importFromCli', '取り込みに失敗しました', importFromCli);
  answer('ghToken:save', '保存に失敗しました', save);
}
