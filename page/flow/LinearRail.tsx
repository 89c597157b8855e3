/*
 * Lays the project's states out as columns from left to right, in the order of stations, and puts
 * ticket cards under the active ones. Station draws the head of a column and receives the cards as
 * children; the details are looked up by issue id, and a ticket without an entry gets a card that
 * shows it as still loading. A press on a card travels up as the issue's id. The row asks for 160
 * pixels a state, so eight states need 1280 and scroll sideways on less, and cards appear 60 ms
 * apart, the third after 120 ms.
 */
import clsx from 'clsx';
import type { ReactNode } from 'react';
import type { WorkflowState } from '#shared/board/board';
import { stageMeta } from './deliveryGraph';
import { FlowTicketCard } from './FlowTicketCard';
import type { FlowTicketDetail } from './flowDetails';
import type { FlowStation } from './stations';
import { toned } from './toned';

interface LinearRailProps {
  stations: readonly FlowStation[];
  now: number;
  /**
   * Keyed by the issue's id, not by its identifier. It may lack tickets that are on the rail.
   */
  details: ReadonlyMap<string, FlowTicketDetail>;
  selectedIssueId: string | null;
  onOpen(issueId: string): void;
}

/** The project's states side by side, with the tickets that are on their way. For projects with states of their own. */
export const LinearRail = ({ stations, now, details, selectedIssueId, onOpen }: LinearRailProps) => (
  <div className="overflow-x-auto pt-2 pb-3">
    <div style={{ minWidth: stations.length * 160 }} className="relative">
      <span aria-hidden className="flow-dashes absolute inset-x-[5%] top-5 h-0.5" />
      <ol className="grid auto-cols-fr grid-flow-col gap-3">
        {stations.map(({ state, issues, active }) => (
          <Station
            key={state.id}
            state={state}
            count={issues.length}
            active={active}
            hasTickets={active && issues.length > 0}
          >
            {active &&
              issues.map((issue, place) => (
                <div key={issue.id} className="flow-card" style={{ animationDelay: `${place * 60}ms` }}>
                  <FlowTicketCard
                    issue={issue}
                    detail={details.get(issue.id)}
                    now={now}
                    selected={issue.id === selectedIssueId}
                    onOpen={({ id }) => onOpen(id)}
                  />
                </div>
              ))}
          </Station>
        ))}
      </ol>
    </div>
  </div>
);

interface StationProps {
  state: WorkflowState;
  /**
   * Counts the tickets of inactive stations too, although no cards are drawn for those. The number
   * is thus the one sign that tickets are there.
   */
  count: number;
  active: boolean;
  /**
   * True just for active stations with tickets. It lights the icon and adds the pulsing dot, so an
   * inactive station with tickets stays dark.
   */
  hasTickets: boolean;
  children: ReactNode;
}

/**
 * The colour must be a six-digit hex value, because two more digits are appended as its opacity:
 * #4cb782 becomes #4cb78226, about 15 percent, for the fill and #4cb78266, 40 percent, for the
 * glow. A named or short colour would make both styles invalid.
 */
function Station({ state: { name, type, color }, count, active, hasTickets, children }: StationProps) {
  // Icon and description follow from name and type alone, so two states that agree in both look
  // alike apart from their colour.
  const { icon: Icon, description } = stageMeta({ name, type });
  return (
    <li style={toned(color)} className="relative flex min-w-0 flex-col items-center text-center">
      <span
        style={
          hasTickets
            ? { backgroundImage: `linear-gradient(${color}26, ${color}26)`, boxShadow: `0 0 20px ${color}66` }
            : undefined
        }
        className="relative flex size-10.5 items-center justify-center rounded-xl border-2 border-(--tone) bg-bg text-(--tone-ink)"
      >
        <Icon aria-hidden className="size-5" />
        {hasTickets && <span className="absolute -top-1 -right-1 size-2.5 animate-pulse rounded-full bg-(--tone)" />}
      </span>
      <h3 className={clsx('mt-2 flex max-w-full items-center gap-1.5 text-sm', !active && 'text-mute')}>
        <span className="min-w-0 wrap-anywhere">{name}</span>
        <span className="rounded-full border border-line bg-surface px-1.5 text-xs tabular-nums">{count}</span>
      </h3>
      <p className="min-h-4.5 text-xs text-mute">{description}</p>
      <div className="mt-3 flex w-full flex-col gap-2 empty:hidden">{children}</div>
    </li>
  );
}
