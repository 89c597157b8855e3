/*
 * Shows either the state of a running incident response or a button that starts one. The labels,
 * the ticket's state and the outcome remembered in the lanes store together decide which of the
 * two appears. `StartButton` keeps the dialog's state, sends the request through
 * `startIncidentLane` and calls `onStarted` on success. A failure is shown in the dialog, or on
 * the board if the button has gone from the page by then.
 */
import clsx from 'clsx';
import { CircleCheck, ShieldAlert } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { type IncidentSeverity, incidentSeverityFromLabels } from '#shared/incidents/incidentLabels';
import { UNCERTAIN_START } from '#shared/incidents/lane';
import { useBoardStore } from '../board';
import { IncidentModels, laneOf, startIncidentLane, useIncidentLanes } from '../compose';
import { Badge, Button } from '../kit';
import { IncidentDialog } from './IncidentDialog';

/**
 * Compared with the state's displayed name, so these strings must match the names of the team's
 * states. The type admits undefined so that an unknown state can be looked up directly; it counts
 * as unfinished.
 */
const COMPLETED_STATES: ReadonlySet<string | undefined> = new Set(['完了', 'キャンセル']);

interface IncidentResponseControlProps {
  issue: BoardIssue;
  teamName: string;
  stateName: string | undefined;
  /** The ticket's text, empty until it has been read. */
  description: string;
  /** For the drawer's header. */
  compact?: boolean;
  onStarted(): void;
}

/** Shows how agents mend an incident, and makes one of any other ticket. */
export function IncidentResponseControl(props: IncidentResponseControlProps) {
  const { issue, stateName, compact } = props;
  // Selects the outcome of this ticket alone, so a change to another ticket's outcome does not
  // render this one again.
  const outcome = useIncidentLanes(({ outcomes }) => outcomes.get(issue.id));
  const lane = laneOf(issue.labels, stateName, outcome);
  // An uncertain lane still offers the button, but its dialog opens with a caution, since the
  // earlier start may have worked.
  if (lane !== 'started') return <StartButton {...props} isUncertain={lane === 'uncertain'} />;

  const severity = incidentSeverityFromLabels(issue.labels);
  const isFinished = COMPLETED_STATES.has(stateName);
  const Status = isFinished ? CircleCheck : ShieldAlert;
  const title = isFinished ? '障害対応完了' : '障害対応中';
  // The badge for the header drops the severity once the incident is finished; the full card below
  // keeps it.
  if (compact) {
    return (
      <Badge tone={isFinished ? 'success' : 'danger'} icon={<Status aria-hidden className="size-3" />}>
        {title}
        {!isFinished && severity && ` ${severity}`}
      </Badge>
    );
  }
  return (
    <section
      aria-label="障害対応"
      className={clsx(
        'mt-3 flex items-start gap-2.5 rounded-lg border p-3',
        isFinished ? 'border-success/35 bg-success/8' : 'border-danger/35 bg-danger/8',
      )}
    >
      <Status aria-hidden className={clsx('mt-0.5 size-4 shrink-0', isFinished ? 'text-success' : 'text-danger')} />
      <div className="flex min-w-0 flex-1 flex-col gap-1">
        <p className="flex flex-wrap items-center gap-1.5 text-sm font-semibold">
          {title}
          {severity && <Badge tone={isFinished ? 'success' : 'danger'}>{severity}</Badge>}
          <Badge>{stateName ?? '起動中'}</Badge>
        </p>
        <IncidentModels />
      </div>
      {!isFinished && <span aria-hidden className="mt-1.5 size-2 animate-pulse rounded-full bg-danger" />}
    </section>
  );
}

function StartButton(props: IncidentResponseControlProps & { isUncertain: boolean }) {
  const { issue, teamName, description, compact, onStarted, isUncertain } = props;
  const [open, setOpen] = useState(false);
  // The labels give just the initial choice, with P1 when they name no severity. Labels that
  // change later do not move it, and the choice survives closing the dialog.
  const [severity, setSeverity] = useState<IncidentSeverity>(incidentSeverityFromLabels(issue.labels) ?? 'P1');
  const [submitting, setSubmitting] = useState(false);
  // `uncertain` marks a start that may have gone through despite the error; it disables the
  // confirm button as long as this failure is kept.
  const [failure, setFailure] = useState<{ error: string; uncertain: boolean } | null>(null);
  // A ref, because `start` reads it after waiting: a state value would be the one from the render
  // in which the start was pressed.
  const isShown = useRef(false);
  useEffect(() => {
    // Set in the effect and not as the initial value, because React's strict mode runs the cleanup
    // and then the effect again in development. Otherwise the flag would stay false.
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function start() {
    // Stops a second call before the first has finished, which could start the lane twice.
    if (submitting) return;
    setSubmitting(true);
    setFailure(null);
    const { id: issueId, identifier, title } = issue;
    const reply = await startIncidentLane({ teamName, issueId, identifier, title, description, severity });
    setSubmitting(false);
    if (!reply.ok) {
      // Kept in local state for the dialog. That state is lost once the button is unmounted, so
      // the message then goes to the board's store, with the identifier in front to say which
      // ticket it concerns.
      setFailure(reply);
      // Another ticket may have taken the drawer meanwhile.
      if (!isShown.current) useBoardStore.setState({ actionError: `${identifier}: ${reply.error}` });
      return;
    }
    // The dialog closes on success alone; after a failure it stays open with the error and the
    // chosen severity.
    setOpen(false);
    onStarted();
  }
  function ask() {
    // Clears the last failure and with it the block after an uncertain start. People can thus try
    // again, but only by closing the dialog and opening it anew.
    setFailure(null);
    setOpen(true);
  }

  return (
    <>
      {compact ? (
        <Button size="small" icon={<ShieldAlert className="size-3.5" />} onClick={ask}>
          障害対応を開始
        </Button>
      ) : (
        <button
          type="button"
          onClick={ask}
          className="mt-3 flex w-full cursor-pointer items-center gap-2.5 rounded-lg border border-line bg-surface px-3 py-2 text-left hover:border-danger/60"
        >
          <ShieldAlert aria-hidden className="size-4 shrink-0 text-danger" />
          <span className="min-w-0">
            <span className="block text-sm font-semibold">障害対応を開始</span>
            <span className="block text-xs text-mute">通常キューを迂回し、最優先レーンへ投入します</span>
          </span>
        </button>
      )}
      {open && (
        <IncidentDialog
          issue={issue}
          severity={severity}
          submitting={submitting}
          error={failure?.error ?? null}
          caution={isUncertain ? UNCERTAIN_START : null}
          canStart={!failure?.uncertain}
          onSeverity={setSeverity}
          onClose={() => setOpen(false)}
          onConfirm={start}
        />
      )}
    </>
  );
}
