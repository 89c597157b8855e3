/*
 * Turns the sample texts into full tickets and puts them, with their blocking relations, into the
 * world's maps. `plantTickets` goes through the projects and hands each text to `plant`, which
 * resolves names to ids and has the history and links worked out. The world must already hold its
 * projects and people, because an unknown state, label or person throws. Planting also moves the
 * project's counters, so the order of tickets matters.
 */
import { AGENT_DISPLAY_NAME } from '#shared/board/board';
import { buildIssueDescription } from '#shared/board/issue';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { configuredRepositoryForTeam } from '#shared/core/registry';
import { executionLogPath } from './executions';
import { stableId } from './ids';
import { manyTickets } from './manyTickets';
import { otherTickets } from './sampleOthers';
import { pelorinTickets } from './samplePelorin';
import type { SampleTicket } from './sampleTicket';
import type { Person, Project, Ticket, World } from './world';

/**
 * Keyed by project key; a project without an entry gets no written tickets.
 */
const SAMPLES: Readonly<Record<string, readonly SampleTicket[]>> = {
  pelorin: pelorinTickets,
  ...otherTickets,
};

const UNIT_MS: Readonly<Record<string, number>> = { m: 60_000, h: 3_600_000, d: 86_400_000 };

/**
 * The order counts: `historyOf` takes the first so many names from this list.
 */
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

/**
 * Reads the number up to the unit letter: "3h" gives 3 * 3,600,000 = 10,800,000. An unknown letter
 * counts as 0, which means now.
 */
const msOf = (ago: string) => Number.parseFloat(ago) * (UNIT_MS[ago.slice(-1)] ?? 0);

/**
 * `bigBoard` is the total wanted for pelorin, so the written tickets are subtracted before more
 * are made. The clock is read once, which keeps all ages relative to the same moment.
 */
export function plantTickets(world: World, bigBoard: number) {
  const start = world.now().getTime();
  for (const project of world.projects.values()) {
    const written = SAMPLES[project.key] ?? [];
    const more = project.key === 'pelorin' ? manyTickets(bigBoard - written.length) : [];
    // Longest untouched first: `plant` raises `changeSeq` with each ticket, so the latest update
    // must come last to get the highest number.
    const samples = [...written, ...more].sort((a, b) => msOf(b.updated) - msOf(a.updated));
    for (const sample of samples) plant(world, project, sample, (ago) => new Date(start - msOf(ago)).toISOString());
    // The 0 covers a project without tickets, where the maximum of nothing would be -Infinity.
    project.lastNumber = Math.max(0, ...samples.map(({ number }) => number));
  }
}

/** Sample texts name things; a name that leads nowhere is a slip in them. */
function named<Entry extends { name: string }>(entries: readonly Entry[], name: string): Entry {
  const entry = entries.find((other) => other.name === name);
  if (!entry) throw new Error(`The sample project has no "${name}"`);
  return entry;
}

function personOf(world: World, loginId: string): Person {
  const person = world.people.get(stableId(`person ${loginId}`));
  if (!person) throw new Error(`There is no sample person "${loginId}"`);
  return person;
}

/**
 * Computed from key and number alone, so a parent or blocker can be referred to before it is
 * planted. Nothing checks that it exists.
 */
const ticketId = (project: Project, number: number) => stableId(`${project.key} ticket ${number}`);

function plant(world: World, project: Project, sample: SampleTicket, at: (ago: string) => string) {
  const id = ticketId(project, sample.number);
  const state = named(project.states, sample.state);
  const reporter = personOf(world, sample.reporter);
  const createdAt = at(sample.created);
  const updatedAt = at(sample.updated);
  // Worked out before the ticket is stored, because its `version` is the number of events.
  const events = historyOf(world, project, sample, createdAt, updatedAt);

  world.tickets.set(id, {
    id,
    projectKey: project.key,
    number: sample.number,
    title: sample.title,
    description: buildIssueDescription(reporter.displayName, sample.text ?? ''),
    stateId: state.id,
    priority: sample.priority ?? 0,
    labelIds: (sample.labels ?? []).map((name) => named(project.labels, name).id),
    assigneeId: sample.assignee ? personOf(world, sample.assignee).id : null,
    aiDelegated: sample.delegated ?? false,
    parentId: sample.parent ? ticketId(project, sample.parent) : null,
    creatorId: reporter.id,
    reporterName: reporter.displayName,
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
      authorId: author === 'agent' ? null : personOf(world, author).id,
      createdAt: at(ago),
    })),
    events,
    attachments: linksOf(project, sample, id).map(([title, url], index) => ({
      id: stableId(`${id} attachment ${index}`),
      kind: 'link',
      title,
      url,
    })),
  });

  for (const blocker of sample.waitsFor ?? []) {
    // The id names both tickets, so a blocker listed twice still gives one relation.
    const relationId = stableId(`${id} waits for ${blocker}`);
    world.relations.set(relationId, { id: relationId, blockedId: id, blockerId: ticketId(project, blocker) });
  }
}

/** Where an agent worked, it left its execution log and the pull request. */
function linksOf(project: Project, sample: SampleTicket, id: string): (readonly [title: string, url: string])[] {
  // Without a configured repository the pull request link is left out, even if the sample has a
  // number.
  const repository = configuredRepositoryForTeam(project.name);
  const hasRun = sample.delegated && !['課題発生', '未対応'].includes(sample.state);
  return [
    ...(hasRun ? [['実行ログ', `${PLATFORM_ORIGIN}${executionLogPath(id)}`] as const] : []),
    ...(sample.pullRequest && repository
      ? [[`PR #${sample.pullRequest}`, `https://github.com/${repository}/pull/${sample.pullRequest}`] as const]
      : []),
    ...(sample.attachments ?? []),
  ];
}

/** The changes of state that led a ticket to where it stands, spread evenly over its life. */
function historyOf(world: World, project: Project, sample: SampleTicket, createdAt: string, updatedAt: string) {
  const known = new Set(project.states.map(({ name }) => name));
  // レビュー中 has 3 steps before it: 課題発生, 未対応 and 実装中. A state missing from the table, such as 完了,
  // takes the whole road. States the project lacks are dropped here, but a path given by the
  // sample is used unchecked.
  const usual = ROAD.slice(0, STEPS_BEFORE[sample.state] ?? ROAD.length).filter((name) => known.has(name));
  // The present state is added here, so a sample's own `path` must stop before it.
  const path = [...(sample.path ?? usual), sample.state];
  const first = Date.parse(createdAt);
  // Four states over three days lie one day apart, with the last at `updatedAt`. The minimum of 1
  // avoids dividing by zero when there is just one state.
  const step = (Date.parse(updatedAt) - first) / Math.max(1, path.length - 1);
  const person = personOf(world, sample.assignee ?? sample.reporter);
  return path.map((state, index): Ticket['events'][number] => {
    // On the usual road the first two states are set by a person, and the agent takes over from
    // the third, 実装中.
    const byAgent = Boolean(sample.delegated) && index >= 2;
    return {
      seq: index + 1,
      type: index === 0 ? 'issue.created' : 'issue.changed',
      actorKind: byAgent ? 'agent' : 'human',
      actorName: byAgent ? (project.agent?.displayName ?? AGENT_DISPLAY_NAME) : person.displayName,
      payload: index === 0 ? { state } : { changes: { state: { from: path[index - 1], to: state } } },
      createdAt: new Date(first + step * index).toISOString(),
    };
  });
}
