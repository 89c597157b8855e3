/*
 * Warns that the same finding has come back in several reviews, and words the advice by its kind.
 * A workflow finding is sent to the repository for repair, while others call for a person to step
 * in.
 */
import clsx from 'clsx';
import { TriangleAlert, Wrench } from 'lucide-react';
import type { RecurringFinding } from './recurringFinding';

/** Says that trying again will not help, and what would. */
export function RecurringFindingBanner({ finding: { kind, rounds, file } }: { finding: RecurringFinding }) {
  // One flag drives icon, colours, heading and text, so they can't disagree. Any kind other than
  // 'workflow' takes the warning branch, including one added later.
  const isWorkflow = kind === 'workflow';
  const Icon = isWorkflow ? Wrench : TriangleAlert;
  return (
    <div
      role="status"
      className={clsx(
        'mt-3 flex items-start gap-2 rounded-lg border px-3 py-2 text-xs leading-relaxed wrap-anywhere',
        isWorkflow ? 'border-violet/35 bg-violet/10 text-violet' : 'border-warning/35 bg-warning/10 text-warning',
      )}
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0" />
      <div>
        <strong className="block text-sm">
          {isWorkflow
            ? 'ワークフロー要修正 — ループでは直りません'
            : '同じ指摘が繰り返されています — リトライでは直りません'}
        </strong>
        {isWorkflow
          ? `${file} への同じ指摘が${rounds}回のレビューで繰り返されています。チケットのリトライではなく、リポジトリ側でワークフロー/権限を修正してください。`
          : `同じ対象(${file})への指摘が${rounds}回のレビューで繰り返されています。自動リトライでは収束しないため、人による対応が必要です。`}
      </div>
    </div>
  );
}
