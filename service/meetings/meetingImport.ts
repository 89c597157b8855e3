import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { parseJson } from '#shared/lib/json';
import {
  type MeetingImportInput,
  type MeetingImportResult,
  meetingImportResultSchema,
} from '#shared/meetings/meetingImport';
import { fetchOutside, wasNeverSent } from '../core';

const DEFAULT_MEETING_IMPORT_API_URL = `${PLATFORM_ORIGIN}/api/meeting-import`;
/** The platform reads the whole meeting, or creates all tickets, before it answers. */
const MEETING_IMPORT_TIMEOUT_MS = 360_000;

/**
 * Has the platform read a meeting or create tickets from it. Its own refusals come back as they are. Where no
 * readable answer to a creation arrives, the tickets may exist all the same, and the failure says so.
 */
export async function requestMeetingImport(apiKey: string, input: MeetingImportInput): Promise<MeetingImportResult> {
  const fail = (error: string, uncertain = input.operation === 'create') => ({
    success: false as const,
    error,
    uncertain,
  });
  try {
    const reply = await fetchOutside(DEFAULT_MEETING_IMPORT_API_URL, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${apiKey}` },
      body: JSON.stringify(input),
      redirect: 'error',
      silence: MEETING_IMPORT_TIMEOUT_MS,
      signal: AbortSignal.timeout(MEETING_IMPORT_TIMEOUT_MS),
    });
    const body = parseJson(await reply.text().catch(() => ''));
    if (body === undefined) return fail(`会議起票サービスでエラーが発生しました(HTTP ${reply.status})`);
    const result = meetingImportResultSchema.safeParse(body);
    return result.success ? result.data : fail('会議起票サービスから不正な応答を受信しました');
  } catch (error) {
    return fail('会議起票サービスに接続できませんでした', input.operation === 'create' && !wasNeverSent(error));
  }
}
