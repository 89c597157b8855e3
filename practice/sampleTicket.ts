/** A ticket as the sample texts write it. People are named by login ID, "agent" is the project's agent. */
export interface SampleTicket {
  number: number;
  title: string;
  state: string;
  /** How long ago, such as "12d", "3h" or "5m". */
  created: string;
  updated: string;
  reporter: string;
  text?: string;
  priority?: number;
  labels?: readonly string[];
  assignee?: string;
  delegated?: boolean;
  parent?: number;
  waitsFor?: readonly number[];
  comments?: readonly (readonly [author: string, ago: string, body: string])[];
  attachments?: readonly (readonly [title: string, url: string])[];
  pullRequest?: number;
  /** The states it went through, where they are not the usual ones. */
  path?: readonly string[];
}

type Row = readonly [
  number: number,
  title: string,
  state: string,
  created: string,
  updated: string,
  reporter: string,
  labels?: readonly string[],
  assignee?: string,
];

/** Tickets that say all in their title. Where nobody is in charge, the agent is. */
export const briefly = (rows: readonly Row[]): SampleTicket[] =>
  rows.map(([number, title, state, created, updated, reporter, labels = [], assignee]) => ({
    number,
    title,
    state,
    created,
    updated,
    reporter,
    labels,
    priority: number % 5,
    ...(assignee ? { assignee } : { delegated: true }),
    ...(state === '完了' && { pullRequest: 1300 + number }),
  }));
