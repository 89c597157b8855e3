/*
 * Puts an incident report to the Cloudflare question service as one question and takes two things
 * from the reply. The settings, the project key and the token are checked in that order, so a gap
 * in the setup ends the run before anything is asked. The caller gets text to show and an analysis
 * to work with.
 */
import { cloudflareQaProjectKeyFor, qaRepoFor } from '#shared/core/registry';
import { type IncidentReport, parseIncidentAnalysis, stripIncidentTicketBlock } from '#shared/incidents/investigation';
import { Failure } from '#shared/lib/failure';
import type { QaProgress } from '#shared/voice/questions';
import { loadSettings, requireApiKey } from '../core';
import { askViaCloudflare, isRealDataConnected, withQaEnvironmentContext } from '../voice';
import { buildIncidentInvestigationQuestion } from './investigationQuestion';

const INCIDENT_INVESTIGATION_RESPONSE_MODEL = 'gpt-6-astra';

/** Has an agent look for the cause of an incident. It reads code, and data where connected, and changes nothing. */
export async function investigateIncident(report: IncidentReport, onProgress: (progress: QaProgress) => void) {
  const { teamName, imageUrls, environment } = report;
  const settings = await loadSettings();
  // No settings at all and a team without a repository end in the same message, since both are
  // mended on the settings page.
  if (!settings || !qaRepoFor(settings, teamName)) {
    throw new Failure('このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください');
  }
  const projectKey = cloudflareQaProjectKeyFor(teamName);
  if (!projectKey) {
    throw new Failure('このプロジェクトはCloudflare質問機能に未登録のため、障害調査を実行できません');
  }
  const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  const dataConnected = await isRealDataConnected(token, projectKey, environment, { force: true });
  const question = buildIncidentInvestigationQuestion(report);
  const answer = await askViaCloudflare(
    {
      token,
      projectKey,
      question: withQaEnvironmentContext(question, environment, dataConnected),
      imageUrls,
      environment,
      dataConnected,
      // A report that names an estimate asks for more than the estimate's items.
      deterministicDataAnswer: false,
      responseModel: INCIDENT_INVESTIGATION_RESPONSE_MODEL,
    },
    { onProgress },
  );
  // Both calls read the raw answer. Taking the ticket block out of the text shown therefore cannot
  // change what the analysis finds.
  return { answer: stripIncidentTicketBlock(answer), analysis: parseIncidentAnalysis(answer) };
}
