import { AGENT_DISPLAY_NAME } from '#shared/board/board';
import { buildIssueDescription } from '#shared/board/issue';
import { stableId } from './ids';
import { manyTickets } from './manyTickets';
import { pelorinTickets } from './samplePelorin';
import type { Project, Ticket, World } from './world';

/** A ticket as the sample texts write it. People are named by login ID, "agent" is the project's agent. */
export interface SampleTicket {
  number: number;
  title: string;
  state: string;
  /** How long ago, such as "12d", "3h" or "5m". */
  created: string;
  updated: string;
  text?: string;
  reporter?: string;
  priority?: number;
  labels?: readonly string[];
  assignee?: string;
  delegated?: boolean;
  parent?: number;
  waitsFor?: readonly number[];
  comments?: readonly (readonly [author: string, ago: string, body: string])[];
  attachments?: readonly (readonly [title: string, url: string])[];
  /** The states it went through, where they are not the usual ones. */
  path?: readonly string[];
}

const SAMPLES: Readonly<Record<string, readonly SampleTicket[]>> = {
  pelorin: pelorinTickets,
};

const UNIT_MS: Readonly<Record<string, number>> = { m: 60_000, h: 3_600_000, d: 86_400_000 };

const ROAD = ['課題発生', '未対応', '実装中', 'レビュー中', '検証中'];
/** How far a ticket usually went along the road before it reached a state. */
const STEPS_BEFORE: Readonly<Record<string, number>> = {
  課題発生: 0,
  Duplicate: 1,
  未対応: 1,
  キャンセル: 2,
  実装中: 2,
  テスト中: 2,
  テストNG: 2,
  要人間対応: 3,
  レビュー中: 3,
  検証中: 4,
};

const msOf = (ago: string) => Number.parseFloat(ago) * (UNIT_MS[ago.slice(-1)] ?? 0);

export function plantTickets(world: World, bigBoard: number) {
  const start = world.now().getTime();
  for (const project of world.projects.values()) {
    const written = SAMPLES[project.key] ?? [];
    const more = project.key === 'pelorin' ? manyTickets(bigBoard - written.length) : [];
    const samples = [...written, ...more].sort((a, b) => msOf(b.updated) - msOf(a.updated));
    for (const sample of samples) plant(world, project, sample, (ago) => new Date(start - msOf(ago)).toISOString());
    project.lastNumber = Math.max(0, ...samples.map(({ number }) => number));
  }
}

const ticketId = (project: Project, number: number) => stableId(`${project.key} ticket ${number}`);

function plant(world: World, project: Project, sample: SampleTicket, at: (ago: string) => string) {
  const id = ticketId(project, sample.number);
  const state = project.states.find(({ name }) => name === sample.state);
  if (!state) throw new Error(`${project.key} ${sample.number}: no state ${sample.state}`);
  const personId = (loginId: string | undefined) => (loginId ? stableId(`person ${loginId}`) : null);
  const reporter = sample.reporter ? world.people.get(stableId(`person ${sample.reporter}`)) : undefined;
  const createdAt = at(sample.created);
  const updatedAt = at(sample.updated);
  const events = historyOf(world, project, sample, createdAt, updatedAt);

  world.tickets.set(id, {
    id,
    projectKey: project.key,
    number: sample.number,
    title: sample.title,
    description: reporter
      ? buildIssueDescription(reporter.displayName, sample.text ?? '')
      : (sample.text?.trim() ?? null),
    stateId: state.id,
    priority: sample.priority ?? 0,
    labelIds: (sample.labels ?? []).map((name) => {
      const label = project.labels.find((entry) => entry.name === name);
      if (!label) throw new Error(`${project.key} ${sample.number}: no label ${name}`);
      return label.id;
    }),
    assigneeId: personId(sample.assignee),
    aiDelegated: sample.delegated ?? false,
    parentId: sample.parent ? ticketId(project, sample.parent) : null,
    creatorId: personId(sample.reporter),
    reporterName: reporter?.displayName ?? null,
    version: events.length,
    changeSeq: ++project.changeSeq,
    createdAt,
    updatedAt,
    completedAt: state.type === 'completed' ? updatedAt : null,
    canceledAt: state.type === 'canceled' ? updatedAt : null,
    deletedAt: null,
    comments: (sample.comments ?? []).map(([author, ago, body], index) => ({
      id: stableId(`${id} comment ${index}`),
      body: body.trim(),
      kind: 'comment',
      actorKind: author === 'agent' ? 'agent' : 'human',
      authorId: author === 'agent' ? null : personId(author),
      createdAt: at(ago),
    })),
    events,
    attachments: (sample.attachments ?? []).map(([title, url], index) => ({
      id: stableId(`${id} attachment ${index}`),
      kind: 'link',
      title,
      url,
    })),
  });

  for (const blocker of sample.waitsFor ?? []) {
    const relationId = stableId(`${id} waits for ${blocker}`);
    world.relations.set(relationId, { id: relationId, blockedId: id, blockerId: ticketId(project, blocker) });
  }
}

/** The changes of state that led a ticket to where it stands, spread evenly over its life. */
function historyOf(world: World, project: Project, sample: SampleTicket, createdAt: string, updatedAt: string) {
  const known = new Set(project.states.map(({ name }) => name));
  const usual = ROAD.slice(0, STEPS_BEFORE[sample.state] ?? ROAD.length).filter((name) => known.has(name));
  const path = [...(sample.path ?? usual), sample.state];
  const first = Date.parse(createdAt);
  const step = (Date.parse(updatedAt) - first) / Math.max(1, path.length - 1);
  const person = world.people.get(stableId(`person ${sample.assignee ?? sample.reporter}`));
  return path.map((state, index): Ticket['events'][number] => {
    const byAgent = Boolean(sample.delegated) && index >= 2;
    return {
      seq: index + 1,
      type: index === 0 ? 'issue.created' : 'issue.changed',
      actorKind: byAgent ? 'agent' : 'human',
      actorName: byAgent ? (project.agent?.displayName ?? AGENT_DISPLAY_NAME) : (person?.displayName ?? null),
      payload: index === 0 ? { state } : { changes: { state: { from: path[index - 1], to: state } } },
      createdAt: new Date(first + step * index).toISOString(),
    };
  });
}
