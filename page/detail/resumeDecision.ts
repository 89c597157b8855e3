import type { RescuePreflight, RescueRequirement } from '#shared/implementation/rescue';
import { z } from '#shared/lib/schema';
import type { RescueEntry } from './rescueStore';
import { holdPhraseIn, type RecordedPolicy } from './resumePolicy';
import type { ResumeState } from './resumeRequest';

/** Where the policy comes from with which the agent goes on. */
const policySourceSchema = z.enum(['guided', 'investigation', 'ai', 'custom']);
export type PolicySource = z.infer<typeof policySourceSchema>;

/** What the person has chosen and written. Everything else is as it is proposed. */
export const resumeDraftSchema = z.object({
  source: policySourceSchema.nullable(),
  policy: z.string(),
  /** By requirement, with the question: another one under the same id is not answered yet. */
  answers: z.record(z.string(), z.object({ question: z.string(), answer: z.string() })),
});
export type ResumeDraft = z.infer<typeof resumeDraftSchema>;
export const EMPTY_DRAFT: ResumeDraft = { source: null, policy: '', answers: {} };

/** For a report that names no recommendation of its own. */
const WHOLE_REPORT_POLICY = '調査結果コメントの推奨対応に従って実装する';

/** These two are settled by the resume itself. */
const SETTLED_BY_RESUME = ['この案は配備の許可が未確定です', '独立レビュー済みの条件情報がありません'];

export const blockersOf = ({ blockers }: RescuePreflight): string[] =>
  blockers.filter((blocker) => !SETTLED_BY_RESUME.some((beginning) => blocker.startsWith(beginning)));

interface Situation {
  entry: RescueEntry | undefined;
  /** What the newest study of the ticket recommends, null when it does not say; undefined without a study. */
  studyAdvice: string | null | undefined;
  recorded: readonly RecordedPolicy[];
  draft: ResumeDraft;
  request: ResumeState;
}

export interface Decision {
  source: PolicySource | null;
  policy: string;
  answers: Record<string, string>;
  /** Why the AI's recommendation cannot be sent: the words in which it says not to go on. */
  heldPhrase: string | null;
  /** The same in the chosen policy. */
  holdPhrase: string | null;
  /** Why the agent cannot be sent back now, or null when it can. */
  obstacle: string | null;
}

export function decisionOf(situation: Situation): Decision {
  const { entry, studyAdvice, recorded, draft, request } = situation;
  const recommendation = entry?.recommendation ?? null;
  const heldPhrase = recommendation === null ? null : holdPhraseIn(recommendation);
  const { resolution, requirements = [], generationId } = entry?.readiness ?? {};
  const policies: Record<PolicySource, string | null> = {
    guided: resolution?.policy ?? null,
    ai: resolution || heldPhrase !== null ? null : recommendation,
    investigation: studyAdvice === undefined ? null : (studyAdvice ?? WHOLE_REPORT_POLICY),
    custom: draft.policy.trim(),
  };
  const isOffered = (source: PolicySource | null) => source !== null && policies[source] !== null;
  const proposed = (['guided', 'ai', 'investigation'] as const).find(isOffered) ?? null;
  const source = isOffered(draft.source) ? draft.source : proposed;
  const policy = (source && policies[source]) ?? '';
  const holdPhrase = holdPhraseIn(policy);

  const { preflight, checking } = request;
  const answers = resolution ? answersOf(requirements, draft, preflight?.previousAnswers) : {};
  const [blocker] = preflight ? blockersOf(preflight) : [];
  /** The first that stands in the way is told. */
  const obstacles: readonly (readonly [stands: boolean, text: string])[] = [
    [source === null, '方針を選択してください'],
    [entry?.status === 'loading', '推奨対応を生成中です'],
    [request.sending, '再開要求を送信中です'],
    [request.open !== null, '受付結果が不確実です。同じ受付IDで結果を再確認してください'],
    [request.receipt !== null, '再開要求は受付済みです。新しい実行の開始を確認しています'],
    [recorded.some((entry) => entry.policy === policy), '同じ内容の方針が記録済みです'],
    [holdPhrase !== null, '再開しない趣旨の方針は送信できません。具体的な実装方針を入力してください'],
    [checking || !preflight, '最新の再開条件を確認中です'],
    [blocker !== undefined, `再開できません: ${blocker}`],
    [requirements.some((requirement) => isMissing(requirement, answers[requirement.id])), '候補を選んでください'],
    [policy === '', '再開できません'],
    [!preflight?.execution, '再開できる実行がありません'],
    [!generationId, '先に「AIで生成し直す」を押してください'],
  ];
  const obstacle = obstacles.find(([stands]) => stands)?.[1] ?? null;
  return { source, policy, answers, heldPhrase, holdPhrase, obstacle };
}

const fits = ({ choices }: RescueRequirement, answer: string | undefined): answer is string =>
  answer !== undefined && (!choices || choices.some(({ id }) => id === answer));

/** The person's own answers, else those of the decision before, else what is recommended. */
function answersOf(
  requirements: readonly RescueRequirement[],
  { answers }: ResumeDraft,
  previous: Readonly<Record<string, string>> = {},
): Record<string, string> {
  const given = requirements.flatMap((requirement) => {
    const { id, kind, question, recommendedChoiceId } = requirement;
    const own = answers[id]?.question === question ? answers[id].answer : undefined;
    const answer = [own, previous[id], recommendedChoiceId].find((text) => fits(requirement, text));
    return kind === 'decision' && answer !== undefined ? [[id, answer] as const] : [];
  });
  return Object.fromEntries(given);
}

/** Whether the point is still open. Approvals are given elsewhere and hold nothing up. */
function isMissing({ kind, choices }: RescueRequirement, answer = ''): boolean {
  if (kind !== 'decision') return kind === 'external';
  return answer.trim() === '' || Boolean(choices?.find(({ id }) => id === answer)?.blocker);
}
