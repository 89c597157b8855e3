/*
 * Gathers the service makers in one ordered list and turns them into services over a single world,
 * through which they share state. The order counts: the router tries routes in this order and
 * takes the first whose method, host and path match. When no route matches, the server refuses in
 * the form of the first service listed for that host.
 */
import { accounts } from './accounts';
import { claudeAccounts, codexSignIn, codexTokens } from './agentLogins';
import { automation } from './automation';
import { cloudRunErrors } from './cloudRunErrors';
import { cloudMonitoring, githubBilling, platformCosts } from './costs';
import { dataMaintenance } from './dataMaintenance';
import { deploys } from './deploys';
import { executions } from './executions';
import { attachments, files } from './files';
import { github } from './github';
import { githubAutomation } from './githubAutomation';
import { implementation } from './implementation';
import { githubIncidents, incidents } from './incidents';
import { login } from './login';
import { meetings } from './meetings';
import { operationalHealth } from './operationalHealth';
import { profile } from './profile';
import { projects } from './projects';
import { questions } from './questions';
import type { MakeService } from './service';
import { sharedStore } from './sharedStore';
import { testCentre } from './testCentre';
import { tickets } from './tickets';
import { updates } from './updates';
import { userManagement } from './userManagement';
import type { World } from './world';

/** Every outside service that the practice platform stands in for. A new one is its own file and a line here. */
const SERVICES: readonly MakeService[] = [
  login,
  profile,
  userManagement,
  projects,
  tickets,
  files,
  attachments,
  executions,
  implementation,
  incidents,
  cloudRunErrors,
  operationalHealth,
  meetings,
  sharedStore,
  platformCosts,
  automation,
  deploys,
  questions,
  dataMaintenance,
  testCentre,
  accounts,
  claudeAccounts,
  codexSignIn,
  codexTokens,
  github,
  githubAutomation,
  githubIncidents,
  githubBilling,
  cloudMonitoring,
  updates,
];

/**
 * Each call runs the makers anew, so what a maker keeps in its own closure, such as the orders in
 * `sharedStore`, starts afresh with every practice server.
 */
export const makeServices = (world: World) => SERVICES.map((make) => make(world));
