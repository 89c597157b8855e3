/*
 * Puts a confirmation between a press and any change to what runs. Asking stores a question, the
 * hook returns a dialog worded for it, and confirming clears the question and calls the matching
 * store action. The caller has to render the returned dialog, or asking leads to nothing.
 */
import { type ComponentProps, useState } from 'react';
import type { TestManifest } from '#shared/tests/records';
import { ConfirmDialog } from '../kit';
import { resolveTestTargetUrl } from './cases';
import { fullCampaignPlan } from './progressFigures';
import { describeRun, type Rerun } from './reruns';
import type { TestProgress } from './testProgress';
import { useIntegrationTestStore } from './testStore';

/** What people are asked before tests start or stop. "restart" begins the verdict ledger anew. */
export type Question = { kind: 'start' | 'restart' | 'stop' } | { kind: 'run'; label: string; rerun: Rerun };

type DialogProps = ComponentProps<typeof ConfirmDialog>;

function textsOf(
  question: Question,
  targetUrl: string,
): Pick<DialogProps, 'title' | 'message' | 'confirmLabel' | 'tone'> {
  // Each kind returns and there is no default, so under strict null checks a new kind without
  // texts fails to compile.
  switch (question.kind) {
    case 'run':
      return {
        title: `${question.label}を開始しますか？`,
        message: describeRun(question.rerun),
        confirmLabel: '実行する',
      };
    case 'start':
      return {
        title: '自動配信を開始しますか？',
        message: [
          '対象: 未実施・要再テストのケース',
          '判定済み: OK・NG はそのまま(引き継ぎます)',
          `環境: ${targetUrl}`,
          '並列数: 空きSandboxに応じて最大6ユニット',
          '',
          'Cloudflare Sandbox でテストを順に実行し、停止するまで次の対象を配り続けます。',
        ].join('\n'),
        confirmLabel: '自動配信を開始',
      };
    case 'restart':
      return {
        title: '判定台帳を最初からやり直しますか？',
        message: [
          'これまでの OK・NG の結果を引き継がず、全ケースを未実施に戻して自動配信を始めます。',
          '実行中のテストは止めます。起票済みの NG チケットはそのまま残ります。',
          `環境: ${targetUrl}`,
        ].join('\n'),
        confirmLabel: '最初からやり直す',
        tone: 'danger',
      };
    case 'stop':
      return {
        title: '自動配信を停止しますか？',
        message:
          '現在実行中のテストをキャンセルし、新しい配信を止めます。判定台帳の OK・NG はそのまま残り、「自動配信を開始」でこの続きから再開できます。',
        confirmLabel: '自動配信を停止',
        tone: 'danger',
      };
  }
}

/** Asks before anything starts or stops, and does it then. */
export function useProgressQuestion(manifest: TestManifest, { rows, plan }: TestProgress) {
  const [question, setQuestion] = useState<Question | null>(null);
  // The same value is shown in the question and passed to the action, so what people confirm is
  // what is used.
  const targetUrl = resolveTestTargetUrl(manifest);

  function goAhead(answered: Question) {
    // Cleared first, so the dialog goes away whatever comes of the action.
    setQuestion(null);
    // Read at the moment of the answer, not at render, so a stop applies to the campaign that is
    // listed by then.
    const { campaigns, run, startCampaign, resetLedger, stopCampaign } = useIntegrationTestStore.getState();
    const [campaign] = campaigns;
    if (answered.kind === 'run') run({ ...answered.rerun, targetUrl });
    if (answered.kind === 'start') startCampaign(targetUrl, plan);
    // A start takes the plan of what is left; a restart needs one made from all rows.
    if (answered.kind === 'restart') resetLedger(targetUrl, fullCampaignPlan(rows));
    // Only the first campaign in the list is stopped. With an empty list the dialog just closes.
    if (answered.kind === 'stop' && campaign) stopCampaign(campaign.campaignId);
  }

  return {
    ask: setQuestion,
    askToRun: (label: string, rerun: Rerun) => setQuestion({ kind: 'run', label, rerun }),
    dialog: question && (
      <ConfirmDialog
        {...textsOf(question, targetUrl)}
        onCancel={() => setQuestion(null)}
        onConfirm={() => goAhead(question)}
      />
    ),
  };
}
