import { quillmark } from '#bridge/page';
import {
  LABEL_GROUPS,
  STANDARD_LABELS,
  STANDARD_STATES,
  type StandardLabel,
  type StandardState,
} from '#shared/accounts/standardWorkflow';
import type { BatchCreateResult, TeamConfig } from '#shared/accounts/teamConfig';
import { ASSIGNEE_LABEL_PREFIX, type TeamLabel, type WorkflowState } from '#shared/board/board';
import { orRefusal } from '../shell';

/** How far new states stand from the last one, and from each other. */
const POSITION_STEP = 1000;

interface Named {
  name: string;
}

const normalizeName = (name: string) => name.replace(/\s+/gu, ' ').trim();

/** What a project has of the standard. Only names count; of two states with one name, the later does. */
function compare<Standard extends Named, Own extends Named>(standard: readonly Standard[], own: readonly Own[]) {
  const ownByName = new Map(own.map((entry) => [normalizeName(entry.name), entry]));
  const standardNames = new Set(standard.map(({ name }) => name));
  const found = (entry: Standard) => ownByName.get(entry.name);
  return {
    missing: standard.filter((entry) => !found(entry)),
    extra: own.filter(({ name }) => !standardNames.has(normalizeName(name))),
    found,
  };
}

export function diffStates(states: readonly WorkflowState[]) {
  const { found, ...rest } = compare(STANDARD_STATES, states);
  /** The whole standard in its order, each with the project's own state, or null where that is missing. */
  const rows = STANDARD_STATES.map((standard) => ({ standard, state: found(standard) ?? null }));
  return { ...rest, rows, all: states };
}
export type StatesDiff = ReturnType<typeof diffStates>;

export function diffLabels(labels: readonly TeamLabel[]) {
  const { found, missing, extra } = compare(STANDARD_LABELS, labels);
  const groups = LABEL_GROUPS.map((group) => ({
    ...group,
    present: STANDARD_LABELS.flatMap((standard) => (standard.group === group.id ? (found(standard) ?? []) : [])),
    missing: missing.filter((standard) => standard.group === group.id),
  }));
  // Labels that name a person belong to tickets, not to the project's set-up.
  return { missing, extra: extra.filter(({ name }) => !name.startsWith(ASSIGNEE_LABEL_PREFIX)), groups, all: labels };
}
export type LabelsDiff = ReturnType<typeof diffLabels>;

export function evaluateTeam({ states, labels }: Pick<TeamConfig, 'states' | 'labels'>) {
  const evaluation = { states: diffStates(states), labels: diffLabels(labels) };
  return { ...evaluation, missingCount: evaluation.states.missing.length + evaluation.labels.missing.length };
}
type Evaluation = ReturnType<typeof evaluateTeam>;

export type AlignScope = 'all' | 'states' | 'labels';

interface Missing {
  states: readonly StandardState[];
  labels: readonly StandardLabel[];
}

export const missingIn = ({ states, labels }: Evaluation, scope: AlignScope): Missing => ({
  states: scope === 'labels' ? [] : states.missing,
  labels: scope === 'states' ? [] : labels.missing,
});

/** After everything that the project has. `index` counts the states that are created together. */
export const nextStatePosition = (states: readonly Pick<WorkflowState, 'position'>[], index = 0): number =>
  Math.max(0, ...states.map(({ position }) => position)) + POSITION_STEP * (index + 1);

export function alignMessage({ states, labels }: Missing): string {
  const list = (kind: string, entries: readonly Named[]) =>
    entries.length > 0 ? [`${kind} ${entries.length}件:\n${entries.map(({ name }) => name).join(' / ')}`] : [];
  return [
    ...list('ステータス', states),
    ...list('ラベル', labels),
    'チームに作成します。既存のチケット・ステータス・ラベルは変更しません',
  ].join('\n\n');
}

type Batch = Omit<Extract<BatchCreateResult, { ok: true }>, 'ok'>;

/** A batch that fails as a whole counts as one failure, named after its kind. */
async function requestBatch(kind: string, call: Promise<BatchCreateResult>): Promise<Batch> {
  const reply = await orRefusal(call, '作成要求に失敗しました');
  return reply.ok ? reply : { created: [], failed: [{ name: kind, error: reply.error }] };
}

const NOTHING: Batch = { created: [], failed: [] };

/** Creates what is missing, the states first. What fails of the one does not keep the other back. */
export async function alignTeamToStandard({ id: teamId, states: existing }: TeamConfig, missing: Missing) {
  const states = missing.states.map(({ name, type, color }, index) => ({
    name,
    type,
    color,
    position: nextStatePosition(existing, index),
  }));
  const labels = missing.labels.map(({ name, color }) => ({ name, color }));
  const createdStates =
    states.length > 0 ? await requestBatch('ステータス', quillmark.createTeamStates({ teamId, states })) : NOTHING;
  const createdLabels =
    labels.length > 0 ? await requestBatch('ラベル', quillmark.createTeamLabels({ teamId, labels })) : NOTHING;
  return {
    createdStates: createdStates.created,
    createdLabels: createdLabels.created,
    failed: [...createdStates.failed, ...createdLabels.failed],
  };
}

export function describeAlignOutcome(outcome: Awaited<ReturnType<typeof alignTeamToStandard>>): string {
  const { createdStates, createdLabels, failed } = outcome;
  const counts = [
    createdStates.length > 0 && `ステータス${createdStates.length}件`,
    createdLabels.length > 0 && `ラベル${createdLabels.length}件`,
  ].filter(Boolean);
  const created = counts.length > 0 ? `${counts.join('・')}を作成しました` : '作成したものはありません';
  const [first] = failed;
  return first ? `${created}。${failed.length}件失敗: ${first.name}(${first.error})` : created;
}
