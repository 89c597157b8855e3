/*
 * Binds the bridge's request channels for the board to the functions that read and change tickets.
 * Calling `registerLinearHandlers` does the binding; a request then usually asks for the stored
 * API key, checks its input, calls one function from a neighbouring module and wraps the result in
 * an object with a named field. The module holds no key or ticket itself, so the key is asked for
 * again while a request is handled. Two paths need no stored key: saving a new one, and a board
 * fetch that is answered from a snapshot file.
 */
import { readFile } from 'node:fs/promises';
import { answer, handle } from '#bridge/service';
import {
  boardFetchInputSchema,
  createLabelInputSchema,
  normalizeBoardFetchInput,
  searchIssuesInputSchema,
} from '#shared/board/board';
import {
  addBlockerInputSchema,
  addCommentInputSchema,
  bulkUpdateIssuesInputSchema,
  createIssueInputSchema,
  moveIssueInputSchema,
  updateIssueInputSchema,
  uploadFileInputSchema,
} from '#shared/board/issue';
import { Failure, parseInput } from '#shared/lib/failure';
import { trimmedText, z } from '#shared/lib/schema';
import { clearApiKey, loadApiKey, loadSettings, requireApiKey, saveApiKey } from '../core';
import { fileIssue } from './creation';
import { fetchIssueDetail } from './detail';
import { fetchFindingIssues } from './findings';
import {
  fetchActiveUsers,
  fetchIssueFormOptions,
  fetchTeamAgent,
  listTeams,
  searchTeamIssues,
  validateApiKey,
} from './lookups';
import { fetchBoardSnapshot } from './snapshot';
import {
  addBlockerRelation,
  bulkUpdateIssues,
  createComment,
  createLabel,
  deleteIssue,
  moveIssue,
  removeIssueRelation,
  updateIssue,
  uploadFile,
} from './writes';

const FAILED = '不明なエラーが発生しました';

/**
 * Trims before it measures, so text of spaces alone is refused and the callee gets the trimmed
 * value: " PEL-1 " arrives as "PEL-1".
 */
const nameSchema = z.string().trim().min(1);
/**
 * Does not trim, unlike `nameSchema`: an id goes on exactly as it was sent, and only empty text is
 * refused.
 */
const idSchema = z.string().min(1);

/** End-to-end tests may put a file in the place of the board. */
const snapshotFile = () => process.env.QUILLMARK_E2E_SNAPSHOT;

/**
 * A missing file and malformed JSON both end in the same `Failure`. The content is not compared
 * with a schema, so a snapshot of the wrong shape passes here and shows up only where it is used.
 */
async function readSnapshotFile(path: string) {
  try {
    return JSON.parse(await readFile(path, 'utf8'));
  } catch (error) {
    throw new Failure(`E2Eスナップショットを読めません: ${(error as Error).message}`);
  }
}

/** The ticket server's channels. Whoever is not logged in learns that first, whatever they sent. */
export function registerLinearHandlers(): void {
  // Tells only that a key is stored, without asking the ticket server whether it still holds. A
  // snapshot file counts as a key too, so a test run appears logged in.
  handle('apiKey:status', async () => ({ saved: Boolean(snapshotFile() || (await loadApiKey())) }));

  answer('apiKey:save', FAILED, async (input) => {
    const token = parseInput(nameSchema, input, 'トークンを入力してください');
    // Must come before the save: a key that the server does not know throws here, and the key
    // stored earlier stays in place.
    const viewerName = await validateApiKey(token);
    await saveApiKey(token);
    return { viewerName };
  });

  handle('apiKey:clear', async () => {
    await clearApiKey();
    return undefined;
  });

  answer('board:fetch', FAILED, async (input) => {
    // Looked up before the key, because a run on a snapshot file needs no login. The input is not
    // read in that case, so any team name gets the same board.
    const file = snapshotFile();
    if (file) return { snapshot: await readSnapshotFile(file) };
    const token = await requireApiKey();
    const given = parseInput(boardFetchInputSchema, input, 'チーム名が不正です');
    // Later steps use only the normalized form, not the input as it was given.
    const { teamName, completedVisibleDays } = normalizeBoardFetchInput(given);
    return { snapshot: await fetchBoardSnapshot(token, teamName, { completedVisibleDays }) };
  });

  answer('issue:delete', FAILED, async (input) => {
    const token = await requireApiKey();
    await deleteIssue(token, parseInput(nameSchema, input, 'Issue IDが不正です'));
  });

  answer('issues:search', FAILED, async (input) => {
    const token = await requireApiKey();
    return { issues: await searchTeamIssues(token, searchIssuesInputSchema.parse(input)) };
  });

  answer('linear:teamAgent', FAILED, async (input) => {
    const token = await requireApiKey();
    // The key was asked for one line earlier, so a bad team name is reported only to someone who
    // is logged in. The other handlers keep this order as well.
    return { agent: await fetchTeamAgent(token, parseInput(nameSchema, input, 'チーム名が不正です')) };
  });

  answer('issues:findings', FAILED, async (input) => {
    const token = await requireApiKey();
    const teamName = parseInput(trimmedText(1, 50), input, 'チームが選択されていません');
    return { issues: await fetchFindingIssues(token, teamName) };
  });

  answer('label:create', FAILED, async (input) => {
    const token = await requireApiKey();
    return { label: await createLabel(token, createLabelInputSchema.parse(input)) };
  });

  // The inner await runs first, so without a key no request for the projects is made.
  answer('teams:list', FAILED, async () => ({ teams: await listTeams(await requireApiKey()) }));

  answer('issueForm:options', FAILED, async (input) => {
    const token = await requireApiKey();
    const teamName = parseInput(nameSchema, input, 'プロジェクト名が不正です');
    return { options: await fetchIssueFormOptions(token, teamName) };
  });

  // Succeeds even when single tickets fail: the reply carries the count of changed tickets and the
  // ids of the failed ones, and the caller has to look at `failed`.
  answer('issue:bulkUpdate', 'まとめて更新できませんでした', async (input) => {
    const token = await requireApiKey();
    return bulkUpdateIssues(token, bulkUpdateIssuesInputSchema.parse(input));
  });

  answer('issue:update', FAILED, async (input) => {
    const token = await requireApiKey();
    await updateIssue(token, updateIssueInputSchema.parse(input));
  });

  answer('file:upload', FAILED, async (input) => {
    const token = await requireApiKey();
    const file = uploadFileInputSchema.parse(input);
    // The project that stores the file comes from the saved settings, not from the request, so an
    // upload is impossible until settings exist.
    const settings = await loadSettings();
    if (!settings) throw new Failure('設定が見つかりません');
    return { assetUrl: await uploadFile(token, file, settings.teamName) };
  });

  answer('issue:detail', FAILED, async (input) => {
    const token = await requireApiKey();
    return { detail: await fetchIssueDetail(token, parseInput(idSchema, input, 'Issue IDが不正です')) };
  });

  answer('users:list', FAILED, async () => ({ users: await fetchActiveUsers(await requireApiKey()) }));

  answer('issue:addBlocker', FAILED, async (input) => {
    const token = await requireApiKey();
    const { issueId, blockerIssueId } = parseInput(addBlockerInputSchema, input, '依存関係の指定が不正です');
    // Compared before anything is sent, so a ticket that would wait for itself causes no request.
    if (issueId === blockerIssueId) throw new Failure('自分自身を先行チケットにはできません');
    await addBlockerRelation(token, issueId, blockerIssueId);
  });

  answer('issue:removeBlocker', FAILED, async (input) => {
    const token = await requireApiKey();
    // The input is the id of the relation, not of either ticket.
    await removeIssueRelation(token, parseInput(idSchema, input, '依存関係の指定が不正です'));
  });

  answer('issue:comment', FAILED, async (input) => {
    const token = await requireApiKey();
    const { issueId, body } = parseInput(addCommentInputSchema, input, 'コメント内容が不正です');
    await createComment(token, issueId, body);
  });

  answer('issue:move', FAILED, async (input) => {
    const token = await requireApiKey();
    const { issueId, stateId } = parseInput(moveIssueInputSchema, input, '移動リクエストが不正です');
    await moveIssue(token, issueId, stateId);
  });

  answer('issue:create', FAILED, async (input) => {
    const token = await requireApiKey();
    const { id, identifier, url } = await fileIssue(token, createIssueInputSchema.parse(input));
    // The caller knows the new ticket's `id` as `issueId`, so the field is renamed here.
    return { issueId: id, identifier, url };
  });
}
