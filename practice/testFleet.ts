/*
 * Shows the work under way as a fleet of busy machines, computed anew on each call. fleet joins
 * one machine for each unit that still has a case to judge in a running run with one for each
 * delegated ticket in a state listed in JOBS, up to AGENT_CAPACITY. The test side reads
 * run.findings, so it is only as current as the last advance of the TestedProject.
 */
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import type { z } from '#shared/lib/schema';
import type { integrationVmFleetSchema, integrationVmSchema } from '#shared/tests/fleet';
import { executionLogPath } from './executions';
import { labelOf, runUrlOf } from './testRecords';
import { keyOf, TEST_MACHINES, type TestedProject } from './testRuns';
import { identifierOf } from './tickets';
import type { Ticket, World } from './world';

const AGENT_CAPACITY = 8;
/** What the machine of a ticket is doing, by the ticket's state. */
const JOBS: Readonly<Record<string, string>> = {
  実装中: 'implement',
  レビュー中: 'review',
  検証中: 'verify',
  テスト中: 'verify',
};

type Machine = z.input<typeof integrationVmSchema>;

/**
 * The pools have separate id ranges: number 3 is 103 for integration and 903 for agent.
 */
const machine = (pool: 'integration' | 'agent', number: number, job: Machine['job']): Machine => ({
  id: (pool === 'agent' ? 900 : 100) + number,
  name: `sandbox-${pool === 'agent' ? 'agent' : 'test'}-${number}`,
  number,
  pool,
  os: 'Linux',
  state: 'busy',
  labels: ['cloudflare', pool],
  job,
});

function testMachines(tested: TestedProject): Machine[] {
  const underway = tested.runs
    .filter((run) => tested.statusOf(run) === 'in_progress')
    .flatMap((run) =>
      run.units.flatMap(({ unit, cases }) => {
        // The first case without a finding is the one at work. A unit that is through gets no
        // machine, even while longer units keep the run going.
        const next = cases.find((entry) => !run.findings.has(keyOf(unit, entry)));
        return next ? [{ run, name: `${unit.name}: ${next.name}` }] : [];
      }),
    );
  // The index runs on over all runs, so the third machine, if it works on run 4809, gets job id
  // 48092.
  return underway.map(({ run, name }, index) =>
    machine('integration', index + 1, {
      id: run.id * 10 + index,
      name,
      runId: run.id,
      runName: '結合テスト',
      runTitle: `${labelOf(run)} · ${run.requestId}`,
      runUrl: runUrlOf(tested, run),
      jobUrl: runUrlOf(tested, run),
      startedAt: new Date(run.createdAt).toISOString(),
    }),
  );
}

function agentMachines(world: World, { project }: TestedProject): Machine[] {
  const jobOf = (ticket: Ticket) => JOBS[project.states.find(({ id }) => id === ticket.stateId)?.name ?? ''];
  return [...world.tickets.values()]
    .filter((ticket) => ticket.projectKey === project.key && ticket.aiDelegated && !ticket.deletedAt)
    .flatMap((ticket) => {
      // Tickets without a job drop out before the slice, so they take up no capacity.
      const job = jobOf(ticket);
      return job === undefined ? [] : [{ ticket, job }];
    })
    .slice(0, AGENT_CAPACITY)
    .map(({ ticket, job }, index) => {
      const log = `${PLATFORM_ORIGIN}${executionLogPath(ticket.id)}`;
      return machine('agent', index + 1, {
        id: ticket.number,
        name: job,
        runId: ticket.number,
        runName: '自動実装',
        runTitle: `${identifierOf(world, ticket)} ${ticket.title}`,
        runUrl: log,
        jobUrl: log,
        startedAt: ticket.updatedAt,
      });
    });
}

/** A machine for each unit that is being tested, and one for each ticket that an agent works on. */
export function fleet(world: World, tested: TestedProject): z.input<typeof integrationVmFleetSchema> {
  const [testing, working] = [testMachines(tested), agentMachines(world, tested)];
  const vms = [...testing, ...working];
  // Machines exist here only while they work, which is why busy equals total and idle is 0.
  return {
    fetchedAt: world.now().toISOString(),
    jobDetailsComplete: true,
    summary: { total: vms.length, busy: vms.length, idle: 0, offline: 0 },
    pools: {
      integration: { capacity: TEST_MACHINES, busy: testing.length },
      agent: { capacity: AGENT_CAPACITY, busy: working.length },
      deploy: { busy: 0 },
    },
    vms,
  };
}
