import { BookCheck } from 'lucide-react';
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import { useBoardStore } from '../board';
import { Button, Card, ConfirmDialog, Notice } from '../kit';
import { orRefusal } from '../shell';
import { type NgTicket, type NgTicketCase, ngTicketOf } from './ngTicket';

interface NgSpecFixControlProps {
  issue: BoardIssue;
  teamName: string;
  description: string | null;
}

/** The way out for a false alarm: the product is right, and the spec is to follow it. Only findings have it. */
export function NgSpecFixControl({ issue, teamName, description }: NgSpecFixControlProps) {
  const finding = ngTicketOf(issue, description);
  return finding && <SpecFixCard issue={issue} teamName={teamName} finding={finding} />;
}

const nameOf = ({ name, caseKey }: NgTicketCase) => name || caseKey;

interface SpecFixCardProps extends Omit<NgSpecFixControlProps, 'description'> {
  finding: NgTicket;
}

function SpecFixCard({ issue, teamName, finding }: SpecFixCardProps) {
  const { unitId, cases, observed } = finding;
  const { id, identifier } = issue;
  const [main, ...extras] = cases;
  const [isConfirming, setConfirming] = useState(false);
  const [progress, setProgress] = useState<'idle' | 'sending' | 'requested'>('idle');
  const [error, setError] = useState<string | null>(null);

  async function request() {
    setConfirming(false);
    setError(null);
    setProgress('sending');
    const reply = await orRefusal(
      quillmark.markSpecOk({
        teamName,
        unitId,
        // The ticket does not tell the unit's name.
        unitName: unitId,
        specDoc: main.specPath,
        caseId: main.caseKey,
        caseName: nameOf(main),
        details: observed,
        issue: { id, identifier },
        extraCases: extras.map((entry) => ({ caseId: entry.caseKey, caseName: nameOf(entry) })),
      }),
      '仕様書修正を依頼できませんでした',
    );
    setProgress(reply.ok ? 'requested' : 'idle');
    if (!reply.ok) return setError(reply.error);
    useBoardStore
      .getState()
      .setNotice(`${identifier} の仕様書修正を依頼しました。push できると数分でチケットが完了になります`);
  }

  const label = { idle: '仕様書を修正して完了にする', sending: '依頼中…', requested: '依頼済み' }[progress];
  return (
    <Card>
      <h3 className="text-sm">結合テスト仕様書が誤っている場合</h3>
      <p className="mt-1 text-xs leading-relaxed text-mute wrap-anywhere">
        画面の挙動は正しく、テスト仕様書の期待結果が古い場合はこちら。NG の実挙動を正として仕様書(
        {extras.length > 0 ? `${cases.length} ケース` : main.caseKey})を自動修正して dev へ push し、push
        できたらこのチケットを完了にします。
      </p>
      {error !== null && (
        <Notice tone="danger" className="mt-2">
          {error}
        </Notice>
      )}
      {progress === 'requested' && (
        <p role="status" className="mt-2 text-xs text-success">
          依頼済みです。修正の結果はコメントに書かれ、push できるとチケットが完了になります(数分)。
        </p>
      )}
      <Button
        size="small"
        busy={progress === 'sending'}
        disabled={progress === 'requested'}
        icon={<BookCheck aria-hidden className="size-3.5" />}
        onClick={() => setConfirming(true)}
        className="mt-3"
      >
        {label}
      </Button>
      {isConfirming && (
        <ConfirmDialog
          title="仕様書を修正してチケットを完了にしますか？"
          message={`${cases.map(({ caseKey }) => caseKey).join('、')} の期待結果を、NG の実挙動「${observed[0] ?? '(記録なし)'}」に合わせて書き換え、dev へ直接 push します。push できたら ${identifier} は完了になります。アプリ側の不具合なら実行しないでください。`}
          confirmLabel="仕様書を修正して完了にする"
          onCancel={() => setConfirming(false)}
          onConfirm={request}
        />
      )}
    </Card>
  );
}
