/*
 * Holds the action items taken from two meetings, one with spoken quotes as evidence and one with
 * written decisions. Each action carries the passage it rests on, a confidence between 0 and 1,
 * and a suggested destination. An assignee or a due date that the meeting left open is null
 * instead of a guess. Talk that led to no action survives only as a count.
 */
import type { MeetingActionDraft } from '#shared/meetings/meetingImport';

/** What a meeting decided. `due` counts days from the meeting; the description is Markdown. */
interface SampleAction
  extends Pick<
    MeetingActionDraft,
    'title' | 'description' | 'assigneeName' | 'evidence' | 'confidence' | 'suggestedDestinationKey'
  > {
  /**
   * A number of days and not a date, unlike the fields picked from the shared type, so it has to
   * be added to the day of the meeting: 7 means one week later. Null means that there is no
   * deadline, which is different from 0, the day of the meeting itself.
   */
  due: number | null;
}

/**
 * The result of one meeting. The skipped count stands on its own and is not part of the length of
 * actions: the weekly meeting has five actions and another four remarks left out.
 */
export interface SampleMeeting {
  actions: readonly SampleAction[];
  /** Talk that sounded like a to-do and was agreed upon by nobody. */
  skipped: number;
}

/**
 * Covers the incomplete cases: actions without an assignee, without a due date, or without both.
 * The last one also has the destination "UNKNOWN", which names no project, and the lowest
 * confidence. That value, 0.5649, has four decimals where the others have two, so confidence
 * cannot be taken for a whole percentage. The descriptions are Markdown inside quoted strings, so
 * their line breaks are written as \n; some have headings, one is a single paragraph.
 */
export const weeklyMeeting: SampleMeeting = {
  skipped: 4,
  actions: [
    {
      title: '出荷予定表を午後の便の締切より前に更新する',
      description:
        '物流センターから、午後の便の積み込みに出荷予定表が間に合わないと相談があった。\n\n### 対応内容\n締切は13時30分。\n- 出荷予定表の更新を13時までに終える\n- 遅れたときは画面の上に最終更新の時刻を出す\n\n### 完了条件\n5営業日続けて13時までに更新されている。',
      assigneeName: '水原',
      due: 7,
      evidence: '「13時半の締切に間に合わないので、出荷予定は13時までに更新してください」「はい、水原が対応します」',
      confidence: 0.94,
      suggestedDestinationKey: 'PELORIN',
    },
    {
      title: '得意先別の単価表をCSVで一括登録できるようにする',
      description:
        '新しい得意先のたびに単価を1件ずつ入力している。\n\n### 対応内容\n- 単価表のCSVを読み込む\n- 登録の前に差分を確認する\n- 誤りのある行は理由と行番号を示す',
      assigneeName: null,
      due: 21,
      evidence: '「得意先が増えると単価の登録だけで半日かかります」「CSVで入れられるようにしましょう」',
      confidence: 0.88,
      suggestedDestinationKey: 'PELORIN',
    },
    {
      title: '現場写真のアップロードが途中で止まったとき、続きから送り直す',
      description:
        '電波の弱い現場で写真が最初から送り直しになる。\n\n### 対応内容\n- 送り終えた写真は送り直さない\n- 残りの枚数を画面に出す',
      assigneeName: '匠',
      due: null,
      evidence: '「地下だと写真が毎回最初からになる」「続きから送るように直します」',
      confidence: 0.81,
      suggestedDestinationKey: 'FENDRAL',
    },
    {
      title: '旧システムの仕入先コードを引き継ぐ範囲を決めて、移行手順書に書く',
      description: '3年以上取引のない仕入先をどうするか決まっていない。経理と相談し、移行手順書に残す。',
      assigneeName: '純',
      due: 14,
      evidence: '「仕入先コードは全部持っていくんですか」「次回までに範囲を決めて手順書に書きます」',
      confidence: 0.76,
      suggestedDestinationKey: 'QTM',
    },
    {
      title: '問い合わせ窓口の電話番号を全サービスの画面でそろえる',
      description: '画面によって古い電話番号が残っている。\n- 古い番号の出ている画面を洗い出す\n- 新しい番号に直す',
      assigneeName: null,
      due: null,
      evidence: '「古い番号にかけてくるお客様がまだいます」「全部の画面でそろえましょう」',
      confidence: 0.5649,
      suggestedDestinationKey: 'UNKNOWN',
    },
  ],
};

/**
 * The complete counterpart to weeklyMeeting: both actions have an assignee, a due date and a known
 * destination. The evidence is a line from the notes that names the person responsible in
 * brackets, and that name has to agree with assigneeName.
 */
export const notesMeeting: SampleMeeting = {
  skipped: 1,
  actions: [
    {
      title: '工程表に雨天による順延を記録できるようにする',
      description:
        '順延の理由が電話でしか伝わっていない。\n\n### 対応内容\n- 工程ごとに順延の理由を選ぶ\n- 協力会社にも同じ日程を見せる',
      assigneeName: '茜',
      due: 10,
      evidence: '決定事項: 雨天順延は工程表に記録する（担当: 茜）',
      confidence: 0.97,
      suggestedDestinationKey: 'FENDRAL',
    },
    {
      title: '見積の有効期限が切れる3日前に営業へ知らせる',
      description:
        '期限切れに気づかず失注した見積が先月2件あった。\n- 期限の3日前に担当営業へ通知する\n- 一覧に残りの日数を出す',
      assigneeName: '佐倉',
      due: 14,
      evidence: '決定事項: 見積の期限は3日前に通知する（担当: 佐倉）',
      confidence: 0.9,
      suggestedDestinationKey: 'QTM',
    },
  ],
};
