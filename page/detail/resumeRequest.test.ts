/*
 * Runs resume requests against the practice server and looks at both ends: the store on the page,
 * and the requests and comments that arrive. The tests share one practice world, so each takes its
 * own ticket and looks only at the submissions made since it began. Each calls check before send,
 * because send returns silently without a preflight that has an execution.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Trouble } from '../../practice/server';
import { startTestPage } from '../../practice/testPage';
import { registerLinearHandlers } from '../../service/board';
import { clearApiKey } from '../../service/core';
import { registerPlanHandlers, registerResumeHandlers } from '../../service/implementation';

const { practice, signIn } = await startTestPage();
registerLinearHandlers();
registerResumeHandlers();
registerPlanHandlers();
/**
 * Loaded here and not above, because static imports would be evaluated before startTestPage has
 * run.
 */
const { quillmark } = await import('#bridge/page');
/** Each one begins as in a new console, with what the one before has written down. */
const { createResumeRequest } = await import('./resumeRequest');

const stateId = practice.world.projects.get('pelorin')?.states.find(({ name }) => name === '要人間対応')?.id;
/**
 * Each test uses up one, so there must be at least as many stuck tickets as tests; with none left,
 * issueId is empty.
 */
const stuck = [...practice.world.tickets.values()].filter((ticket) => ticket.stateId === stateId);
let issueId = '';
let decision = { generationId: '', policy: '候補を並べて人が選ぶ', answers: {}, fableEnabled: false };
beforeEach(async () => {
  await signIn();
  issueId = stuck.shift()?.id ?? '';
  const advice = await quillmark.getSharedRescue({ issueId, teamName: 'pelorin' });
  decision = { ...decision, generationId: (advice.ok && advice.shared?.readiness?.generationId) || '' };
});

const isSubmission = ({ method, url }: { method: string; url: string }) =>
  method === 'POST' && url.endsWith('/rescue-resume');
const submissions = () => practice.requests.filter(isSubmission).map(({ body }) => body);
const trouble = (fields: Omit<Trouble, 'match'>) => practice.trouble({ match: /^POST .+rescue-resume/, ...fields });
/**
 * Counts the policies noted on the ticket, which shows whether a request sent several times took
 * effect once.
 */
const policiesOf = (id: string) =>
  practice.world.tickets.get(id)?.comments.filter(({ body }) => body.startsWith('📌')).length;

test('a request whose answer was lost is asked for again, unchanged, also by a new console', async () => {
  const resume = createResumeRequest(issueId);
  resume.draft.setState({ policy: decision.policy });
  await resume.check();
  const before = submissions().length;
  trouble({ drop: 'answer' });
  // A second press while the first is under way is not a second request.
  await Promise.all([resume.send(decision), resume.send(decision)]);
  expect(resume.store.getState()).toMatchObject({ receipt: null, sending: false, error: expect.any(String) });
  // An open request blocks every other one: send returns before it reads the conditions again.
  await resume.send({ ...decision, policy: '別の方針' });
  expect(submissions()).toHaveLength(before + 1);

  const later = createResumeRequest(issueId);
  // A login that is missing says nothing about what was sent before.
  await clearApiKey();
  await later.retry();
  expect(later.store.getState()).toMatchObject({ open: { policy: decision.policy }, error: 'トークンが未設定です' });
  await signIn();
  trouble({ reply: { status: 429, error: '混み合っています' } });
  await later.retry();
  expect(later.store.getState()).toMatchObject({ open: { policy: decision.policy }, error: '混み合っています' });
  await later.retry();
  expect(later.store.getState()).toMatchObject({ open: null, error: null, receipt: { status: 'resume_requested' } });
  // Four attempts leave three submissions, since the retry without a token never arrives. All
  // three have the same body, request id included.
  const [first, ...others] = submissions().slice(before);
  expect(others).toEqual([first, first]);
  expect(policiesOf(issueId)).toBe(1);
  expect(later.draft.getState().policy).toBe('');
});

test('a refused request leaves the way free for another one', async () => {
  const resume = createResumeRequest(issueId);
  await resume.check();
  // A refusal closes a first send unless it is marked uncertain; on a retry, an unmarked refusal
  // would leave the request open.
  trouble({ reply: { status: 409, error: '今は受け付けられません' } });
  await resume.send(decision);
  expect(resume.store.getState()).toMatchObject({ open: null, receipt: null, error: '今は受け付けられません' });
  await resume.send(decision);
  expect(resume.store.getState()).toMatchObject({ open: null, error: null, receipt: { status: 'resume_requested' } });
  // Every send that gets as far as submitting draws a new request id; only retry reuses the old
  // one.
  const [refused, accepted] = submissions().slice(-2) as { requestId: string }[];
  expect(refused?.requestId).not.toBe(accepted?.requestId);
  // What was accepted is not sent once more.
  await resume.send(decision);
  expect(policiesOf(issueId)).toBe(1);
});

test('nothing is sent on conditions that have changed since the person saw them', async () => {
  const resume = createResumeRequest(issueId);
  await resume.check();
  const before = submissions().length;
  await quillmark.addComment({ issueId, body: '待ってください' });
  // The conditions are read again and compared with those shown. The added comment makes them
  // differ, so send stops before submitting and puts the fresh ones in the store, which lets the
  // next press pass the comparison.
  await resume.send(decision);
  expect(resume.store.getState().error).toMatch(/^確認中にチケット・実行が変わりました/);
  expect(submissions()).toHaveLength(before);
  // The next press is made with the new conditions in sight.
  await resume.send(decision);
  expect(submissions()).toHaveLength(before + 1);
});
