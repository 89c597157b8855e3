/*
 * Registers the bridge's two meeting channels, one that passes a meeting to the platform and one
 * that fetches the tickets made from meetings. The first reports a missing token or bad input as a
 * result value, the second by throwing.
 */
import { answer, handle } from '#bridge/service';
import { parseInput } from '#shared/lib/failure';
import { firstProblem } from '#shared/lib/schema';
import { meetingImportInputSchema } from '#shared/meetings/meetingImport';
import { meetingIssuesInputSchema } from '#shared/meetings/meetingIssues';
import { loadApiKey, requireApiKey } from '../core';
import { requestMeetingImport } from './meetingImport';
import { fetchMeetingIssues } from './meetingIssues';

export function registerMeetingImportHandlers(): void {
  handle('meetingImport:create', async (input) => {
    // `uncertain` is false because these refusals happen before anything is sent, so no ticket can
    // have been created.
    const refuse = (error: string) => ({ success: false as const, error, uncertain: false });
    const token = await loadApiKey();
    if (!token) return refuse('トークンが未設定です');
    const read = meetingImportInputSchema.safeParse(input);
    return read.success
      ? requestMeetingImport(token, read.data)
      : refuse(firstProblem(read.error, '会議情報が不正です'));
  });
  answer('meetingImport:issues', '会議起票チケットを取得できませんでした', async (input) => {
    const wanted = parseInput(meetingIssuesInputSchema, input, '会議起票チケットの取得条件が不正です');
    return fetchMeetingIssues(await requireApiKey(), wanted);
  });
}
