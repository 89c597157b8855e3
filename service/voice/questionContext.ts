import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { projectKeyFor } from '#shared/core/registry';
import { createCache } from '#shared/lib/async';
import { Failure } from '#shared/lib/failure';
import {
  isQaTenantEnvironment,
  type QaDataTarget,
  type QaEnvironment,
  qaDataTargetsResultSchema,
  qaEnvironmentLabel,
} from '#shared/voice/environments';
import { listTickets } from '../board';
import { fetchOutside, noReply } from '../core';

const QA_CONTEXT_ISSUE_LIMIT = 30;
const DESCRIPTION_MAX = 300;
const TARGETS_SILENCE_MS = 15_000;
const TARGETS_LIFETIME_MS = 5 * 60_000;

async function fetchDataTargets(token: string): Promise<QaDataTarget[]> {
  const reply = await fetchOutside(`${PLATFORM_ORIGIN}/api/qa/data-targets?environments=all`, {
    headers: { authorization: token },
    redirect: 'error',
    silence: TARGETS_SILENCE_MS,
  }).catch(noReply);
  const result = qaDataTargetsResultSchema.safeParse(await reply.json().catch(() => undefined));
  if (!result.success) throw new Failure(`実データ参照先の取得に失敗しました(HTTP ${reply.status})`);
  if (!result.data.ok) throw new Failure(result.data.error);
  return result.data.targets;
}

const dataTargetsCache = createCache(TARGETS_LIFETIME_MS, fetchDataTargets);

/** Whose real data the platform can read, as known for some minutes unless `force` asks for a fresh look. */
export const loadDataTargets = (token: string, force = false): Promise<QaDataTarget[]> =>
  dataTargetsCache.get(token, { force });

/** Tells the agent which real data a question is about, and whether it can look there. */
export function withQaEnvironmentContext(
  question: string,
  environment: QaEnvironment | null,
  connected: boolean,
): string {
  if (environment === null) return question;
  const label = qaEnvironmentLabel(environment);
  return [
    `【アプリの参照先選択】実データ参照環境: ${label} (${environment})`,
    ...(isQaTenantEnvironment(environment)
      ? [
          'このプロジェクトのテナント環境です。コードは同じリポジトリですが、Firestoreはテナント専用の別プロジェクトです。',
        ]
      : []),
    ...(connected
      ? [
          `接続状態: ${label}環境の実データ(Firestoreの全コレクション)を読み取り専用で参照できます。`,
          '「見積 Q-xxxx の内訳」のように見積番号1件の内訳だけを求める短い質問は、AIを介さず実データから決定的に回答されます。',
          'それ以外の実データに関する質問は、提供された照会ツールで該当データを確認してから回答し、値を推測しないでください。',
        ]
      : [
          '接続状態: 実データは未接続です。プロジェクト・環境専用の読み取り専用キーの設定が必要です。',
          '見積の実明細など実データが必要な質問には未接続と説明し、別環境のデータやコードから値を推測しないでください。',
        ]),
    '環境の選択はアクセス許可の付与や参照コードのブランチ切り替えを意味しません。',
    '',
    '【利用者の質問】',
    question,
  ].join('\n');
}

function summaryOf(description: string | null | undefined): string[] {
  const text = (description ?? '').replace(/\s+/g, ' ').trim();
  if (text === '') return [];
  return [`  説明: ${text.length > DESCRIPTION_MAX ? `${text.slice(0, DESCRIPTION_MAX)}…` : text}`];
}

/**
 * The newest tickets of a project, for an agent to compare with the code. Null when there are none, or none
 * can be read: a question is worth answering without them.
 */
export async function recentTicketContext(token: string, teamName: string): Promise<string | null> {
  const parameters = { limit: String(QA_CONTEXT_ISSUE_LIMIT), description: '1' } as const;
  const tickets = await listTickets(token, projectKeyFor(teamName), parameters).catch(() => []);
  if (tickets.length === 0) return null;
  return [
    '--- 最近のチケット(新しい順) ---',
    ...tickets.flatMap(({ identifier, state, title, description }) => [
      `- ${identifier} [${state.name}] ${title}`,
      ...summaryOf(description),
    ]),
  ].join('\n');
}
