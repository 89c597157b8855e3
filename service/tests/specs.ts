/*
 * Reads test specs from a project's repository through the GitHub API and asks a workflow there to
 * rewrite one. Both exported functions first turn the repository's default branch into a ref and
 * use it for the calls that follow. Answers pass through a schema, and refusals become a Failure
 * with a message for the user.
 */
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import type { SpecFix } from '#shared/tests/specFix';
import { api, type Response, resolveRef } from '../core';

/** Test specs are Markdown documents below "docs/" in a project's reference repository. */

const SPEC_REFRESH_WORKFLOW_FILE = 'spec-refresh.yml';

/**
 * This also serves as the access check: a bad token or slug fails here, before a file or workflow
 * is asked for.
 */
async function resolveRepoRef(token: string, slug: string): Promise<string> {
  const reply = await api(token, `/repos/${slug}`);
  if (!reply.ok) throw new Failure(`リポジトリ ${slug} にアクセスできません(HTTP ${reply.status})`);
  const { default_branch } = await readAnswer(reply, z.object({ default_branch: z.string() }));
  return resolveRef(token, slug, default_branch);
}

/**
 * A body that is no JSON becomes undefined, which the schemas used here refuse, so it ends in the
 * same Failure as JSON of the wrong shape.
 */
async function readAnswer<Schema extends z.ZodType>(reply: Response, schema: Schema): Promise<z.output<Schema>> {
  const read = schema.safeParse(await reply.json().catch(() => undefined));
  if (!read.success) throw new Failure('GitHubから想定外の応答が返りました');
  return read.data;
}

/**
 * 403 and 404 get messages of their own because the user can act on them: add a permission, or
 * correct the path.
 */
function assertContentsOk(reply: Response, path: string): void {
  if (reply.ok) return;
  if (reply.status === 403) {
    throw new Failure('GitHubトークンにContents(Read)権限がありません。トークンに「Contents: Read」を追加してください');
  }
  if (reply.status === 404) throw new Failure(`リポジトリに ${path} がありません`);
  throw new Failure(`ファイルの取得に失敗しました(HTTP ${reply.status})`);
}

async function fetchContents<Schema extends z.ZodType>(
  token: string,
  slug: string,
  path: string,
  ref: string,
  schema: Schema,
): Promise<z.output<Schema>> {
  // Each part by itself: a "#" or "?" in a file's name must not end the path.
  const encoded = path.split('/').map(encodeURIComponent).join('/');
  // The ref is encoded too, since a branch name may hold a character such as "&" or "#" that would
  // change the query.
  const reply = await api(token, `/repos/${slug}/contents/${encoded}?ref=${encodeURIComponent(ref)}`);
  assertContentsOk(reply, path);
  return readAnswer(reply, schema);
}

/**
 * The literal refuses content sent in another encoding, which would otherwise be decoded into
 * garbage. A folder's answer is an array and fails here as well.
 */
const fileSchema = z.object({ content: z.string(), encoding: z.literal('base64') });
const folderSchema = z.array(z.object({ name: z.string(), path: z.string(), type: z.string() }));

/**
 * Buffer skips the line breaks that GitHub puts into base64 content.
 */
async function fetchTextAtRef(token: string, slug: string, path: string, ref: string): Promise<string> {
  const { content } = await fetchContents(token, slug, path, ref, fileSchema);
  return Buffer.from(content, 'base64').toString('utf8');
}

/**
 * Takes the Markdown files directly in the folder and does not descend into subfolders. The sort
 * fixes the order of the bundle.
 */
async function listSpecDocs(token: string, slug: string, folder: string, ref: string) {
  const entries = await fetchContents(token, slug, folder, ref, folderSchema);
  return entries
    .filter(({ name, type }) => type === 'file' && name.endsWith('.md'))
    .sort((a, b) => a.name.localeCompare(b.name, 'ja'));
}

/** Several documents as one text, each under its name. */
const buildSpecBundle = (documents: readonly { name: string; text: string }[]) =>
  documents.map(({ name, text }) => `> 📄 ${name}\n\n${text.trim()}`).join('\n\n---\n\n');

/** The text of a spec: of one document, or of all documents of a folder. */
export async function fetchTestSpec(
  token: string,
  slug: string,
  path: string,
): Promise<{ path: string; markdown: string }> {
  // Checked before any request. The test for ".." is broad: it also refuses a name such as
  // "docs/a..b.md".
  if (!path.startsWith('docs/') || path.includes('..')) throw new Failure('仕様書のパスが不正です');
  const ref = await resolveRepoRef(token, slug);
  if (path.endsWith('.md')) return { path, markdown: await fetchTextAtRef(token, slug, path, ref) };

  // "docs/orders/" becomes "docs/orders", the form that is requested, shown in messages and
  // returned as path.
  const folder = path.replace(/\/+$/, '');
  const documents = await listSpecDocs(token, slug, folder, ref);
  if (documents.length === 0) throw new Failure(`リポジトリの ${folder} に仕様書(.md)がありません`);
  // Promise.all keeps the sorted order whichever download ends first, and one failed download
  // fails the whole bundle.
  const texts = await Promise.all(
    documents.map(async (document) => ({
      name: document.name,
      text: await fetchTextAtRef(token, slug, document.path, ref),
    })),
  );
  return { path: folder, markdown: buildSpecBundle(texts) };
}

/** Has the repository's own workflow rewrite a spec after what was observed. */
export async function requestSpecFix(token: string, slug: string, input: SpecFix): Promise<void> {
  const { unitId, unitName, specDoc, caseId, caseName, details: observed } = input;
  const ref = await resolveRepoRef(token, slug);
  // Workflow inputs are plain strings, so the list of fixes travels as JSON text.
  const inputs = {
    units: unitId,
    spec_fixes: JSON.stringify([{ unitId, unitName, specDoc, caseId, caseName, observed }]),
  };
  const path = `/repos/${slug}/actions/workflows/${SPEC_REFRESH_WORKFLOW_FILE}/dispatches`;
  const reply = await api(token, path, { method: 'POST', body: JSON.stringify({ ref, inputs }) });
  // The repository itself has already answered in resolveRepoRef, so a 404 here is put down to the
  // workflow file.
  if (reply.status === 404) {
    throw new Failure('リポジトリに spec-refresh.yml がありません。仕様書の自動修正はこのリポジトリでは使えません');
  }
  if (!reply.ok) throw new Failure(`仕様書修正の依頼に失敗しました(HTTP ${reply.status})`);
}
