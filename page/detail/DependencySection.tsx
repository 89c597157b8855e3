/*
 * Shows a ticket's place in the implementation order and the tickets that block it, with a button
 * to the dialog that sets the order. The order comes from useOrderPlanStore and is asked for as
 * soon as the board knows its team; the blockers come with the ticket's detail and show without a
 * plan. Both lists are made of Row, which draws the link, title and state and takes the marks in
 * front as children.
 */
import clsx from 'clsx';
import { Ban, Check, ListOrdered, Zap } from 'lucide-react';
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { CLOSED_STATE_TYPES, ticketUrl } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import type { OrderPlan } from '#shared/compose/order';
import { useBoardStore } from '../board';
import { queuePosition, useOrderModalStore, useOrderPlanStore } from '../compose';
import { Badge, Button } from '../kit';
import { SectionTitle } from './parts';

interface DependencySectionProps {
  detail: IssueDetail;
  identifier: string;
}

/** When the agents take the ticket up: its place in the project's order, and what it waits for. */
export function DependencySection({ detail: { blockers }, identifier }: DependencySectionProps) {
  const teamName = useBoardStore((store) => store.snapshot?.teamName);
  const plan = useOrderPlanStore((store) => store.plan);
  // Asks on mounting and whenever the team changes. Without a board snapshot there is no team name
  // yet, and nothing is asked.
  useEffect(() => {
    if (teamName) useOrderPlanStore.getState().load(teamName);
  }, [teamName]);
  // Compared with null, so that a position of 0 would count too. The plan's null check is part of
  // this constant because TypeScript narrows `plan` through it where Queue is rendered.
  const isQueued = plan !== null && queuePosition(plan.queue, identifier) !== null;

  return (
    <section>
      <SectionTitle icon={<ListOrdered />} title="優先実装" />
      {isQueued ? (
        <Queue plan={plan} identifier={identifier} />
      ) : (
        <p className="mt-1 text-sm text-mute">このチケットは優先実装に入っていません（通常の実行枠で処理されます）</p>
      )}
      {blockers.length > 0 && (
        <ul className="mt-2 border-t border-line pt-2">
          {blockers.map(({ relationId, identifier: blocker, title, stateName, stateType }) => {
            // A closed blocker stays in the list but no longer warns: it gets a check, a neutral
            // badge and a struck-through title.
            const done = CLOSED_STATE_TYPES.has(stateType);
            return (
              <Row key={relationId} identifier={blocker} title={title} done={done} stateName={stateName}>
                <BlockerMark done={done} />
                <Badge tone={done ? 'neutral' : 'warning'}>依存</Badge>
              </Row>
            );
          })}
        </ul>
      )}
      <Button
        size="small"
        tone="quiet"
        icon={<ListOrdered className="size-3.5" />}
        onClick={() => useOrderModalStore.getState().show()}
        className="mt-1 -ml-4"
      >
        優先実装を設定する
        <Badge>{plan?.mode === 'parallel' ? '並列' : '直列'}</Badge>
      </Button>
    </section>
  );
}

/** Drawn, because not every system has the signs. */
function BlockerMark({ done }: { done: boolean }) {
  // The icon is hidden from screen readers, which get the sign as text instead, so the mark is
  // read out once.
  const Icon = done ? Check : Ban;
  return (
    <span className="flex w-5 shrink-0 justify-center">
      <span className="sr-only">{done ? '✓' : '⛔'}</span>
      <Icon aria-hidden className={clsx('size-3.5', done ? 'text-success' : 'text-danger')} />
    </span>
  );
}

/** The whole order, with the ticket's own place in sight. */
function Queue({ plan, identifier }: { plan: OrderPlan; identifier: string }) {
  const list = useRef<HTMLOListElement>(null);
  // Runs before the first paint, so the list does not visibly jump, and only once, so a plan that
  // changes later leaves the reader's scrolling alone. `offsetTop` counts from the nearest
  // positioned ancestor, which is why the list is `relative`. With a row at 400 px in a list 208
  // px high, it scrolls to 400 - 104 = 296; a negative result near the top ends up as 0.
  useLayoutEffect(() => {
    const own = list.current?.querySelector<HTMLElement>('[aria-current]');
    if (list.current && own) list.current.scrollTop = own.offsetTop - list.current.clientHeight / 2;
  }, []);
  return (
    <ol ref={list} className="relative mt-1 max-h-52 overflow-y-auto overscroll-contain scrollbar-thin">
      {plan.queue.map((entry, index) => {
        // An entry of the queue that is not among the plan's issues counts as finished: it gets a
        // substitute title, a check and no state.
        const open = plan.issues.find((issue) => issue.identifier === entry);
        const isOwn = entry === identifier;
        return (
          <Row
            key={entry}
            identifier={entry}
            title={open?.title ?? '完了済み'}
            done={!open}
            stateName={open?.stateName}
            isOwn={isOwn}
          >
            <span className="flex w-5 shrink-0 justify-center text-xs font-semibold text-mute tabular-nums">
              {plan.mode === 'parallel' ? <Zap aria-label="並列" className="size-3.5" /> : index + 1}
            </span>
            {!open && <Check aria-hidden className="size-3.5 shrink-0 text-success" />}
            {isOwn && <Badge tone="accent">このチケット</Badge>}
          </Row>
        );
      })}
    </ol>
  );
}

interface RowProps {
  identifier: string;
  title: string;
  done: boolean;
  stateName?: string;
  /**
   * Sets `aria-current`, by which Queue finds the row to scroll to. False must become undefined
   * there: React would write out `aria-current="false"`, and the selector would match the first
   * row.
   */
  isOwn?: boolean;
  /** Before the identifier. */
  children: ReactNode;
}

function Row({ identifier, title, done, stateName, isOwn, children }: RowProps) {
  return (
    <li
      aria-current={isOwn || undefined}
      className={clsx('flex min-h-7 items-center gap-2 rounded-md px-1 text-sm', isOwn && 'bg-accent/10')}
    >
      {children}
      <a
        href={ticketUrl(identifier)}
        target="_blank"
        rel="noreferrer"
        className="shrink-0 font-mono text-xs text-mute hover:text-accent hover:underline"
      >
        {identifier}
      </a>
      <span className={clsx('min-w-0 flex-1 truncate', done && 'text-mute line-through')}>{title}</span>
      {stateName && <span className="shrink-0 text-xs text-mute">{stateName}</span>}
    </li>
  );
}
