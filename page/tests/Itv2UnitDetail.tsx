/*
 * Shows what the ledger holds on one unit: a row of counts by verdict, then the failed cases with
 * their notes and tickets. The counts and the list are separate inputs, so one can be there
 * without the other: null totals drop the row, and an empty list gives a line that says there are
 * no failures.
 */
import { CircleCheck, CircleX, ExternalLink } from 'lucide-react';
import type { Itv2NgCase, Itv2Totals } from '#shared/tests/ledger';
import { Badge, Button, Tooltip } from '../kit';
import { buildItv2View } from './figures';

interface Itv2UnitDetailProps {
  /** The failed cases of the unit. */
  ngCases: readonly Itv2NgCase[];
  /** Null when the ledger has no counts of the unit. */
  totals: Itv2Totals | null;
  /**
   * Shown beside the counts only, so it goes unused when totals is null.
   */
  generatedAt: string;
  /** The way to open a ticket, by its identifier. Null: it can't be opened from here. */
  ticketOpener(identifier: string): (() => void) | null;
}

/** What the verdict ledger knows of a unit. */
export const Itv2UnitDetail = ({ ngCases, totals, generatedAt, ticketOpener }: Itv2UnitDetailProps) => (
  <div className="flex flex-col gap-3">
    {totals && <LedgerCounts totals={totals} generatedAt={generatedAt} />}
    {ngCases.length === 0 ? (
      <p className="flex items-center gap-1.5 text-sm text-mute">
        <CircleCheck aria-hidden className="size-4 text-success" />
        NGはありません
      </p>
    ) : (
      <div>
        <h4 className="text-xs text-danger">NG {ngCases.length} 件</h4>
        <ul className="mt-1.5 flex flex-col gap-2">
          {ngCases.map((entry) => (
            <NgCase key={entry.caseKey} entry={entry} ticketOpener={ticketOpener} />
          ))}
        </ul>
      </div>
    )}
  </div>
);

function LedgerCounts({ totals, generatedAt }: { totals: Itv2Totals; generatedAt: string }) {
  // Retrying cases are worded as a part of the remaining ones and not as a badge of their own:
  // remaining 7 with retrying 2 reads 未実施 7(うち再テスト中 2). Adding them to the other counts would
  // count them twice.
  const { okConfirmed, ng, unknown, deferred, remaining, retrying } = buildItv2View(totals);
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      <Tooltip text="現行コードで OK のケース数。ヘッダーの OK と同じ値で、他の内訳と合計すると全件数になります">
        <span>
          <Badge tone="success">OK {okConfirmed}</Badge>
        </span>
      </Tooltip>
      <Badge tone="danger">不具合(NG) {ng}</Badge>
      <Badge tone="warning">判定できず {unknown}</Badge>
      {deferred > 0 && <Badge>自動テスト対象外 {deferred}</Badge>}
      <Badge>
        未実施 {remaining}
        {retrying > 0 && `(うち再テスト中 ${retrying})`}
      </Badge>
      <span className="text-xs text-mute">{new Date(generatedAt).toLocaleString('ja-JP')} 時点</span>
    </div>
  );
}

function NgCase({ entry, ticketOpener }: { entry: Itv2NgCase } & Pick<Itv2UnitDetailProps, 'ticketOpener'>) {
  // An empty notes list joins to an empty string, which is falsy, so the text about missing
  // grounds takes its place.
  const { caseNo, caseName, notes, issueIdentifier } = entry;
  // Null has two meanings here: the case has no ticket, or its ticket can't be opened from here.
  // The markup therefore tests issueIdentifier first, and only then picks a button or a plain
  // badge.
  const open = issueIdentifier === null ? null : ticketOpener(issueIdentifier);
  return (
    <li className="flex items-start gap-2 text-sm">
      <CircleX aria-hidden className="mt-0.5 size-4 shrink-0 text-danger" />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-mono text-xs text-mute">{caseNo}</span>
          <span className="font-semibold wrap-anywhere">{caseName}</span>
          {issueIdentifier !== null &&
            (open ? (
              <Button
                size="small"
                onClick={open}
                icon={<ExternalLink aria-hidden className="size-3" />}
                className="text-info!"
              >
                {issueIdentifier}
              </Button>
            ) : (
              <Badge tone="info">{issueIdentifier}</Badge>
            ))}
        </div>
        <p className="text-xs leading-relaxed text-mute wrap-anywhere">{notes.join(' / ') || '根拠は未記録です'}</p>
      </div>
    </li>
  );
}
