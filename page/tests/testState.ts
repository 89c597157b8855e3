import type { FindingIssue } from '#shared/board/finding';
import { projectKeyFor } from '#shared/core/registry';
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { IntegrationVmFleet } from '#shared/tests/fleet';
import type { Itv2Progress } from '#shared/tests/ledger';
import type {
  IntegrationLiveProgress,
  IntegrationProgress,
  IntegrationRunResult,
  IntegrationRunSummary,
  TestManifest,
} from '#shared/tests/records';
import type { CancelledRuns } from '#shared/tests/runRequests';

/** A run that this window started and whose end it awaits. */
export interface OwnRun {
  scopes: string[];
  /** Their names, in the same order. */
  scopeNames: string[];
  /** Null until the first report arrives. */
  progress: IntegrationProgress | null;
  /** Milliseconds since the epoch. */
  startedAt: number;
  teamName: string | null;
}

/** The settings hold the name of a project at first, and its key once people have changed to it. */
export const isRunOf = (run: OwnRun, teamName: string | null): boolean =>
  projectKeyFor(run.teamName ?? '') === projectKeyFor(teamName ?? '');

interface PendingCampaign {
  campaignId: string;
  /** The run that launches it, once known. */
  runUrl: string | null;
  /** Milliseconds since the epoch. */
  startedAt: number;
}

/** What the store holds of one project. Errors are texts for people; records by run go by request id. */
export interface ProjectData {
  manifest: TestManifest | null;
  manifestWarning: string | null;
  manifestError: string | null;
  /** The run history, newest first. */
  ghRuns: IntegrationRunSummary[];
  ghRunsLoaded: boolean;
  runsError: string | null;
  vmFleet: IntegrationVmFleet | null;
  vmFleetError: string | null;
  campaigns: IntegrationCampaign[];
  campaignsError: string | null;
  /** The verdict ledger; null also for a project that has none. */
  itv2: Itv2Progress | null;
  itv2Error: string | null;

  /** A campaign that was started and that the list does not hold yet. */
  pendingCampaign: PendingCampaign | null;
  /** A start, or a new beginning of the ledger, is on its way. */
  campaignStarting: boolean;
  campaignStartError: string | null;
  campaignStopping: boolean;
  /** The campaign whose stop was accepted, until the list shows it stopped. */
  stopRequestedCampaignId: string | null;
  campaignStopError: string | null;

  selectedRequestId: string | null;
  results: Record<string, IntegrationRunResult>;
  resultErrors: Record<string, string>;
  /** Null: the run has no progress to tell. No entry: not asked yet. */
  liveByRequest: Record<string, IntegrationLiveProgress | null>;
  cancelRequestedRunIds: Record<string, true>;
  cancelRunErrors: Record<string, string>;
  cancelAllRunsBusy: boolean;
  cancelAllRunsError: string | null;
  cancelAllRunsLast: CancelledRuns | null;

  /** By case id. */
  findingIssues: Record<string, FindingIssue>;
  findingIssuesLoaded: boolean;
}

export const emptyProject: ProjectData = {
  manifest: null,
  manifestWarning: null,
  manifestError: null,
  ghRuns: [],
  ghRunsLoaded: false,
  runsError: null,
  vmFleet: null,
  vmFleetError: null,
  campaigns: [],
  campaignsError: null,
  itv2: null,
  itv2Error: null,
  pendingCampaign: null,
  campaignStarting: false,
  campaignStartError: null,
  campaignStopping: false,
  stopRequestedCampaignId: null,
  campaignStopError: null,
  selectedRequestId: null,
  results: {},
  resultErrors: {},
  liveByRequest: {},
  cancelRequestedRunIds: {},
  cancelRunErrors: {},
  cancelAllRunsBusy: false,
  cancelAllRunsError: null,
  cancelAllRunsLast: null,
  findingIssues: {},
  findingIssuesLoaded: false,
};

/** What outlives a change of project. */
export interface WindowData {
  /** The project that the data is of. */
  dataTeamName: string | null;
  manifestLoading: boolean;
  runsLoading: boolean;
  vmFleetLoading: boolean;
  campaignsLoading: boolean;
  itv2Loading: boolean;
  /** By request id. */
  myRuns: Record<string, OwnRun>;
  lastRunError: string | null;
}

export const initialWindowData: WindowData = {
  dataTeamName: null,
  manifestLoading: false,
  runsLoading: false,
  vmFleetLoading: false,
  campaignsLoading: false,
  itv2Loading: false,
  myRuns: {},
  lastRunError: null,
};
