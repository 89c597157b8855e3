/*
 * Holds fixed texts about tickets on which an agent stopped or wrote a plan: advice on how to go
 * on, and plans with the reason they need approval. Both tables are looked up by the full
 * identifier, made of a project prefix and a ticket number, so the numbers have to stay in step
 * with the ticket lists of the projects. For a ticket without advice of its own, usualAdvice
 * builds a general one around the title. There is no such substitute for plans.
 */
import type { SharedPlan } from '#shared/implementation/plan';
import type { RescueReadiness, SharedRescue } from '#shared/implementation/rescue';

/**
 * Joins fields of two shared types into one flat entry. resolution may be left out, while
 * requirements must be present and is an empty list when there is nothing to decide. A requirement
 * comes in two forms here: with choices, where recommendedAnswer is null and recommendedChoiceId
 * has to equal the id of one of the choices, or without choices, where recommendedAnswer holds the
 * proposed text.
 */
type Advice = Pick<SharedRescue, 'diagnosis' | 'recommendation'> &
  Pick<RescueReadiness, 'requirements' | 'resolution' | 'disposition'>;

/** What the platform finds out about tickets that an agent gave up, by identifier. */
export const sampleAdvice: Readonly<Record<string, Advice>> = {
  'PEL-515': {
    diagnosis: `
金額と名義の両方が一致する請求が複数あるときの扱いが、2つの仕様書で食い違っています。

- \`docs/receipts.md\`: 古い請求から自動で消し込む
- \`docs/invoices.md\`: 自動では消し込まない

エージェントはどちらに合わせるかを決められず、実装の途中で止まりました。`,
    recommendation: '一致する請求が複数あるときは自動で消し込まず、候補を並べて経理担当者が選ぶ画面を出す。',
    disposition: 'resume_implementation',
    resolution: {
      policy:
        '金額と名義の両方が一致する請求が複数あるときは、自動で消し込まずに候補を並べ、経理担当者が1件を選ぶ。1件だけのときはこれまでどおり自動で消し込む。docs/receipts.md の記述をこの動作に合わせて直す。',
      scope: '入金の自動消込と、その結果を示す画面',
      outcome: '候補が複数あるときだけ人が選び、ほかの入金はこれまでどおり自動で消し込みます。',
      requiresHumanMerge: false,
      requiresNoDeployment: false,
    },
    requirements: [
      {
        id: 'same-name',
        kind: 'decision',
        question: '一致する請求が複数あるとき、どう消し込みますか？',
        recommendedAnswer: null,
        scope: '入金の自動消込',
        recommendedChoiceId: 'ask',
        choices: [
          {
            id: 'ask',
            label: '候補を並べて人が選ぶ',
            answer: '自動では消し込まず、「要確認」に入れて候補を示します。',
            impact: '月に10件ほど、経理の確認が増えます。',
          },
          {
            id: 'oldest',
            label: '古い請求から自動で消し込む',
            answer: '支払期日がもっとも古い請求を「入金済み」にします。',
            impact: '別の請求への入金だったとき、あとから直す手間がかかります。',
          },
          {
            id: 'stop',
            label: '名義の登録をやり直してもらう',
            answer: '振込名義が得意先ごとに分かれるまで、この機能を止めます。',
            impact: '自動消込が使えません。',
            blocker: '得意先への依頼が終わるまで実装を始められません。',
          },
        ],
      },
      {
        id: 'past-receipts',
        kind: 'decision',
        question: 'すでに2件へ消し込まれた入金は、どう直しますか？',
        recommendedAnswer: '該当する入金を「要確認」に戻し、一覧を経理担当者に知らせる。',
        scope: '過去3か月の入金',
      },
    ],
  },
  'PEL-506': {
    diagnosis:
      '会社を切り替えたときに古い応答を捨てる処理は入りました。検証環境に **2つの会社を切り替えられる利用者がいない** ため、直ったことを確かめられずに止まっています。',
    recommendation:
      '検証用の利用者「kiri-check」に会社「テスト商事」と「練習水産」の権限を付けました。この利用者で切り替えを20回くり返し、前の会社の在庫が一度も表示されないことを確かめてください。',
    disposition: 'resume_implementation',
    requirements: [],
  },
  'PEL-492': {
    diagnosis:
      '締め処理の「実行中」の印について、同じファイルへの指摘が2回続いています。印に期限をつける案と、処理を2つに分ける案のどちらにも利点があり、エージェントは選べませんでした。',
    recommendation: '期限つきの印にするか処理を分けるかは、運用への影響が大きいため、人間の判断が必要です。',
    disposition: 'human_required',
    requirements: [],
  },
};

/** Advice on any other ticket. */
export const usualAdvice = (title: string): Advice => ({
  diagnosis: `「${title}」について、エージェントは直近のコメントに書いた確認事項への返事を待っています。`,
  recommendation:
    '確認事項には、いまの動作をできるだけ変えない案で答えます。変更はこのチケットの範囲にとどめ、判断の理由をコメントに残して進めてください。',
  disposition: 'resume_implementation',
  requirements: [],
});

/**
 * splitProposal is null or a JSON text, not an object, which is why the entry that has one passes
 * it through JSON.stringify. In these entries the reason goes with it: the split reason where a
 * proposal exists, the plain approval reason where it is null. approvedBy is added by this type
 * and holds a login; leaving it out means that no approval is recorded. An approved plan keeps its
 * original reason.
 */
type Plan = Pick<SharedPlan, 'reason' | 'planText' | 'splitProposal'> & { approvedBy?: string };

/** The plans that agents have written, by identifier. */
export const samplePlans: Readonly<Record<string, Plan>> = {
  'PEL-492': {
    reason: 'plan_needs_approval',
    planText: `
## 方針

締め処理の「実行中」の印に10分の期限をつけ、期限が切れた印は次の締めが引き取ります。

## 変更するもの

1. \`src/closing/run.ts\`: 印を残してから応答を返す
2. \`src/closing/lock.ts\`: 期限と引き取りの処理を加える
3. 二重に締まった請求を元に戻す移行スクリプト

## 承認が必要な操作

| 操作 | 対象 | 取り消し |
|---|---|---|
| 二重に作られた締め結果の**削除** | 38件(4社) | できません |
| 請求番号の振り直し | 12件 | 控えから戻せます |

削除の前に、対象の一覧を \`closing-duplicates.csv\` に書き出します。`,
    splitProposal: null,
  },
  'PEL-514': {
    reason: 'plan_needs_approval',
    planText: '入力の状態を「商品待ち」と「数量待ち」の2つに分け、読み取り音で結果を知らせます。',
    splitProposal: null,
    approvedBy: 'ren',
  },
  'QTM-158': {
    reason: 'split_proposal_requires_approval',
    planText: '締日の計算と、旧システムから移した締日データの補正は別々に確かめられるため、2つに分けます。',
    splitProposal: JSON.stringify({
      tickets: [
        { title: '31日締めを月末として計算する', estimate: '半日' },
        { title: '移行した締日のうち「31」を「末日」に直す', estimate: '1日', dependsOn: 1 },
      ],
    }),
  },
};
