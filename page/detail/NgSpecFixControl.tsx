/*
 * Offers, on a ticket that reads as a finding, a button that asks for the test spec to be
 * rewritten to match the observed behaviour. The outer component decides whether there is a
 * finding; the card then confirms with the person and hands that finding to the request function
 * in specFix. Progress and error also come from specFix, so the card's only state of its own is
 * whether the dialog is open.
 */
import { BookCheck } from 'lucide-react';
import { useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { Button, Card, ConfirmDialog, Notice } from '../kit';
import { type NgTicket, ngTicketOf } from './ngTicket';
import type { TicketSpecFix } from './ticketSpecFix';

interface NgSpecFixControlProps {
  issue: BoardIssue;
  description: string | null;
  specFix: TicketSpecFix;
}

/** The way out for a false alarm: the product is right, and the spec is to follow it. Only findings have it. */
export function NgSpecFixControl({ issue, description, specFix }: NgSpecFixControlProps) {
  const finding = ngTicketOf(issue, description);
  // A falsy finding draws nothing. The card is separate so that its code can take the finding as
  // given.
  return finding && <SpecFixCard identifier={issue.identifier} finding={finding} specFix={specFix} />;
}

interface SpecFixCardProps extends Pick<NgSpecFixControlProps, 'specFix'> {
  identifier: string;
  finding: NgTicket;
}

function SpecFixCard({ identifier, finding, specFix }: SpecFixCardProps) {
  // At least one case is required. One case is named by its key, three are summed up as "3 ケース",
  // and with none the read of cases[0].caseKey would throw.
  const { cases, observed } = finding;
  const { progress, error, request } = specFix;
  const [isConfirming, setConfirming] = useState(false);

  // Needs one entry for each progress value. The same value makes the button busy while sending
  // and disables it once requested, so a second request can't start from there.
  const label = { idle: '仕様書を修正して完了にする', sending: '依頼中…', requested: '依頼済み' }[progress];
  return (
    <Card>
      <h3 className="text-sm">結合テスト仕様書が誤っている場合</h3>
      <p className="mt-1 text-xs leading-relaxed text-mute wrap-anywhere">
        画面の挙動は正しく、テスト仕様書の期待結果が古い場合はこちら。NG の実挙動を正として仕様書(
        {cases.length > 1 ? `${cases.length} ケース` : cases[0].caseKey})を自動修正して dev へ push し、push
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
          onConfirm={() => {
            // The dialog closes before the request begins; what follows is shown on the card
            // through progress and error.
            setConfirming(false);
            request(finding);
          }}
        />
      )}
    </Card>
  );
}
