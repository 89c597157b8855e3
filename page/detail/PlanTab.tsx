/*
 * Shows the stored plan of an issue: its status and dates, the note left with the decision, the
 * text and any proposal to split the ticket. The plan is read from the plan store by issue id, and
 * nothing is drawn without one. While a decision is still open, a notice above the plan and the
 * decision bar below it appear together. The bar stands outside the scrolling area, so it stays in
 * reach however long the plan is.
 */
import { ClipboardList, Split } from 'lucide-react';
import type { BoardIssue } from '#shared/board/board';
import type { SharedPlan } from '#shared/implementation/plan';
import { Badge, Button, Card, Notice } from '../kit';
import { formatLocalDateTime } from '../shell';
import { PlanDecisions } from './PlanDecisions';
import { SectionTitle } from './parts';
import { usePlanStore } from './planStore';
import { TicketText } from './TicketText';

/**
 * Looked up by plan.status, so a new status needs an entry here before PlanFacts can show it. The
 * const assertion keeps each tone a literal type instead of a general string.
 */
const STATUSES = {
  pending: { tone: 'warning', label: '承認待ち' },
  approved: { tone: 'success', label: '承認済み' },
  rejected: { tone: 'danger', label: '差し戻し' },
} as const;

interface PlanTabProps {
  issue: BoardIssue;
  teamName: string;
  /** The ticket waits for a person. */
  isWaiting: boolean;
}

/** What the agent means to do, and whether it may. */
export function PlanTab({ issue, teamName, isWaiting }: PlanTabProps) {
  // Plan and error can be present together: when a reload fails but an earlier plan is still in
  // the entry, that plan stays on screen with the error and a retry button above it.
  const { plan, error } = usePlanStore(({ entries }) => entries[issue.id]) ?? {};
  if (!plan) return null;
  // Both conditions are needed. A plan may still be pending after its ticket has moved on, and it
  // is then shown for reading only. Notice and buttons share this flag so that one never appears
  // without the other.
  const canDecide = plan.status === 'pending' && isWaiting;
  return (
    <div className="flex h-full flex-col">
      <div className="scroll-area flex min-h-0 flex-1 flex-col gap-4 px-5 py-4">
        {error && (
          <Notice
            tone="danger"
            action={
              <Button size="small" onClick={() => usePlanStore.getState().load({ issueId: issue.id, teamName })}>
                再取得する
              </Button>
            }
          >
            {error}
          </Notice>
        )}
        <PlanFacts plan={plan} />
        {canDecide && (
          <Notice tone="danger">
            <strong>承認待ち — 人の判断が必要です</strong>
            {
              '\n計画に破壊的操作または承認事項があります。承認すると「未対応」へ戻って実装が自動で再開します。差し戻すと「要人間対応」のままで、入力した理由がコメントとして投稿されます'
            }
          </Notice>
        )}
        {plan.note && (
          <Card>
            <SectionTitle title="決定時のコメント" />
            <p className="mt-1 text-sm wrap-anywhere whitespace-pre-wrap">{plan.note}</p>
          </Card>
        )}
        {plan.planText ? (
          <TicketText identifier={issue.identifier}>{plan.planText}</TicketText>
        ) : (
          <p className="text-sm text-mute">計画本文は保存されていません。</p>
        )}
        {plan.splitProposal !== null && (
          <section>
            <SectionTitle icon={<Split />} title="分割提案" />
            <pre className="mt-2 max-h-80 overflow-auto rounded-lg border border-line bg-well p-3 font-mono text-xs scrollbar-thin">
              {formatSplitProposal(plan.splitProposal)}
            </pre>
          </section>
        )}
      </div>
      {canDecide && <PlanDecisions issue={issue} teamName={teamName} />}
    </div>
  );
}

function PlanFacts({ plan }: { plan: SharedPlan }) {
  const { tone, label } = STATUSES[plan.status];
  // Only this exact reason counts as a split proposal; any other is labelled as an ordinary plan.
  const isSplit = plan.reason === 'split_proposal_requires_approval';
  const Icon = isSplit ? Split : ClipboardList;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-xs text-mute tabular-nums">
      <Badge tone={tone}>{label}</Badge>
      <span className="inline-flex items-center gap-1 text-ink">
        <Icon aria-hidden className="size-3.5" />
        {isSplit ? '分割提案' : '通常計画(破壊的操作・承認事項あり)'}
      </span>
      <span>作成 {formatLocalDateTime(plan.createdAt)}</span>
      {plan.decidedBy && (
        <span>
          {plan.decidedAt && `${formatLocalDateTime(plan.decidedAt)}・`}
          {plan.decidedBy}さんが決定
        </span>
      )}
    </div>
  );
}

/** As it was received, where it is not what it should be. */
function formatSplitProposal(text: string): string {
  // Parsing and writing again gives an indent of two spaces: {"a":1} becomes three lines. Text
  // that is cut short or isn't JSON makes the parse throw.
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    // Falling back to the raw text keeps a malformed proposal readable, where an uncaught error
    // would break the rendering of the tab.
    return text;
  }
}
