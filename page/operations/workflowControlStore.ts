import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';
import {
  MESSAGE_MAX_LENGTH,
  type WorkflowControlActionInput,
  type WorkflowControlStatus,
  workflowControlStatus,
} from '#shared/operations/workflowControl';

interface WorkflowControlStore {
  /** The project whose automation this is about. Answers for any other one come too late. */
  teamName: string | null;
  /** Null until the first answer. */
  status: WorkflowControlStatus | null;
  loading: boolean;
  /** Reads where the switch stands; quietly, what is shown stays until the answer comes. */
  load(teamName: string, options?: { quiet?: boolean }): Promise<void>;
  /** Pauses or resumes the project. A failure stands where the state stood, and can be tried again. */
  request(input: WorkflowControlActionInput): Promise<void>;
}

/** A failure in the place of the state; a text that is too long for that gives way to `fallback`. */
function failedStatus(
  fields: Partial<WorkflowControlStatus>,
  text: string | undefined,
  fallback: string,
): WorkflowControlStatus {
  const message = text && text.length <= MESSAGE_MAX_LENGTH ? text : fallback;
  return workflowControlStatus({ ...fields, mode: 'error', phase: 'error', message });
}

const reads = createLatest();
/** The project whose change is on its way. A reading beside it would offer the same change once more. */
let changing: string | null = null;

export const useWorkflowControlStore = create<WorkflowControlStore>()((set, get) => ({
  teamName: null,
  status: null,
  loading: false,
  load: async (teamName, { quiet = false } = {}) => {
    if (quiet && changing === teamName) return;
    if (!quiet) set({ teamName, status: null, loading: true });
    const isLatest = reads.begin();
    const reply = await quillmark.getWorkflowControl(teamName).catch(() => null);
    if (!isLatest() || get().teamName !== teamName) return;
    const status = reply?.ok
      ? reply.status
      : failedStatus(
          { targetMode: 'paused', supported: false },
          reply?.error,
          'ワークフローの状態を取得できませんでした',
        );
    set({ status, loading: false });
  },
  request: async (input) => {
    const { status: before, teamName } = get();
    changing = input.teamName;
    reads.invalidate();
    const isPause = input.action === 'pause';
    const targetMode = isPause ? 'paused' : 'running';
    if (before && teamName === input.teamName) {
      const requested = isPause
        ? ({ mode: 'pausing', phase: 'blocking-dispatch', message: '停止を要求しています' } as const)
        : ({ mode: 'resuming', phase: 'creating-vms', message: '再開を要求しています' } as const);
      set({ status: { ...before, ...requested, targetMode } });
    }
    const reply = await quillmark.setWorkflowControl(input).catch(() => null);
    if (changing === input.teamName) changing = null;
    if (get().teamName !== input.teamName) return;
    const status = reply?.ok
      ? reply.status
      : failedStatus({ ...before, targetMode }, reply?.error, 'ワークフローの操作に失敗しました');
    set({ status });
  },
}));

/** The project's status; null while the store still holds that of another one. */
export const useWorkflowControlOf = (teamName: string): WorkflowControlStatus | null =>
  useWorkflowControlStore((store) => (store.teamName === teamName ? store.status : null));
