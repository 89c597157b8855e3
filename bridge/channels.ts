/*
 * Declares the channels between page and service as two tables and derives their types and a list
 * of names from the rows. A request row joins a channel with the schema of its reply and a
 * function that folds the page method's arguments into one value; a push row joins a channel with
 * the schema of its payload. Requests run from page to service and bring a reply, pushes run the
 * other way and bring none. What a request sends is described by a TypeScript type alone, while
 * replies and payloads have schemas that exist at run time. Nothing is sent or registered here.
 */
import {
  accountResultSchema,
  type ChangePasswordInput,
  type LoginInput,
  loginResultSchema,
  logoutResultSchema,
  savedStatusSchema,
} from '#shared/accounts/login';
import {
  type BundleExportInput,
  bundleExportResultSchema,
  bundleImportResultSchema,
} from '#shared/accounts/setupBundle';
import {
  batchCreateResultSchema,
  type CreateLabelsInput,
  type CreateStatesInput,
  teamConfigResultSchema,
  type UpdateTeamInput,
  updateTeamResultSchema,
} from '#shared/accounts/teamConfig';
import {
  type SaveTeamProfileInput,
  teamProfileResultSchema,
  teamProfilesResultSchema,
} from '#shared/accounts/teamProfile';
import {
  type AddManagedUserInput,
  accessResultSchema,
  addUserResultSchema,
  type DeleteManagedUserInput,
  directoryResultSchema,
  type IssueManagedTokenInput,
  issuedTokenResultSchema,
  type ListManagedUsersInput,
  type ManagedTokenSaveInput,
  type ManagedTokensInput,
  type MembershipChange,
  managedTokensResultSchema,
  managementActionResultSchema,
  type RenameManagedUserInput,
  type ResetPasswordInput,
  type RevokeManagedTokenInput,
  type SetLoginIdInput,
  type SystemRoleChange,
  tokenSavedResultSchema,
} from '#shared/accounts/userManagement';
import {
  type CodexCredentialInput,
  type CodexReloginInput,
  cloudflareAccountUsageResultSchema,
  codexReloginResultSchema,
} from '#shared/agents/accounts';
import { type CodexOrderSaveInput, codexOrderResultSchema } from '#shared/agents/codexOrder';
import {
  claudeIdentityResultSchema,
  claudeUsageResultSchema,
  codexUsageResultSchema,
  sharedUsageResultSchema,
} from '#shared/agents/usage';
import {
  apiKeySaveResultSchema,
  boardFetchResultSchema,
  type CreateLabelInput,
  createLabelResultSchema,
  issueFormOptionsResultSchema,
  issueSearchResultSchema,
  type SearchIssuesInput,
  teamAgentResultSchema,
  teamsListResultSchema,
} from '#shared/board/board';
import { findingIssuesResultSchema } from '#shared/board/finding';
import {
  type AddBlockerInput,
  type AddCommentInput,
  type BulkUpdateIssuesInput,
  bulkUpdateResultSchema,
  type CreateIssueInput,
  createIssueResultSchema,
  issueDetailResultSchema,
  listUsersResultSchema,
  type MoveIssueInput,
  type UpdateIssueInput,
  type UploadFileInput,
  uploadFileResultSchema,
} from '#shared/board/issue';
import { mobileDeviceListResultSchema, mobilePairingResultSchema } from '#shared/companion/pairing';
import { type ApplyOrderInput, type OrderPlanInput, orderPlanResultSchema } from '#shared/compose/order';
import type { NotificationPayload } from '#shared/core/notification';
import { profileResultSchema } from '#shared/core/profile';
import { appSettingsSchema } from '#shared/core/settings';
import { ticketLinkResolveResultSchema } from '#shared/core/ticketLink';
import { releaseNotesSchema, updateStatusUnionSchema } from '#shared/core/updates';
import { costHistoryResultSchema } from '#shared/costs/costHistory';
import { costSnapshotResultSchema } from '#shared/costs/costSnapshot';
import { type FixedMonthlyCost, fixedMonthlyCostsResultSchema } from '#shared/costs/fixedMonthlyCost';
import { githubBillingResultSchema } from '#shared/costs/githubBilling';
import { usageDiagnosticsSchema } from '#shared/costs/usageDiagnostics';
import {
  type DecidePlanInput,
  planDecisionResultSchema,
  sharedPlanResultSchema,
  type TicketOfProject,
} from '#shared/implementation/plan';
import { type PrDiffInput, prDiffResultSchema } from '#shared/implementation/pullRequest';
import {
  type GenerateRescueInput,
  type PublishRescueInput,
  type RescueSubmission,
  rescuePreflightResultSchema,
  rescueSubmitResultSchema,
  sharedRescueResultSchema,
} from '#shared/implementation/rescue';
import { runLogResultSchema, runStatusResultSchema } from '#shared/implementation/run';
import { type CloudRunErrorsRequest, cloudRunErrorsResultSchema } from '#shared/incidents/cloudRunErrors';
import { type IncidentInvestigateInput, incidentInvestigateResultSchema } from '#shared/incidents/investigation';
import {
  type IncidentPrepareInput,
  type IncidentStartInput,
  type IncidentTicketInput,
  incidentPrepareResultSchema,
  incidentStartResultSchema,
  incidentTicketResultSchema,
} from '#shared/incidents/lane';
import { operationalHealthResultSchema } from '#shared/incidents/operationalHealth';
import { simpleResultSchema, z } from '#shared/lib/schema';
import {
  type CopyActionInput,
  collectionsResultSchema,
  copiesResultSchema,
  copyResultSchema,
  type GetCopyInput,
  type ListCollectionsInput,
  type NewCopyInput,
} from '#shared/maintenance/copies';
import { dataMaintenanceTargetsResultSchema, type ListRequestsInput } from '#shared/maintenance/environments';
import {
  type NewRequestInput,
  type RequestActionInput,
  requestResultSchema,
  requestsResultSchema,
} from '#shared/maintenance/requests';
import { type MeetingImportInput, meetingImportResultSchema } from '#shared/meetings/meetingImport';
import { type MeetingIssuesInput, meetingIssuesResultSchema } from '#shared/meetings/meetingIssues';
import {
  type DeploymentStartInput,
  deploymentStartResultSchema,
  deploymentStatusResultSchema,
} from '#shared/operations/deployment';
import {
  type HumanMergeInput,
  humanMergePreviewRedeployResultSchema,
  humanMergeRunResultSchema,
  humanMergeStatusResultSchema,
} from '#shared/operations/humanMerge';
import { type WorkflowControlActionInput, workflowControlResultSchema } from '#shared/operations/workflowControl';
import {
  integrationCampaignsResultSchema,
  type StartIntegrationCampaignInput,
  type StopIntegrationCampaignInput,
  startIntegrationCampaignResultSchema,
  stopIntegrationCampaignResultSchema,
} from '#shared/tests/campaigns';
import {
  type CaseEvidenceInput,
  caseDetailResultSchema,
  caseEvidenceResultSchema,
  type EvidenceFileInput,
  evidenceFileResultSchema,
  evidenceTraceResultSchema,
  saveEvidenceFileResultSchema,
} from '#shared/tests/evidence';
import { integrationVmFleetResultSchema } from '#shared/tests/fleet';
import { itv2ProgressResultSchema } from '#shared/tests/ledger';
import {
  integrationLiveResultSchema,
  integrationProgressSchema,
  integrationRunResultSchema,
  integrationRunsResultSchema,
  type RunIntegrationTestInput,
  testManifestResultSchema,
  testSpecResultSchema,
} from '#shared/tests/records';
import {
  type CancelAllIntegrationRunsInput,
  type CancelIntegrationRunInput,
  cancelAllIntegrationRunsResultSchema,
  cancelIntegrationRunResultSchema,
  type IntegrationRunRef,
  type ListRunsInput,
} from '#shared/tests/runRequests';
import { type MarkSpecOkInput, markSpecOkResultSchema } from '#shared/tests/specFix';
import { qaDataTargetsResultSchema } from '#shared/voice/environments';
import { type AskQuestionInput, qaAnswerResultSchema, qaProgressSchema } from '#shared/voice/questions';
import { type VoiceAskInput, voiceAnswerSentenceSchema, voiceAskResultSchema } from '#shared/voice/spokenAnswers';
import {
  type VoicevoxStyleInput,
  type VoicevoxSynthesizeInput,
  voicevoxStatusSchema,
  voicevoxSynthesizeResultSchema,
} from '#shared/voice/voicevox';

/**
 * Every way in which the page and the service process speak with each other. The page's methods, the
 * service's typed handlers and the check that each channel has exactly one handler are made from here.
 */

/** A method of the page: its channel, what comes back, and how its arguments become the one that is sent. */
const request = <Channel extends string, Reply extends z.ZodType, Arguments extends unknown[]>(
  channel: Channel,
  reply: Reply,
  argument: (...args: Arguments) => unknown,
) => ({ channel, reply, argument });

/**
 * Builds a row for the opposite direction, from service to page. At run time it merely puts its
 * two arguments into an object; its worth lies in the type parameters. Channel is inferred as the
 * literal, such as 'nav:command', and Payload as the exact schema. With plain string and z.ZodType
 * as parameter types, PushChannel would widen to string and PayloadOf could no longer tell one row
 * from another. There is no function for arguments as in a request row, because a push carries its
 * payload as one value.
 */
const push = <Channel extends string, Payload extends z.ZodType>(channel: Channel, payload: Payload) => ({
  channel,
  payload,
});

/**
 * For methods that take no arguments. Its empty parameter list lets request infer Arguments as an
 * empty tuple, so the row of resetApp, for instance, has an argument function that accepts
 * nothing. The result is undefined and not null or an empty object, which means that no argument
 * is sent at all. Whatever carries the call has to allow for that, since undefined has no form in
 * JSON. It holds no state, so one function serves many rows.
 */
const nothing = () => undefined;
/**
 * For methods whose single argument is sent as it is. The empty first call is there so that T can
 * be written by hand: TypeScript infers either all type arguments of a call or none, so naming the
 * input on request itself would mean spelling out the channel and the reply too. With
 * itself<string>() the row's function is (input: string) => string, and Arguments becomes a tuple
 * of one string. The value is handed on by reference, without a copy, and T is gone at run time,
 * so an input of another shape passes through unchanged.
 */
const itself =
  <T>() =>
  (input: T) =>
    input;

/**
 * The key is the page's method, the channel is the name that travels; either may be renamed alone,
 * but a channel must stand in one row, or ReplyOf would join the replies of both. Reply schemas
 * may be shared freely. A few rows shape their argument: fetchBoard('A') sends 'A', while
 * fetchBoard('A', { completedVisibleDays: 3 }) sends { teamName: 'A', completedVisibleDays: 3 },
 * so its handler must take both forms. The two methods with force send false when called without
 * it. Null is a proper reply for getSettings and takeTicketLink, and clearApiKey answers with
 * undefined.
 */
export const requests = {
  getSettings: request('settings:get', appSettingsSchema.nullable(), nothing),
  saveSettings: request('settings:save', appSettingsSchema, itself<z.input<typeof appSettingsSchema>>()),
  resetApp: request('app:reset', simpleResultSchema, nothing),
  getAppVersion: request('app:getVersion', z.string(), nothing),

  getProfile: request('profile:get', profileResultSchema, nothing),
  setProfileName: request('profile:name', profileResultSchema, itself<{ displayName: string }>()),
  chooseProfileAvatar: request('profile:chooseAvatar', profileResultSchema, nothing),
  removeProfileAvatar: request('profile:removeAvatar', profileResultSchema, nothing),

  getUpdateStatus: request('updater:getStatus', updateStatusUnionSchema, nothing),
  checkForUpdate: request('updater:check', simpleResultSchema, nothing),
  getReleaseNotes: request('updater:releaseNotes', releaseNotesSchema, nothing),
  installUpdate: request('updater:install', simpleResultSchema, nothing),

  takeTicketLink: request('ticketLink:take', z.string().nullable(), nothing),
  resolveTicketLink: request('ticketLink:resolve', ticketLinkResolveResultSchema, itself<string>()),

  notify: request('notify:show', simpleResultSchema, itself<NotificationPayload>()),
  copyText: request('clipboard:writeText', z.object({ ok: z.boolean() }), itself<string>()),

  getCodexUsage: request('codex:usage', codexUsageResultSchema, nothing),
  getClaudeUsage: request('claude:usage', claudeUsageResultSchema, nothing),
  getClaudeIdentity: request('claude:identity', claudeIdentityResultSchema, nothing),
  publishUsage: request('usage:publish', simpleResultSchema, nothing),
  getSharedUsage: request('usage:shared', sharedUsageResultSchema, nothing),
  getCodexOrder: request('ai:codexOrderGet', codexOrderResultSchema, nothing),
  saveCodexOrder: request('ai:codexOrderSave', codexOrderResultSchema, itself<CodexOrderSaveInput>()),
  getCloudflareAccountUsage: request('ai:cloudflareUsage', cloudflareAccountUsageResultSchema, nothing),
  reloginCodex: request('ai:codexRelogin', codexReloginResultSchema, itself<CodexReloginInput>()),
  registerCodexCredential: request(
    'ai:codexCredentialRegister',
    codexReloginResultSchema,
    itself<CodexCredentialInput>(),
  ),
  pickCodexCredentialFile: request('ai:codexCredentialPickFile', codexReloginResultSchema, itself<CodexReloginInput>()),
  refreshCloudflareAccountUsage: request('ai:cloudflareUsageRefresh', cloudflareAccountUsageResultSchema, nothing),
  getGithubBilling: request('billing:github', githubBillingResultSchema, nothing),

  fetchTestManifest: request('test:manifest', testManifestResultSchema, itself<string | null>()),
  fetchTestSpec: request('test:spec', testSpecResultSchema, itself<{ path: string; teamName: string | null }>()),
  runIntegrationTest: request('test:run', integrationRunResultSchema, itself<RunIntegrationTestInput>()),
  listTestRuns: request('test:runs', integrationRunsResultSchema, itself<ListRunsInput>()),
  listTestVms: request('test:vms', integrationVmFleetResultSchema, itself<string | null>()),
  cancelTestRun: request('test:cancelRun', cancelIntegrationRunResultSchema, itself<CancelIntegrationRunInput>()),
  cancelAllTestRuns: request(
    'test:cancelAllRuns',
    cancelAllIntegrationRunsResultSchema,
    itself<CancelAllIntegrationRunsInput>(),
  ),
  listTestCampaigns: request('test:campaigns', integrationCampaignsResultSchema, itself<string | null>()),
  getItv2Progress: request('test:itv2Progress', itv2ProgressResultSchema, itself<string | null>()),
  startTestCampaign: request(
    'test:startCampaign',
    startIntegrationCampaignResultSchema,
    itself<StartIntegrationCampaignInput>(),
  ),
  resetTestLedger: request(
    'test:resetTestLedger',
    startIntegrationCampaignResultSchema,
    itself<StartIntegrationCampaignInput>(),
  ),
  stopTestCampaign: request(
    'test:stopCampaign',
    stopIntegrationCampaignResultSchema,
    itself<StopIntegrationCampaignInput>(),
  ),
  fetchTestRunResult: request('test:runResult', integrationRunResultSchema, itself<IntegrationRunRef>()),
  fetchTestLive: request('test:live', integrationLiveResultSchema, itself<IntegrationRunRef>()),
  fetchCaseDetail: request('test:caseDetail', caseDetailResultSchema, itself<CaseEvidenceInput>()),
  fetchCaseEvidence: request('test:caseEvidence', caseEvidenceResultSchema, itself<CaseEvidenceInput>()),
  fetchEvidenceFile: request('test:evidenceFile', evidenceFileResultSchema, itself<EvidenceFileInput>()),
  fetchEvidenceTrace: request('test:evidenceTrace', evidenceTraceResultSchema, itself<EvidenceFileInput>()),
  saveEvidenceFile: request('test:saveEvidenceFile', saveEvidenceFileResultSchema, itself<EvidenceFileInput>()),
  markSpecOk: request('test:markSpecOk', markSpecOkResultSchema, itself<MarkSpecOkInput>()),

  ghTokenStatus: request('ghToken:status', savedStatusSchema, nothing),
  saveGhToken: request('ghToken:save', simpleResultSchema, itself<string>()),
  importGhTokenFromCli: request('ghToken:importFromCli', simpleResultSchema, nothing),

  apiKeyStatus: request('apiKey:status', savedStatusSchema, nothing),
  saveApiKey: request('apiKey:save', apiKeySaveResultSchema, itself<string>()),
  clearApiKey: request('apiKey:clear', z.undefined(), nothing),

  fetchBoard: request(
    'board:fetch',
    boardFetchResultSchema,
    (teamName: string, options?: { completedVisibleDays?: number }) => (options ? { teamName, ...options } : teamName),
  ),
  deleteIssue: request('issue:delete', simpleResultSchema, itself<string>()),
  searchIssues: request('issues:search', issueSearchResultSchema, itself<SearchIssuesInput>()),
  fetchTeamAgent: request('linear:teamAgent', teamAgentResultSchema, itself<string>()),
  listFindingIssues: request('issues:findings', findingIssuesResultSchema, itself<string>()),
  createLabel: request('label:create', createLabelResultSchema, itself<CreateLabelInput>()),
  listTeams: request('teams:list', teamsListResultSchema, nothing),
  fetchIssueFormOptions: request('issueForm:options', issueFormOptionsResultSchema, itself<string>()),
  bulkUpdateIssues: request('issue:bulkUpdate', bulkUpdateResultSchema, itself<BulkUpdateIssuesInput>()),
  updateIssue: request('issue:update', simpleResultSchema, itself<UpdateIssueInput>()),
  uploadFile: request('file:upload', uploadFileResultSchema, itself<UploadFileInput>()),
  fetchIssueDetail: request('issue:detail', issueDetailResultSchema, itself<string>()),
  listUsers: request('users:list', listUsersResultSchema, nothing),
  addBlocker: request('issue:addBlocker', simpleResultSchema, itself<AddBlockerInput>()),
  removeBlocker: request('issue:removeBlocker', simpleResultSchema, itself<string>()),
  addComment: request('issue:comment', simpleResultSchema, itself<AddCommentInput>()),
  moveIssue: request('issue:move', simpleResultSchema, itself<MoveIssueInput>()),
  createIssue: request('issue:create', createIssueResultSchema, itself<CreateIssueInput>()),

  fetchOrderPlan: request('order:plan', orderPlanResultSchema, itself<OrderPlanInput>()),
  applyOrder: request('order:apply', simpleResultSchema, itself<ApplyOrderInput>()),

  fetchRunStatus: request('actions:runStatus', runStatusResultSchema, itself<string>()),
  fetchRunLog: request('actions:runLog', runLogResultSchema, itself<string>()),
  fetchPrDiff: request('actions:prDiff', prDiffResultSchema, itself<PrDiffInput>()),
  getSharedPlan: request('plan:shared', sharedPlanResultSchema, itself<TicketOfProject>()),
  decidePlan: request('plan:decide', planDecisionResultSchema, itself<DecidePlanInput>()),
  publishRescue: request('rescue:publish', simpleResultSchema, itself<PublishRescueInput>()),
  getSharedRescue: request('rescue:shared', sharedRescueResultSchema, itself<TicketOfProject>()),
  generateCloudflareRescue: request(
    'rescue:generateCloudflare',
    sharedRescueResultSchema,
    itself<GenerateRescueInput>(),
  ),
  prepareRescueResume: request('rescue:preflight', rescuePreflightResultSchema, itself<string>()),
  submitRescueResume: request('rescue:submit', rescueSubmitResultSchema, itself<RescueSubmission>()),
  resumeImplementation: request('rescue:resume', simpleResultSchema, itself<string>()),

  login: request('auth:login', loginResultSchema, itself<LoginInput>()),
  getAccount: request('auth:account', accountResultSchema, nothing),
  changePassword: request('auth:password', loginResultSchema, itself<ChangePasswordInput>()),
  logout: request('auth:logout', logoutResultSchema, nothing),
  authStatus: request('auth:status', savedStatusSchema, nothing),

  getUserManagementAccess: request('userManagement:access', accessResultSchema, nothing),
  listManagedUsers: request('userManagement:list', directoryResultSchema, itself<ListManagedUsersInput>()),
  addManagedUser: request('userManagement:add', addUserResultSchema, itself<AddManagedUserInput>()),
  renameManagedUser: request('userManagement:rename', managementActionResultSchema, itself<RenameManagedUserInput>()),
  deleteManagedUser: request('userManagement:delete', managementActionResultSchema, itself<DeleteManagedUserInput>()),
  resetManagedUserPassword: request(
    'userManagement:password',
    managementActionResultSchema,
    itself<ResetPasswordInput>(),
  ),
  setManagedUserLoginId: request('userManagement:identity', managementActionResultSchema, itself<SetLoginIdInput>()),
  setManagedUserMembership: request(
    'userManagement:membership',
    managementActionResultSchema,
    itself<MembershipChange>(),
  ),
  setManagedUserSystemRole: request(
    'userManagement:systemRole',
    managementActionResultSchema,
    itself<SystemRoleChange>(),
  ),
  listManagedUserTokens: request('userManagement:tokens', managedTokensResultSchema, itself<ManagedTokensInput>()),
  issueManagedUserToken: request('userManagement:issue', issuedTokenResultSchema, itself<IssueManagedTokenInput>()),
  revokeManagedUserToken: request(
    'userManagement:revoke',
    managementActionResultSchema,
    itself<RevokeManagedTokenInput>(),
  ),
  saveManagedUserToken: request('userManagement:saveToken', tokenSavedResultSchema, itself<ManagedTokenSaveInput>()),

  fetchTeamConfig: request('team:config', teamConfigResultSchema, itself<string>()),
  createTeamStates: request('team:createStates', batchCreateResultSchema, itself<CreateStatesInput>()),
  createTeamLabels: request('team:createLabels', batchCreateResultSchema, itself<CreateLabelsInput>()),
  deleteGitAutomation: request('team:deleteGitAutomation', simpleResultSchema, itself<string>()),
  updateTeam: request('team:update', updateTeamResultSchema, itself<UpdateTeamInput>()),
  fetchTeamProfile: request('team:profile', teamProfileResultSchema, itself<string>()),
  fetchTeamProfiles: request('team:profiles', teamProfilesResultSchema, nothing),
  saveTeamProfile: request('team:saveProfile', teamProfileResultSchema, itself<SaveTeamProfileInput>()),

  exportBundle: request('bundle:export', bundleExportResultSchema, itself<BundleExportInput>()),
  importBundle: request('bundle:import', bundleImportResultSchema, nothing),

  createMobilePairing: request('mobilePairing:create', mobilePairingResultSchema, nothing),
  cancelMobilePairing: request('mobilePairing:cancel', simpleResultSchema, nothing),
  listMobileDevices: request('mobilePairing:listDevices', mobileDeviceListResultSchema, nothing),
  revokeMobileDevice: request('mobilePairing:revokeDevice', simpleResultSchema, itself<string>()),

  getCostSnapshot: request('cost:snapshot', costSnapshotResultSchema, nothing),
  getCostHistory: request('cost:history', costHistoryResultSchema, nothing),
  getUsageDiagnostics: request('diagnostics:usageSummary', usageDiagnosticsSchema, nothing),
  getSharedFixedMonthlyCosts: request('cost:fixed-monthly:get', fixedMonthlyCostsResultSchema, nothing),
  saveSharedFixedMonthlyCosts: request(
    'cost:fixed-monthly:save',
    fixedMonthlyCostsResultSchema,
    itself<readonly FixedMonthlyCost[]>(),
  ),

  getWorkflowControl: request('workflowControl:get', workflowControlResultSchema, itself<string>()),
  setWorkflowControl: request('workflowControl:set', workflowControlResultSchema, itself<WorkflowControlActionInput>()),

  getDeploymentStatus: request('deploy:status', deploymentStatusResultSchema, itself<string>()),
  startDeployment: request('deploy:start', deploymentStartResultSchema, itself<DeploymentStartInput>()),

  fetchHumanMergeStatus: request('humanMerge:status', humanMergeStatusResultSchema, itself<HumanMergeInput>()),
  runHumanMerge: request('humanMerge:run', humanMergeRunResultSchema, itself<HumanMergeInput>()),
  redeployHumanMergePreview: request(
    'humanMerge:redeployPreview',
    humanMergePreviewRedeployResultSchema,
    itself<HumanMergeInput>(),
  ),

  getOperationalHealth: request('operations:health', operationalHealthResultSchema, itself<string>()),
  getCloudRunErrors: request('monitor:cloudRunErrors', cloudRunErrorsResultSchema, itself<CloudRunErrorsRequest>()),

  investigateIncident: request(
    'incident:investigate',
    incidentInvestigateResultSchema,
    itself<IncidentInvestigateInput>(),
  ),
  prepareIncident: request('incident:prepare', incidentPrepareResultSchema, itself<IncidentPrepareInput>()),
  startIncident: request('incident:start', incidentStartResultSchema, itself<IncidentStartInput>()),
  createIncidentTicket: request('incident:createTicket', incidentTicketResultSchema, itself<IncidentTicketInput>()),

  fetchMeetingIssues: request('meetingImport:issues', meetingIssuesResultSchema, itself<MeetingIssuesInput>()),
  importMeetingIssues: request('meetingImport:create', meetingImportResultSchema, itself<MeetingImportInput>()),

  voicevoxStatus: request('voicevox:status', voicevoxStatusSchema, nothing),
  voicevoxChooseFolder: request('voicevox:chooseFolder', voicevoxStatusSchema, nothing),
  voicevoxSetStyle: request('voicevox:setStyle', voicevoxStatusSchema, itself<VoicevoxStyleInput>()),
  voicevoxSynthesize: request('voicevox:synthesize', voicevoxSynthesizeResultSchema, itself<VoicevoxSynthesizeInput>()),
  voiceAsk: request('voice:ask', voiceAskResultSchema, itself<VoiceAskInput>()),

  fetchDataMaintenanceTargets: request(
    'dataMaintenance:targets',
    dataMaintenanceTargetsResultSchema,
    (force = false) => force as boolean,
  ),
  listDataMaintenanceRequests: request('dataMaintenance:list', requestsResultSchema, itself<ListRequestsInput>()),
  createDataMaintenanceRequest: request('dataMaintenance:create', requestResultSchema, itself<NewRequestInput>()),
  previewDataMaintenanceRequest: request('dataMaintenance:preview', requestResultSchema, itself<RequestActionInput>()),
  applyDataMaintenanceRequest: request('dataMaintenance:apply', requestResultSchema, itself<RequestActionInput>()),
  rollbackDataMaintenanceRequest: request(
    'dataMaintenance:rollback',
    requestResultSchema,
    itself<RequestActionInput>(),
  ),
  listDataCopyCollections: request('dataCopy:collections', collectionsResultSchema, itself<ListCollectionsInput>()),
  listDataCopies: request('dataCopy:list', copiesResultSchema, itself<ListRequestsInput>()),
  getDataCopy: request('dataCopy:get', copyResultSchema, itself<GetCopyInput>()),
  createDataCopy: request('dataCopy:create', copyResultSchema, itself<NewCopyInput>()),
  previewDataCopy: request('dataCopy:preview', copyResultSchema, itself<CopyActionInput>()),
  applyDataCopy: request('dataCopy:apply', copyResultSchema, itself<CopyActionInput>()),
  rollbackDataCopy: request('dataCopy:rollback', copyResultSchema, itself<CopyActionInput>()),

  fetchQaDataTargets: request('qa:dataTargets', qaDataTargetsResultSchema, (force = false) => force as boolean),
  askQuestion: request('qa:ask', qaAnswerResultSchema, itself<AskQuestionInput>()),
} as const;

/**
 * The key is the method with which the page subscribes: onNavCommand takes a listener and gives
 * back a function that removes just that one. A payload outside the schema does not reach
 * listeners, so a third navigation word has to be added to the enum before it can be heard. Where
 * the schema is z.undefined(), the push is a bare signal and carries no data; onTicketLink tells
 * that a link is there, but not which one. Questions and incidents share a progress schema yet
 * have channels of their own, so listeners of one do not hear the other.
 */
export const pushes = {
  onUpdateStatus: push('updater:status', updateStatusUnionSchema),
  onNavCommand: push('nav:command', z.enum(['back', 'forward'])),
  onNotificationClick: push('notification:clicked', z.string()),
  onMobilePairingClaimed: push('mobilePairing:claimed', z.undefined()),
  onQaProgress: push('qa:progress', qaProgressSchema),
  onIncidentProgress: push('incident:progress', qaProgressSchema),
  onVoiceAnswerSentence: push('voice:answer-sentence', voiceAnswerSentenceSchema),
  onTestProgress: push('test:progress', integrationProgressSchema),
  onTicketLink: push('ticketLink:available', z.undefined()),
} as const;

/**
 * Taken from the value, so that the table stays the single place to edit. The table has no type
 * annotation for the same reason: one such as Record<string, ...> would replace the rows' own
 * types by a common one, and with it the method names, the literal channels and the exact schemas
 * would be lost to the types below. Indexed with its own keys, it gives the union of all rows,
 * from which a channel or a reply can be picked.
 */
type Requests = typeof requests;
/**
 * Kept apart from Requests because the two kinds of row differ: these have a payload where the
 * others have a reply and an argument function. A joint type would let a push channel stand where
 * a handler's channel is expected, and the lookup of 'reply' or 'payload' on the union of rows
 * would no longer compile.
 */
type Pushes = typeof pushes;

/**
 * Indexing with all keys gives the union of the rows, and 'channel' then picks the union of their
 * literal names: from getSettings and resetApp alone it would be 'settings:get' | 'app:reset'. A
 * misspelt channel is therefore an error when compiling and not a call that finds no handler. A
 * new row widens the union by itself; when a row is removed or its channel renamed, code that is
 * typed with this union and still uses the old name stops compiling, which shows where to follow.
 */
export type RequestChannel = Requests[keyof Requests]['channel'];
/**
 * Made in the same way from the pushes. Some names lie close together across the two tables:
 * 'updater:status' is a push, while 'updater:getStatus' is a request that the page makes, and both
 * carry the same schema. As the unions are separate, the compiler refuses one in the place of the
 * other, which a plain string would let through.
 */
export type PushChannel = Pushes[keyof Pushes]['channel'];

/** What a handler of the channel answers, before the page fills in defaults. */
export type ReplyOf<Channel extends RequestChannel> = z.input<
  Extract<Requests[keyof Requests], { channel: Channel }>['reply']
>;
/**
 * Extract keeps the row whose channel is the given literal, and z.input reads the type its schema
 * accepts: 'back' | 'forward' for 'nav:command', a string for 'notification:clicked', undefined
 * for 'ticketLink:available'. It is the side before parsing, so a sender may leave out a field for
 * which the schema has a default, while a listener that gets the parsed value finds it filled.
 * Given a union of channels it yields the union of their payloads and no longer ties each payload
 * to its channel, so a generic sender should keep Channel as a type parameter.
 */
export type PayloadOf<Channel extends PushChannel> = z.input<
  Extract<Pushes[keyof Pushes], { channel: Channel }>['payload']
>;

/**
 * The types above vanish at run time, so a check that compares handlers with channels needs this
 * list of real strings. It is built once, when the module loads, and has to stand below the table,
 * as a const cannot be read before its line has run. Object.values keeps the order of the rows, so
 * it begins with 'settings:get', 'settings:save', 'app:reset'. A channel written in two rows would
 * appear twice, since nothing is filtered. Pushes are left out: they have listeners and no
 * handlers. Importers share this one array, so sorting it in place would reorder it for the others
 * as well.
 */
export const requestChannels: RequestChannel[] = Object.values(requests).map((row) => row.channel);
