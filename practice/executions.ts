/*
 * Produces the log of an agent's run on a ticket without storing any run. The ticket's state
 * decides how far the steps have come, and their times are counted back from its last update.
 * `executionLogPath` builds the signed address, and the route derives the signature again to
 * compare it.
 */
import { site } from '#shared/site';
import { stableId } from './ids';
import { envelope, json, type MakeService, Refusal } from './service';
import type { Ticket, World } from './world';

/** What an agent does on a ticket, each with the ticket's state meanwhile, its minutes and its outcome. */
const STEPS = [
  { name: '準備', state: '実装中', minutes: 1, summary: '作業環境を用意しました' },
  { name: '実装計画', state: '実装中', minutes: 4, summary: '変更する箇所を3つに絞りました' },
  { name: '実装', state: '実装中', minutes: 18, summary: '4ファイルを変更しました' },
  { name: 'テスト', state: 'レビュー中', minutes: 6, summary: '212件すべて成功' },
  { name: 'レビュー', state: 'レビュー中', minutes: 5, summary: '指摘なし' },
  { name: '動作確認', state: '検証中', minutes: 9, summary: '期待どおりに動くことを確かめました' },
] as const;

const MINUTE_MS = 60_000;

export const executionLogPath = (ticketId: string) =>
  `/api/issues/${ticketId}/execution-log?signature=${signatureOf(ticketId)}`;
/**
 * The same ticket gives the same signature each time, so none has to be kept.
 */
const signatureOf = (ticketId: string) => stableId(`${ticketId} log`);

/** How the latest run on a ticket stands, worked out from the ticket's state. */
function runOf(world: World, ticket: Ticket) {
  const state = world.projects.get(ticket.projectKey)?.states.find(({ id }) => id === ticket.stateId)?.name ?? '';
  const isStopped = state === '要人間対応';
  // Several steps share a state, and the last of them counts: 実装中 gives index 2, レビュー中 gives 4. A
  // stopped ticket is treated as if it had halted in 実装中.
  const reached = STEPS.findLastIndex((step) => step.state === (isStopped ? '実装中' : state));
  const isRunning = reached >= 0 && !isStopped;
  // A state that belongs to no step, or an unknown one, gives -1 and counts all six steps as
  // completed.
  const count = reached < 0 ? STEPS.length : reached + 1;
  // For 実装中 the first three steps take 1 + 4 + 18 = 23 minutes, so the run begins 23 minutes
  // before the ticket's last update.
  let time =
    Date.parse(ticket.updatedAt) - STEPS.slice(0, count).reduce((sum, { minutes }) => sum + minutes, 0) * MINUTE_MS;
  const steps = STEPS.map(({ name, minutes, summary }, index) => {
    if (index >= count) return { name, status: 'queued', conclusion: null };
    const startedAt = new Date(time).toISOString();
    // Moves on to the step's end, which is also the next step's start.
    time += minutes * MINUTE_MS;
    if (isRunning && index === reached)
      return { name, status: 'in_progress', conclusion: null, startedAt, finishedAt: null };
    const isFailed = isStopped && index === reached;
    return {
      name,
      status: 'completed',
      conclusion: isFailed ? 'failure' : 'success',
      startedAt,
      finishedAt: new Date(time).toISOString(),
      summary: isFailed ? '人の判断が必要なため止めました' : summary,
    };
  });
  return {
    status: isRunning ? 'in_progress' : 'completed',
    conclusion: isRunning ? null : isStopped ? 'failure' : 'success',
    jobName: steps.findLast(({ status }) => status !== 'queued')?.name ?? null,
    steps,
  };
}

/** The logs of the agents' runs. Whoever has the signed address may read them. */
export const executions: MakeService = (world) => ({
  host: site.PLATFORM_HOST,
  form: { ...envelope, answer: (data) => json(200, data) },
  routes: {
    'GET /api/issues/:id/execution-log': (request) => {
      const ticket = world.tickets.get(request.param('id'));
      // An unknown ticket and a wrong signature get the same refusal.
      if (!ticket || request.query.get('signature') !== signatureOf(ticket.id)) {
        throw new Refusal(403, '署名が正しくありません');
      }
      const run = runOf(world, ticket);
      // A completed step gives two lines, a running one only its start, and a queued one none.
      const lines = run.steps.flatMap((step) => [
        ...(step.startedAt ? [`[${step.startedAt.slice(11, 19)}] ${step.name}を始めます`] : []),
        ...(step.summary ? [`[${step.finishedAt.slice(11, 19)}] ${step.summary}`] : []),
      ]);
      return {
        ...run,
        htmlUrl: `https://${site.PLATFORM_HOST}${executionLogPath(ticket.id)}`,
        executionId: stableId(`${ticket.id} run`),
        log: `${ticket.title}\n\n${lines.join('\n')}\n`,
        truncated: false,
      };
    },
  },
});
