import { readFile } from 'node:fs/promises';
import { desktop } from '#desktop';
import { CODEX_CREDENTIAL_MAX_LENGTH, type CodexReloginResult, type CodexSlot } from '#shared/agents/accounts';
import { Failure, failureText } from '#shared/lib/failure';
import { parseJson } from '#shared/lib/json';
import { readCodexCredentialIdentity } from './codexCredential';
import { registerCloudflareCodexCredential } from './platformAccounts';

/** The credential as it is sent. What more it must hold, the platform knows. */
function checkCredential(text: string): string {
  const credential = text.trim();
  if (credential.length > CODEX_CREDENTIAL_MAX_LENGTH) {
    throw new Failure('auth.jsonが大きすぎます（通常は数KBです。別のファイルを選んでいませんか）');
  }
  const content = parseJson(credential);
  if (content === undefined) throw new Failure('auth.jsonとして読めません（JSONではありません）');
  if (typeof content !== 'object' || content === null || Array.isArray(content)) {
    throw new Failure('auth.jsonの形式が違います（オブジェクトではありません）');
  }
  return credential;
}

/** Gives a slot the account of this credential. A refusal of the platform says whose it would have been. */
export async function registerCodexCredentialText(
  token: string,
  slot: CodexSlot,
  text: string,
): Promise<CodexReloginResult> {
  const credential = checkCredential(text);
  const own = readCodexCredentialIdentity(credential);
  try {
    const { email, accountId, usage } = await registerCloudflareCodexCredential(token, slot, credential);
    return { ok: true, slot, email: email ?? own.email, accountId: accountId ?? own.accountId, usage };
  } catch (error) {
    return { ok: false, error: failureText(error, 'Cloudflareへの登録に失敗しました'), email: own.email };
  }
}

/** The same with a file that people choose. */
export async function pickAndRegisterCodexCredentialFile(token: string, slot: CodexSlot): Promise<CodexReloginResult> {
  const path = await desktop.dialogs.openFile({
    title: 'Codexの auth.json を選ぶ',
    filters: [{ name: 'JSON', extensions: ['json'] }],
    // The tool keeps it in a hidden folder.
    showHidden: true,
  });
  if (!path) return { ok: true, canceled: true, slot, email: null, usage: null };
  const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
    throw new Failure(`auth.jsonを読めません（${error.code ?? '不明なエラー'}）`);
  });
  return registerCodexCredentialText(token, slot, text);
}
