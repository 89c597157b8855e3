/*
 * Shows the mode of the automatic implementation as an icon and a label from a fixed table, with
 * the store's message as the tooltip.
 */
import { Pause, Play, TriangleAlert } from 'lucide-react';
import { Spinner } from '../kit';
import { useWorkflowControlStore } from '../operations';
import { Segment } from './StatusSegment';

/**
 * Looked up by status.mode, so a new mode needs a row here, or taking its label apart would throw.
 */
const MODES = {
  running: {
    label: '自動実装 稼働中',
    tone: 'default',
    icon: <Play className="size-2.5 text-success" aria-hidden />,
  },
  paused: { label: '自動実装 停止中', tone: 'warn', icon: <Pause className="size-2.5" aria-hidden /> },
  pausing: { label: '停止処理中', tone: 'warn', icon: <Spinner className="size-3" /> },
  resuming: { label: '再開処理中', tone: 'warn', icon: <Spinner className="size-3" /> },
  error: { label: '自動実装 エラー', tone: 'danger', icon: <TriangleAlert className="size-3" aria-hidden /> },
} as const;

/** Whether the project's agents take up new tickets. The switch itself is in the header. */
export function WorkflowSegment() {
  const status = useWorkflowControlStore((store) => store.status);
  // Covers a status that is absent as well as one without support.
  if (!status?.supported) return null;
  const { label, tone, icon } = MODES[status.mode];
  return (
    <Segment tone={tone} title={status.message}>
      {icon}
      {label}
    </Segment>
  );
}
