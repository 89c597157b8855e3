import { requestChannels } from '#bridge/channels';
import { checkAllBound } from '#bridge/service';
import { desktop } from '#desktop';
import {
  registerBundleHandlers,
  registerPasswordAuthHandlers,
  registerTeamConfigHandlers,
  registerUserManagementHandlers,
} from './accounts';
import { fetchIssueByIdentifier, registerLinearHandlers } from './board';
import {
  cancelMobilePairingBeforeQuit,
  ensureMobileCompanionRuntime,
  registerMobilePairingHandlers,
  stopMobileCompanionRuntime,
} from './companion';
import { registerOrderHandlers } from './compose';
import {
  installAppMenu,
  mainWindow,
  registerClipboardHandler,
  registerNotificationHandler,
  registerProfileHandlers,
  registerSettingsHandlers,
  registerTicketLinkHandlers,
  registerUpdaterHandlers,
  startUpdateChecks,
} from './core';
import { registerCostHandlers } from './costs';
import { registerIncidentHandlers } from './incidents';
import { registerDataMaintenanceHandlers } from './maintenance';
import { registerMeetingImportHandlers } from './meetings';
import { registerDeployHandlers, registerHumanMergeHandlers, registerWorkflowControlHandlers } from './operations';
import { registerQaHandlers } from './qaHandlers';
import { registerVoicevoxHandlers } from './voice';

/** The service, with every channel bound before its page can ask. */
export async function start(): Promise<void> {
  installAppMenu();
  registerChannels();
  // Elsewhere than on macOS a console without a window is of no use.
  desktop.app.onAllWindowsClosed(() => {
    if (process.platform !== 'darwin') desktop.app.quit();
  });
  desktop.app.onActivate(() => void mainWindow().catch(console.error));
  await mainWindow();
  startUpdateChecks();
  // Without it the console works all the same, and the next pairing tries again.
  ensureMobileCompanionRuntime().catch(console.error);
  desktop.app.beforeQuit(stopMobileCompanionRuntime);
  desktop.app.beforeQuit(cancelMobilePairingBeforeQuit);
  // From here on a mistake in one request must not take the window, and what is typed in it, along.
  process.on('uncaughtException', console.error);
}

function registerChannels(): void {
  registerNotificationHandler();
  registerClipboardHandler();
  registerSettingsHandlers();
  registerLinearHandlers();
  registerTeamConfigHandlers();
  registerQaHandlers();
  registerBundleHandlers();
  registerUserManagementHandlers();
  registerPasswordAuthHandlers();
  registerProfileHandlers();
  registerMobilePairingHandlers();
  registerOrderHandlers();
  registerCostHandlers();
  registerWorkflowControlHandlers();
  registerDeployHandlers();
  registerIncidentHandlers();
  registerMeetingImportHandlers();
  registerHumanMergeHandlers();
  registerVoicevoxHandlers();
  registerDataMaintenanceHandlers();
  registerUpdaterHandlers();
  registerTicketLinkHandlers(mainWindow, fetchIssueByIdentifier);
  checkAllBound(requestChannels);
}
