/*
 * Lists the failed cases that have a ticket, and lets people open the case, open the ticket, or
 * declare the observed behaviour right so that the spec is corrected. The entries are joined to
 * their tickets by case id, and the joined list feeds both the rows and the counters. The spec
 * button only stores the case in question; the dialog then calls markSpecOk, and its state returns
 * through specFix to the rows.
 */
import { BookCheck, Circle, CircleCheck, CircleX } from 'lucide-react';
import { useState } from 'react';
import type { FindingIssue } from '#shared/board/finding';
import type { IntegrationCase, TestUnit } from '#shared/tests/records';
import { Badge, Button, ConfirmDialog, Notice, Tooltip } from '../kit';
import { isFixedFinding } from './cases';
import { FindingBadge } from './FindingBadge';
import type { FindingIssues } from './findings';
import type { useSpecFix } from './specFix';
import { UnitCasesDrawer } from './UnitCasesDrawer';

/**
 * The case travels with its unit because the dialog's text and markSpecOk need both.
 */
export interface UnitCase {
  unit: TestUnit;
  /**
   * Written with an underscore because "case" is a reserved word and could not be a variable name
   * when destructured.
   */
  case_: IntegrationCase;
}

interface NgCaseListDrawerProps {
  entries: readonly UnitCase[];
  findingIssues: FindingIssues;
  /** The way to open a ticket. Null: it can't be opened from here. */
  ticketOpener(issue: FindingIssue): (() => void) | null;
  /**
   * Gets the entry without the ticket that was joined to it for the list.
   */
  onSelectCase(entry: UnitCase): void;
  /**
   * Handed in by the caller, so it is not tied to this drawer being open.
   */
  specFix: ReturnType<typeof useSpecFix>;
  onClose(): void;
}

/** The failed cases that have a ticket, with what people can do about each. */
export function NgCaseListDrawer(props: NgCaseListDrawerProps) {
  const { entries, findingIssues, ticketOpener, onSelectCase, specFix, onClose } = props;
  // The case that the dialog asks about; null means no dialog. Cancelling and confirming both set
  // it back to null.
  const [questioned, setQuestioned] = useState<UnitCase | null>(null);
  // Filters and joins in one pass: an empty array drops the entry, and those kept have an issue
  // that is certain to be there. Both conditions count, so a case that no longer fails is left out
  // even if it still has a ticket. Of 4 failed cases of which 3 have tickets, 3 are listed.
  const findings = entries.flatMap((entry) => {
    const issue = findingIssues[entry.case_.caseId];
    return entry.case_.verdict === 'ng' && issue ? [{ ...entry, issue }] : [];
  });
  // Whatever is not fixed counts as in progress, so the two badges add up to the length of the
  // list: 5 findings with 2 fixed read 3 and 2.
  const fixed = findings.filter(({ issue }) => isFixedFinding(issue)).length;
  return (
    <>
      <UnitCasesDrawer
        icon={CircleX}
        title="NGケース一覧"
        tone="text-danger"
        subtitle="ケース名でNGの根拠、チケット番号でチケット詳細を確認できます"
        notes={
          <>
            <Badge icon={<Circle aria-hidden className="size-2 fill-current" />}>
              対応中 {findings.length - fixed}
            </Badge>
            <Badge tone="success" icon={<CircleCheck aria-hidden className="size-3" />}>
              修正済み {fixed}
            </Badge>
            {specFix.specFixError !== null && (
              <Notice tone="danger" className="w-full">
                {specFix.specFixError}
              </Notice>
            )}
          </>
        }
        storageKey="ng-case-drawer-width"
        defaultWidth={460}
        cases={findings}
        unitOf={({ unit }) => unit}
        keyOf={({ case_ }) => case_.caseId}
        emptyText="NGケースはありません"
        onClose={onClose}
      >
        {({ issue, ...entry }) => (
          <li className="flex items-start gap-1 py-1 pr-3 pl-1">
            <button
              type="button"
              title="テスト内容とNGの根拠を見る"
              onClick={() => onSelectCase(entry)}
              className="min-w-0 flex-1 cursor-pointer rounded-lg px-2 py-1.5 text-left -outline-offset-2 hover:bg-hover"
            >
              <span className="block text-xs text-mute">テストケース</span>
              <span className="block truncate text-sm font-semibold">{entry.case_.name}</span>
              <span className="mt-1 flex items-center gap-1 text-xs text-danger">
                <CircleX aria-hidden className="size-3" />
                NG
              </span>
              <span className="line-clamp-2 text-xs leading-relaxed wrap-anywhere">
                {entry.case_.details.join(' / ') || '詳細は記録されていません'}
              </span>
            </button>
            <div className="flex shrink-0 flex-col items-end gap-1 py-1">
              <FindingBadge issue={issue} onOpen={ticketOpener(issue)} />
              <SpecOk case_={entry.case_} specFix={specFix} onAsk={() => setQuestioned(entry)} />
            </div>
          </li>
        )}
      </UnitCasesDrawer>
      {questioned && (
        <ConfirmDialog
          title="このケースを仕様通りとしますか？"
          message={`「${questioned.case_.name}」のNGで検出された実際の挙動を正として、テスト仕様書(${questioned.unit.name})の期待結果を自動修正します。\n\nCloudflareの仕様書修正が起動し、修正はdevブランチへ直接コミットされます。次回の実行からこのケースはNGにならなくなります。`}
          confirmLabel="仕様書を修正する"
          onCancel={() => setQuestioned(null)}
          onConfirm={() => {
            // Both the unit and the case are needed to find the expectation to correct. The dialog
            // closes right after the call; a failure is told by the notice at the head of the
            // drawer.
            specFix.markSpecOk(questioned.unit, questioned.case_);
            setQuestioned(null);
          }}
        />
      )}
    </>
  );
}

interface SpecOkProps extends Pick<NgCaseListDrawerProps, 'specFix'>, Pick<UnitCase, 'case_'> {
  /**
   * Only raises the question; the correction starts once the dialog is confirmed.
   */
  onAsk(): void;
}

/** For a product that is right where its spec is not. */
function SpecOk({ case_: { caseId, name }, specFix, onAsk }: SpecOkProps) {
  const { specFixedCaseIds, specFixingCaseId } = specFix;
  // Tested before anything else: once a correction is requested, a badge replaces the button, so
  // the same row can't ask for it twice.
  if (specFixedCaseIds.has(caseId)) {
    return (
      <Tooltip text="仕様書の自動修正を依頼済みです(spec-refreshが完了すると反映されます)">
        <span>
          <Badge tone="success" icon={<BookCheck aria-hidden className="size-3" />}>
            仕様書修正 依頼済み
          </Badge>
        </span>
      </Tooltip>
    );
  }
  // One correction at a time: the row being corrected shows its button as busy, and those of the
  // other rows are disabled. When specFixingCaseId is null neither applies, and each button can be
  // pressed.
  const isFixing = specFixingCaseId === caseId;
  return (
    <Tooltip text="この挙動を正(仕様通り)として、テスト仕様書の期待結果を自動修正します。次回の実行でNGにならなくなります">
      <Button
        size="small"
        aria-label={`${name} を仕様通りとして仕様書を修正`}
        busy={isFixing}
        disabled={specFixingCaseId !== null && !isFixing}
        icon={<BookCheck aria-hidden className="size-3.5" />}
        onClick={onAsk}
        className="text-success!"
      >
        仕様通り
      </Button>
    </Tooltip>
  );
}
