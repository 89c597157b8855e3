import { type BoardIssue, CLOSED_STATE_TYPES, type WorkflowState } from '#shared/board/board';
import { REVERT_STATE_NAME } from '#shared/board/states';

const LISTED_TARGETS = 8;

type DragPlan = { kind: 'move'; issue: BoardIssue } | { kind: 'confirm'; issues: BoardIssue[] };

/** What dropping a card on a column does. Null: nothing. */
export function planDragMove(drop: {
  issue: BoardIssue;
  target: WorkflowState;
  checkedIds: ReadonlySet<string>;
  /** Every ticket that the page knows. */
  allIssues: readonly BoardIssue[];
}): DragPlan | null {
  const { issue, target, checkedIds, allIssues } = drop;
  if (checkedIds.size > 1 && checkedIds.has(issue.id)) {
    const issues = allIssues.filter(({ id, stateId }) => checkedIds.has(id) && stateId !== target.id);
    return issues.length > 0 ? { kind: 'confirm', issues } : null;
  }
  if (issue.stateId === target.id) return null;
  const asksFirst = CLOSED_STATE_TYPES.has(target.type) || target.name === REVERT_STATE_NAME;
  return asksFirst ? { kind: 'confirm', issues: [issue] } : { kind: 'move', issue };
}

/** A question for the confirmation dialog. */
export interface Confirmation {
  title: string;
  message: string;
  confirmLabel: string;
  tone: 'default' | 'danger';
}

type Named = Pick<BoardIssue, 'identifier' | 'title'>;

function describeMoveTargets(issues: readonly Named[], most = LISTED_TARGETS): string {
  const lines = issues.slice(0, most).map(({ identifier, title }) => `${identifier} ${title}`);
  if (issues.length > most) lines.push(`ほか ${issues.length - most} 件`);
  return lines.join('\n');
}

/** The one ticket's wording, or the wording for their number. */
const counted = (issues: readonly Named[], one: (issue: Named) => string, many: (count: number) => string) => {
  const [only, ...others] = issues;
  return only && others.length === 0 ? one(only) : many(issues.length);
};

export function buildMoveConfirmation({
  stateName,
  issues,
}: {
  stateName: string;
  issues: readonly Named[];
}): Confirmation {
  const targets = describeMoveTargets(issues);
  if (stateName === REVERT_STATE_NAME) {
    return {
      title: counted(
        issues,
        () => 'マージ済みの変更を巻き戻しますか?',
        (count) => `${count} 件のマージ済みの変更を巻き戻しますか?`,
      ),
      message: [
        'devへマージ済みの変更を打ち消すPRを作ってマージし、チケットをキャンセルにします。',
        '打ち消せないときは「要人間対応」へ移ります。',
        '',
        targets,
      ].join('\n'),
      confirmLabel: counted(
        issues,
        () => '巻き戻してキャンセルする',
        (count) => `${count} 件を巻き戻す`,
      ),
      tone: 'danger',
    };
  }
  return {
    title: counted(
      issues,
      () => `「${stateName}」へ移動しますか?`,
      (count) => `${count} 件を「${stateName}」へ移動しますか?`,
    ),
    message: targets,
    confirmLabel: counted(
      issues,
      () => '移動する',
      (count) => `${count} 件を移動する`,
    ),
    tone: 'default',
  };
}

const everyTarget = (issues: readonly Named[]) =>
  issues.map(({ identifier, title }) => `${identifier}  ${title}`).join('\n');

const describeDeleteTargets = (issues: readonly Named[]): string =>
  `${everyTarget(issues)}\n\n削除した課題はゴミ箱から復元できます。`;

export const buildDeleteConfirmation = (issues: readonly Named[]): Confirmation => ({
  title: counted(
    issues,
    ({ identifier }) => `「${identifier}」を削除しますか?`,
    (count) => `${count} 件の課題を削除しますか?`,
  ),
  message: describeDeleteTargets(issues),
  confirmLabel: counted(
    issues,
    () => '削除する',
    (count) => `${count} 件を削除する`,
  ),
  tone: 'danger',
});

const describeCopyTargets = (issues: readonly Named[], teamName: string): string =>
  `${everyTarget(issues)}\n\n${teamName} の「課題発生」列に、担当者なしで新しい課題として作成します。本文にはコピー元の課題を記載し、同じ名前のラベルがあれば引き継ぎます。元の課題はそのまま残ります。`;

export const buildCopyConfirmation = (issues: readonly Named[], teamName: string): Confirmation => ({
  title: counted(
    issues,
    ({ identifier }) => `「${identifier}」を ${teamName} へコピーしますか?`,
    (count) => `${count} 件の課題を ${teamName} へコピーしますか?`,
  ),
  message: describeCopyTargets(issues, teamName),
  confirmLabel: counted(
    issues,
    () => 'コピーする',
    (count) => `${count} 件をコピーする`,
  ),
  tone: 'default',
});
