import { type Caller, push } from '#bridge/service';
import { cloudflareQaProjectKeyFor } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { voiceAskInputSchema } from '#shared/voice/spokenAnswers';
import { loadSettings, requireApiKey } from '../core';
import { answerWithLocalClaude } from './localClaude';
import { askViaCloudflare } from './questionService';

/**
 * Answers a question that somebody speaks. With a request id the tool on this computer answers, and each
 * sentence is pushed as soon as it is complete; the platform's agent takes over when that says nothing.
 */
export async function voiceAsk(given: unknown, caller: Caller) {
  const { question, rawQuestion = question, ticketContext, requestId, ...input } = voiceAskInputSchema.parse(given);
  const teamName = input.teamName ?? (await loadSettings())?.teamName ?? null;

  if (requestId !== undefined) {
    let isHeard = false;
    const say = (sentence: string) => {
      isHeard = true;
      push(caller, 'voice:answer-sentence', { requestId, sentence });
    };
    try {
      const answer = await answerWithLocalClaude(rawQuestion, ticketContext, say);
      return { answer, teamName: teamName ?? '', source: 'fast' as const };
    } catch (error) {
      // Two answers to one question would be heard after each other.
      if (isHeard) throw error;
      console.warn('[voice] 手元の AI で答えられなかったため質問AIへ切り替えます', error);
    }
  }

  const projectKey = teamName && cloudflareQaProjectKeyFor(teamName);
  if (!projectKey) {
    throw new Failure(
      `${teamName || 'このプロジェクト'}はAIへの質問に未対応です。質問にプロジェクト名を入れてください`,
    );
  }
  const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  const answer = await askViaCloudflare({ token, projectKey, question, ticketContext });
  return { answer, teamName, source: 'deep' as const };
}
