import { type CloudRunErrorsView, cloudRunErrorsViewSchema } from '#shared/incidents/cloudRunErrors';
import { type OperationalHealth, operationalHealthSchema } from '#shared/incidents/operationalHealth';
import { type DeploymentHistory, type DeploymentStatus, deploymentStatusSchema } from '#shared/operations/deployment';
import type { ProjectOverview } from './overviewStore';

/** Records for tests: a project of which nothing is known, and what may be known of one. */

export const projectWith = (fields: Partial<ProjectOverview>): ProjectOverview => ({
  id: 'pelorin',
  name: 'PelorinTeam',
  deployment: null,
  operations: null,
  service: null,
  errors: [],
  checkedAt: '2026-01-05T09:00:00.000Z',
  ...fields,
});

export const deploymentWith = (fields: Partial<DeploymentStatus>): DeploymentStatus =>
  deploymentStatusSchema.parse({
    project: { teamName: 'PelorinTeam', repository: null, provider: 'linear' },
    branches: { dev: 'dev', test: 'test', staging: 'staging', production: 'production' },
    availableActions: [],
    ticket: null,
    activeAction: null,
    ready: true,
    missingLabels: [],
    history: [],
    ...fields,
  });

export const entryWith = (steps: string[], fields: Partial<DeploymentHistory> = {}): DeploymentHistory => ({
  id: steps.join(),
  kind: 'success',
  title: '反映',
  steps,
  note: null,
  createdAt: '2026-01-05T08:00:00.000Z',
  url: null,
  ...fields,
});

export const healthWith = (fields: Partial<OperationalHealth>): OperationalHealth =>
  operationalHealthSchema.parse({
    teamName: 'PelorinTeam',
    repository: 'tavinlab/pelorin',
    status: 'healthy',
    label: '正常',
    detail: '予定どおりです。',
    incidents: [],
    checkedAt: '2026-01-05T09:00:00.000Z',
    activeRuns: 0,
    lastProgressAt: null,
    deployment: { supported: true, pendingChanges: false, lastSuccessAt: null, failuresAfterSuccess: 0 },
    tests: { lastRunAt: null, activeRuns: 0, consecutiveFailures: 0 },
    ...fields,
  });

const watched = (state: CloudRunErrorsView['state'], report: object | null): CloudRunErrorsView =>
  cloudRunErrorsViewSchema.parse({
    projectKey: 'pelorin',
    environment: 'production',
    hours: 1,
    environments: [],
    state,
    setup: null,
    report,
  });

export const unwatched = (state: CloudRunErrorsView['state']) => watched(state, null);
export const withErrors = (total: number, truncated = false) =>
  watched('ok', {
    gcpProjectId: 'pelorin-pro',
    hours: 1,
    startTime: '',
    endTime: '',
    checkedAt: '',
    total,
    truncated,
    services: [],
    buckets: [],
    groups: [],
    consoleUrl: 'https://console.cloud.google.com/',
  });
