import { parseJson } from '../lib/json';
import { resultOf, trimmedText, z } from '../lib/schema';

/** Whether a project's agents take up new tickets, and how far a change of that has come. */
export const workflowControlModeSchema = z.enum(['running', 'pausing', 'paused', 'resuming', 'error']);
export type WorkflowControlMode = z.infer<typeof workflowControlModeSchema>;

const targetModeSchema = z.enum(['running', 'paused']);

/** The steps of a pause, then those of a resume. */
export const workflowControlPhaseSchema = z.enum([
  'idle',
  'blocking-dispatch',
  'cancelling-runs',
  'marking-tickets',
  'deleting-vms',
  'deleting-runners',
  'verifying',
  'creating-vms',
  'registering-runners',
  'enabling-workflows',
  'resuming-tickets',
  'reconciling',
  'complete',
  'error',
]);

export const MESSAGE_MAX_LENGTH = 300;
const UPDATED_BY_MAX_LENGTH = 80;
const count = z.int().min(0).nullable().default(null);

/** What the control workflow of a repository writes, too. */
export const workflowControlDetailSchema = z.object({
  targetMode: targetModeSchema,
  phase: workflowControlPhaseSchema.default('idle'),
  message: z.string().max(MESSAGE_MAX_LENGTH).default(''),
  vmCount: count,
  runnerCount: count,
  diskCount: count,
  imageCount: count,
  schedulerCount: count,
  /** Tickets whose work goes on until it is done. */
  runningExecutions: count,
  updatedAt: z.iso.datetime().nullable().default(null),
  updatedBy: z.string().max(UPDATED_BY_MAX_LENGTH).nullable().default(null),
  runUrl: z.url().nullable().default(null),
});
export type WorkflowControlDetail = z.infer<typeof workflowControlDetailSchema>;

const NO_MACHINES = { vmCount: 0, runnerCount: 0, diskCount: 0, imageCount: 0, schedulerCount: 0 };

const MODE_DEFAULTS: Readonly<Record<WorkflowControlMode, z.input<typeof workflowControlDetailSchema>>> = {
  running: { targetMode: 'running', phase: 'complete', message: '稼働中' },
  pausing: { targetMode: 'paused', phase: 'blocking-dispatch', message: '停止処理を開始しています' },
  paused: { targetMode: 'paused', phase: 'complete', message: '停止中・VM 0台', ...NO_MACHINES },
  resuming: { targetMode: 'running', phase: 'creating-vms', message: 'VMを再構築しています' },
  error: { targetMode: 'running', phase: 'error', message: '処理を完了できませんでした' },
};

export const workflowControlStatusSchema = workflowControlDetailSchema.extend({
  mode: workflowControlModeSchema,
  /** False where the console cannot switch the project. */
  supported: z.boolean().default(true),
  repository: z.string().nullable().default(null),
});
export type WorkflowControlStatus = z.infer<typeof workflowControlStatusSchema>;

type StatusFields = Partial<z.input<typeof workflowControlStatusSchema>> & { mode: WorkflowControlMode };

/** A status of which only some fields are known. The others are as usual in its mode. */
export const workflowControlStatus = (fields: StatusFields): WorkflowControlStatus =>
  workflowControlStatusSchema.parse({ ...MODE_DEFAULTS[fields.mode], ...fields });

export const workflowControlActionSchema = z.enum(['pause', 'resume']);
export type WorkflowControlAction = z.infer<typeof workflowControlActionSchema>;

export const workflowControlActionInputSchema = z.object({
  teamName: trimmedText(1, 50),
  action: workflowControlActionSchema,
  actor: trimmedText(1, 80),
});
export type WorkflowControlActionInput = z.input<typeof workflowControlActionInputSchema>;

export const workflowControlResultSchema = resultOf({ status: workflowControlStatusSchema });

/** The platform's own record of a project that runs there. */
export const cloudflareWorkflowControlSchema = z.object({
  mode: targetModeSchema,
  targetMode: targetModeSchema,
  message: z.string().default(''),
  runningExecutions: z.int().min(0),
  updatedAt: z.string().nullable().default(null),
  updatedBy: z.string().nullable().default(null),
});

const usualMessage = (mode: WorkflowControlMode) =>
  mode === 'paused' ? '停止中・新しい課題の自動実装を受け付けていません' : '稼働中';

function utcTime(text: string | null): string | null {
  const time = new Date(text ?? Number.NaN);
  return Number.isNaN(time.getTime()) ? null : time.toISOString();
}

export const toWorkflowControlStatus = (
  {
    mode,
    targetMode,
    message,
    runningExecutions,
    updatedAt,
    updatedBy,
  }: z.infer<typeof cloudflareWorkflowControlSchema>,
  repository: string | null,
): WorkflowControlStatus =>
  workflowControlStatus({
    mode,
    targetMode,
    phase: 'complete',
    message: (message.trim() || usualMessage(mode)).slice(0, MESSAGE_MAX_LENGTH),
    // The platform has no machines of its own to count.
    vmCount: null,
    runnerCount: null,
    diskCount: null,
    imageCount: null,
    schedulerCount: null,
    runningExecutions,
    updatedAt: utcTime(updatedAt),
    updatedBy: updatedBy?.slice(0, UPDATED_BY_MAX_LENGTH) ?? null,
    repository,
  });

/** Reads the two texts in which a repository keeps its state. A detail that does not read counts as none. */
export function parseWorkflowControlVariables(
  modeText: string | null,
  detailText: string | null,
  repository: string,
): WorkflowControlStatus {
  const mode = workflowControlModeSchema.safeParse(modeText).data ?? 'running';
  const detail = detailText === null ? undefined : workflowControlDetailSchema.safeParse(parseJson(detailText)).data;
  return workflowControlStatus({ ...detail, mode, repository });
}
