import type { ReactNode } from 'react';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import type { TicketRecord } from './recordTicket';
import type { Reports } from './reports';

/** Where the work is done, and how its outcome reaches people. */
export interface WorkspaceContext {
  teamName: string;
  /** The platform's key; null when it does not maintain the project. */
  projectKey: string | null;
  environment: DataMaintenanceEnvironment | null;
  /** Something is being done, and its target must stay as it is. */
  locked: boolean;
  reports: Reports;
  openTicketFor(record: TicketRecord): void;
}

/** One of the page's two ways to change data. */
export interface Workspace {
  heading: string;
  note: string;
  /** The request or copy that is shown; null while a new one is being written. */
  shown: { id: string; isDone: boolean; leave(): void } | null;
  /** Why the request or copy that was shown is not there any more, when the list could not be read again. */
  missingBecause: string | null;
  content: ReactNode;
  historyCount: number;
  /** What was done before. `close` puts it away. */
  history(close: () => void): ReactNode;
}
