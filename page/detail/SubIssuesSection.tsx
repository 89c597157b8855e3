/*
 * Shows the parent of a ticket and its direct sub-tickets, found among the tickets of the board,
 * with a meter of how many are closed. Everything is derived from the props on each render. Parent
 * and children use the same link row, which hands the clicked ticket to the caller.
 */
import clsx from 'clsx';
import { CornerLeftUp, ListTree } from 'lucide-react';
import { type BoardIssue, CLOSED_STATE_TYPES, type WorkflowState } from '#shared/board/board';
import { type SubIssue, subIssuesByParent } from '../board';
import { Meter } from '../kit';
import { SectionTitle } from './parts';

/**
 * Dot colour for a ticket whose state is not known.
 */
const UNKNOWN_STATE_COLOR = '#94a3b8';

/**
 * Judged by the type of the state, not its name, so renamed states still count. The count, the
 * meter and the struck-through titles all use this test and thus agree.
 */
const isClosed = ({ state }: Pick<SubIssue, 'state'>) => CLOSED_STATE_TYPES.has(state?.type ?? '');

interface SubIssuesSectionProps {
  issue: BoardIssue;
  /** The board's tickets. A parent or sub-ticket that the board does not show is not shown here. */
  issues: readonly BoardIssue[];
  states: readonly WorkflowState[];
  /**
   * Without it the rows are still shown, but a click does nothing.
   */
  onOpenIssue?: (issue: BoardIssue) => void;
}

/** The ticket's family. Nothing for a ticket that has none. */
export function SubIssuesSection({ issue, issues, states, onOpenIssue }: SubIssuesSectionProps) {
  // Narrowed down first, so that only this ticket's own children are grouped. Grandchildren are
  // not included.
  const own = issues.filter(({ parentId }) => parentId === issue.id);
  const children = subIssuesByParent(own, states).get(issue.id) ?? [];
  // Undefined both for a ticket without a parent and for one whose parent is not among the given
  // tickets; either way the section is left out.
  const parent = issue.parentId ? issues.find(({ id }) => id === issue.parentId) : undefined;
  // The meter turns this into a whole percentage: 2 closed of 3 gives 67. It is drawn only if
  // there are children, so there is no division by zero.
  const closed = children.filter(isClosed).length;
  return (
    <>
      {parent && (
        <section>
          <SectionTitle icon={<CornerLeftUp />} title="親チケット" />
          <div className="mt-1.5">
            <IssueLink
              issue={parent}
              state={states.find(({ id }) => id === parent.stateId) ?? null}
              onOpenIssue={onOpenIssue}
            />
          </div>
        </section>
      )}
      {children.length > 0 && (
        <section>
          <div className="flex items-center justify-between gap-3">
            <SectionTitle icon={<ListTree />} title="子チケット" />
            <span className="text-xs text-mute tabular-nums">
              完了 {closed} / {children.length}
            </span>
          </div>
          <Meter
            label="子チケットの完了率"
            value={Math.round((closed / children.length) * 100)}
            tone="success"
            className="my-2"
          />
          {children.map((child) => (
            <IssueLink key={child.issue.id} {...child} onOpenIssue={onOpenIssue} />
          ))}
          <p className="mt-1.5 text-xs text-mute">
            子チケットがすべて完了またはキャンセルになると、親チケットは自動で完了へ移ります。
          </p>
        </section>
      )}
    </>
  );
}

/**
 * Extends SubIssue so that a child can be spread straight into the row; the parent's state has to
 * be looked up separately.
 */
interface IssueLinkProps extends SubIssue {
  onOpenIssue?: (issue: BoardIssue) => void;
}

/**
 * A null state gives the fallback dot, no state name and a title that is not struck through.
 */
function IssueLink({ issue, state, onOpenIssue }: IssueLinkProps) {
  return (
    <button
      type="button"
      title={`${issue.identifier} を開く`}
      onClick={() => onOpenIssue?.(issue)}
      className="-mx-2 flex min-h-8 w-[calc(100%+16px)] cursor-pointer items-center gap-2 rounded-lg px-2 text-left text-sm hover:bg-hover"
    >
      <span
        aria-hidden
        className="size-2 shrink-0 rounded-full"
        style={{ background: state?.color ?? UNKNOWN_STATE_COLOR }}
      />
      <span className="shrink-0 font-mono text-xs text-mute">{issue.identifier}</span>
      <span className={clsx('min-w-0 flex-1 truncate', isClosed({ state }) && 'text-mute line-through')}>
        {issue.title}
      </span>
      {state && <span className="shrink-0 text-xs text-mute">{state.name}</span>}
    </button>
  );
}
