import type { TeamLabel, WorkflowState } from '#shared/board/board';
import type { ApiTicketDetail } from '#shared/board/wire';
import { samplePeople } from './samplePeople';
import { sampleProjects } from './sampleProjects';
import { sampleTests, type TestUnit } from './sampleTests';
import { plantTickets } from './sampleTickets';

/** What the services share. A record here is what a real server would hold in its database. */
export interface World {
  now(): Date;
  people: Map<string, Person>;
  projects: Map<string, Project>;
  tickets: Map<string, Ticket>;
  relations: Map<string, Relation>;
  /** By the token's text. */
  tokens: Map<string, AccessToken>;
  /** The products under test, by project key. */
  tests: Readonly<Record<string, readonly TestUnit[]>>;
}

export interface Person {
  id: string;
  displayName: string;
  loginId: string;
  /** Null: this account has no password yet and works with a token only. */
  password: string | null;
  mustChangePassword: boolean;
  isSystemAdmin: boolean;
  avatarVersion: string | null;
}

export interface Project {
  key: string;
  prefix: string;
  name: string;
  description: string | null;
  states: WorkflowState[];
  labels: TeamLabel[];
  members: { personId: string; role: 'admin' | 'member' }[];
  /** Null where the server lists no agent. */
  agent: { id: string; displayName: string } | null;
  /** Counts every change of the project's tickets: a board read goes on from a position in it. */
  changeSeq: number;
  lastNumber: number;
}

type Comment = Omit<ApiTicketDetail['comments'][number], 'author'> & { authorId: string | null };

export interface Ticket {
  id: string;
  projectKey: string;
  number: number;
  title: string;
  description: string | null;
  stateId: string;
  priority: number;
  labelIds: string[];
  assigneeId: string | null;
  aiDelegated: boolean;
  parentId: string | null;
  creatorId: string | null;
  reporterName: string | null;
  version: number;
  changeSeq: number;
  createdAt: string;
  updatedAt: string;
  completedAt: string | null;
  canceledAt: string | null;
  deletedAt: string | null;
  comments: Comment[];
  events: ApiTicketDetail['events'];
  attachments: ApiTicketDetail['attachments'];
}

/** One ticket waits for another. */
interface Relation {
  id: string;
  blockedId: string;
  blockerId: string;
}

export interface AccessToken {
  id: string;
  token: string;
  personId: string;
  kind: 'mobile' | 'personal' | 'service';
  label: string | null;
  createdAt: string;
  lastUsedAt: string | null;
  expiresAt: string | null;
  revokedAt: string | null;
}

export interface WorldOptions {
  now?: () => Date;
  /** Fills the first project's board up to this many tickets. */
  bigBoard?: number;
}

export function createWorld({ now = () => new Date(), bigBoard = 0 }: WorldOptions): World {
  const world: World = {
    now,
    people: new Map(samplePeople.map((person) => [person.id, { ...person }])),
    projects: new Map(sampleProjects.map((project) => [project.key, structuredClone(project)])),
    tickets: new Map(),
    relations: new Map(),
    tokens: new Map(),
    tests: sampleTests(),
  };
  plantTickets(world, bigBoard);
  return world;
}
