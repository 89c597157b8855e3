/*
 * Shows a strip with a project's workflow message and the counts that go with it, red for an error
 * and in the warning colour for the other modes that are not running.
 */
import clsx from 'clsx';
import { CircleAlert, CirclePause } from 'lucide-react';
import { normalizedProjectName } from '#shared/core/registry';
import type { WorkflowControlStatus } from '#shared/operations/workflowControl';
import { useWorkflowControlOf } from './workflowControlStore';

/**
 * Field of the status, name and unit, in the order of display. The const assertion keeps the field
 * names literal, so that they can index the status.
 */
const COUNTS = [
  ['vmCount', 'VM', '台'],
  ['runnerCount', 'ランナー', '件'],
  ['diskCount', 'ディスク', '件'],
  ['imageCount', 'イメージ', '件'],
  ['schedulerCount', '再起動予約', '件'],
  ['runningExecutions', '実行中', '件'],
] as const;

/**
 * Null drops out, but zero stays: 2 VMs, null runners and 0 disks give "VM 2台" and "ディスク 0件".
 */
const countsOf = (status: WorkflowControlStatus) =>
  COUNTS.flatMap(([field, name, unit]) => (status[field] === null ? [] : [`${name} ${status[field]}${unit}`]));

/** Tells on every page that the project's agents take up no new tickets. Nothing while they do. */
export function WorkflowBanner({ teamName }: { teamName: string }) {
  const status = useWorkflowControlOf(teamName);
  // A status that is not there yet shows nothing either, so an unread project is not announced as
  // stopped.
  if (!status || status.mode === 'running') return null;
  const isError = status.mode === 'error';
  const Icon = isError ? CircleAlert : CirclePause;
  const counts = countsOf(status);
  return (
    <div role="status" className="shrink-0 bg-surface">
      <p
        className={clsx(
          'flex min-h-8 items-center gap-2 border-b px-4 py-1 text-xs',
          isError ? 'border-danger/35 bg-danger/10 text-danger' : 'border-warning/35 bg-warning/10 text-warning',
        )}
      >
        <Icon className="size-4 shrink-0" aria-hidden />
        <span className="min-w-0 wrap-anywhere">
          <b>{normalizedProjectName(teamName)}</b> {status.message}
          {counts.length > 0 && <span className="tabular-nums"> · {counts.join(' · ')}</span>}
        </span>
      </p>
    </div>
  );
}
