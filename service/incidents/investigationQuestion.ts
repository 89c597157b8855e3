/*
 * Writes the Japanese prompt for an investigation: the task, fixed headings, the output rules and,
 * last, the report itself. The name of the closing code block comes from the shared module that
 * also parses the answer, so prompt and parser agree on it.
 */
import { INCIDENT_TICKET_FENCE, type IncidentReport } from '#shared/incidents/investigation';
import { QA_ENVIRONMENT_LABELS } from '#shared/voice/environments';

/**
 * Without an environment, a cause in the data has to stay a hypothesis. With one, the wording is
 * still conditional, because only the environment is known here and not whether its data can be
 * read.
 */
const dataNote = (environment: IncidentReport['environment']) =>
  environment === null
    ? '実データは未接続です。コードから分かる事実を根拠にし、データが原因の可能性は仮説として分けて書いてください。'
    : `${QA_ENVIRONMENT_LABELS[environment]}環境の実データを参照できる場合は、該当データを読み取り専用で確認して原因を切り分けてください。値を推測で補わないでください。`;

/** Has the agent find the cause and propose a ticket that somebody can start on at once. */
export const buildIncidentInvestigationQuestion = ({
  teamName,
  report,
  environment,
}: Pick<
  IncidentReport,
  'teamName' | 'report' | 'environment'
>): string => `【障害対応の調査依頼】対象プロジェクト: ${teamName}

あなたは障害対応の調査担当です。報告された障害の原因を調査し、担当者がすぐに着手できる対応方法を起案してください。
必ずリポジトリの現在のコードを読み、根拠(ファイルパス・関数名)を示して日本語のMarkdownで書いてください。
${dataNote(environment)}

回答は次の見出し構成で書く(見出し名は変えない):
## 障害の整理
- 何が、どの画面・機能で、誰に起きているか
- 影響範囲(全員か一部か、データの破損があるか)
## 原因の調査
- 該当するコードの場所と、そこで何が起きて報告の症状になるか。確度(高・中・低)を添える
- 仮説が複数あるときは可能性の高い順に並べ、切り分ける手順(ログの見方・再現方法)を書く
## 対応方法
### 暫定対応
- いますぐ被害の拡大を止める手順(設定変更・データ修正・機能の一時停止)。なければ「不要」
### 恒久対応
- 何を直すか、変更するファイル、直ったことの確認方法(テスト・再現手順)
## 確認事項
- 担当者に確認が必要な点。なければ「なし」

出力の決まり(必ず守る):
1. 回答の最後に、次の形式のコードブロックを必ず1つだけ付ける。キーは title・severity・summary だけにする。title はチケットの題名(症状が分かる短い文)、severity はサービス停止級なら "P0"・重大な機能障害なら "P1"、summary は原因と対応の要約(200文字以内)。
\`\`\`${INCIDENT_TICKET_FENCE}
{"title":"短い題名","severity":"P1","summary":"原因と対応の要約"}
\`\`\`
2. コードから確認できないことは推測と明記し、断定しない。

【報告された障害の内容】
${report.trim()}`;
