/*
 * Writes the Japanese prompt that asks for advice on a stuck ticket, and takes the answer apart
 * again. The prompt demands two headings, and ANSWER looks for the same two, so their wording has
 * to change in both places together. Neither function sends anything or keeps state.
 */
import type { IssueComment } from '#shared/board/issue';

/** The question with which the console itself asks for advice, where the platform does not write it. */

export interface StuckTicket {
  identifier: string;
  title: string;
  description: string | null;
  /**
   * At 0 the question leaves out the words about the implementation loop.
   */
  laps: number;
  /** Newest first. */
  recentComments: readonly Pick<IssueComment, 'authorName' | 'body'>[];
}

const WHOLE_COMMENTS = 2;
/**
 * Counts the whole ones too: of five comments, two stand whole and three are shortened.
 */
const COMMENTS = 5;

/**
 * The ellipsis comes on top of the limit, so a text cut at 300 is 301 long.
 */
const truncate = (text: string, limit: number): string => (text.length > limit ? `${text.slice(0, limit)}…` : text);

export function buildStuckTicketQuestion(ticket: StuckTicket): string {
  const { identifier, title, description, laps, recentComments } = ticket;
  const stuck = '人間の対応が必要な状態(要人間対応)になっています。';
  const situation = laps > 0 ? `自動実装ループを${laps}周しても完了せず、${stuck}` : stuck;
  // Older comments have their line breaks folded into spaces before the cut, which keeps each on
  // one line.
  const comments = recentComments
    .slice(0, COMMENTS)
    .map(({ authorName, body }, index) =>
      index < WHOLE_COMMENTS
        ? `- ${authorName}:\n${truncate(body.trim(), 6000)}`
        : `- ${authorName}: ${truncate(body.replace(/\s+/g, ' ').trim(), 300)}`,
    );
  return [
    `チケット ${identifier}「${title}」が${situation}`,
    'あなたの役割は、担当者の代わりに直近の「要人間対応」コメント(エージェントからの質問・確認事項)への返信を起案することです。',
    'この返信はそのままチケットにコメントされ、実装エージェントが仕様として読んで作業を再開します。',
    '',
    '出力形式のルール(厳守):',
    '- 見出し「## 原因」: なぜ止まっているか(エージェントが何を確認したがっているか)を2〜5文で説明する。質問の要点を具体的に引用すること',
    '- 見出し「## 推奨対応」: 直近の要人間対応コメントへの**返信文**として書く。コメント内に質問・選択肢(1/2/3、(a)(b)(c)など)がある場合は、その番号・記号を引用しながら**すべての質問に漏れなく**明確な決定を下し、決定ごとに理由を一言添える。書き終えたら質問番号(1〜Nすべて)に抜けが無いか確認すること。曖昧な指示や「確認してください」は書かず、あなたが最善と考える選択を断定すること。実装エージェントがそのまま作業を再開できる具体度で、必要なら箇条書きを使ってよい',
    '- この2見出し以外は何も書かない',
    '',
    '--- チケットの説明 ---',
    truncate((description ?? '(説明なし)').trim(), 1500),
    '',
    '--- 直近のコメント(新しい順) ---',
    ...(comments.length > 0 ? comments : ['(コメントなし)']),
  ].join('\n');
}

/**
 * The first group stops at the earliest second heading; the last runs to the end, later headings
 * included.
 */
const ANSWER = /#+\s*原因\s*\n(.*?)\n#+\s*推奨対応\s*\n(.*)/s;

/** The two parts that the answer was asked for, or null when it does not have them. */
export function parseRescueAnswer(answer: string): { diagnosis: string; recommendation: string } | null {
  // Without a match both parts become blank, and a blank part gives null below.
  const [, cause = '', advice = ''] = answer.match(ANSWER) ?? [];
  const [diagnosis, recommendation] = [cause.trim(), advice.trim()];
  return diagnosis && recommendation ? { diagnosis, recommendation } : null;
}
