/*
 * Answers questions about a project through the platform's agent and lists the targets its real
 * data can come from. A question is parsed, its project resolved from the input or the saved
 * settings, and the API key fetched; ticket context and the data connection are gathered after
 * that and handed over together. The module keeps no state between calls.
 */
import { answer, type Caller, push } from '#bridge/service';
import { cloudflareQaProjectKeyFor, qaRepoFor } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { isQaRealDataConnected, type QaEnvironment } from '#shared/voice/environments';
import { askQuestionInputSchema } from '#shared/voice/questions';
import { loadSettings, requireApiKey } from '../core';
import { loadDataTargets, recentTicketContext, withQaEnvironmentContext } from './questionContext';
import { askViaCloudflare } from './questionService';

/** The project that a question is about, where the platform can answer it. */
async function resolveProject(given: string | null): Promise<{ teamName: string; projectKey: string }> {
  const settings = await loadSettings();
  const teamName = given ?? settings?.teamName;
  // Settings are needed even when the input names the project, because the repository is looked up
  // in them. An empty name does not fall back to the settings; it is refused here.
  if (!settings || !teamName || !qaRepoFor(settings, teamName)) {
    throw new Failure('このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください');
  }
  const projectKey = cloudflareQaProjectKeyFor(teamName);
  if (!projectKey) throw new Failure('このプロジェクトはCloudflare質問機能に未登録です');
  return { teamName, projectKey };
}

/** Whether the agent can look into the environment's real data. What cannot be found out counts as no. */
export async function isRealDataConnected(
  token: string,
  projectKey: string,
  environment: QaEnvironment | null,
  { force = false } = {},
): Promise<boolean> {
  if (environment === null) return false;
  // A failed load becomes an empty list, so trouble with the targets does not stop the question
  // itself.
  const targets = await loadDataTargets(token, force).catch(() => []);
  return isQaRealDataConnected(projectKey, environment, targets);
}

async function ask(given: unknown, caller: Caller) {
  const input = askQuestionInputSchema.parse(given);
  const { question, environment, imageUrls, history, deterministicDataAnswer } = input;
  const { teamName, projectKey } = await resolveProject(input.teamName);
  const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  const ticketContext = input.includeTicketContext ? await recentTicketContext(token, teamName) : null;
  const dataConnected = await isRealDataConnected(token, projectKey, environment);
  // The question goes along twice: wrapped with what is known of the environment, and as it was
  // given. Progress reaches just the caller that asked, and only on request.
  const text = await askViaCloudflare(
    {
      token,
      projectKey,
      question: withQaEnvironmentContext(question, environment, dataConnected),
      typedQuestion: question,
      imageUrls,
      ticketContext,
      environment,
      dataConnected,
      deterministicDataAnswer,
      history,
    },
    { onProgress: input.reportProgress ? (progress) => push(caller, 'qa:progress', progress) : undefined },
  );
  return { answer: text, pullWarning: null };
}

export function registerQuestionHandlers(): void {
  // Only a literal `true` forces a fresh load; 1 or "true" counts as false.
  answer('qa:dataTargets', '実データ参照先の取得に失敗しました', async (force) => ({
    targets: await loadDataTargets(await requireApiKey(), force === true),
  }));
  answer('qa:ask', '不明なエラーが発生しました', ask);
}
