/*
 * Imitates an agent that takes time to answer. Posting a question composes the whole answer at
 * once and stores it with the time of asking; reading it back derives the status from the elapsed
 * time alone, so no timer runs. Estimate breakdowns skip this path and are complete in the first
 * reply.
 */
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import type { qaDataTargetListSchema } from '#shared/voice/environments';
import { withBareToken } from './login';
import { answerTo, breakdownOf } from './sampleAnswers';
import { envelope, json, type MakeService, Refusal, readJson } from './service';
import { projectFor } from './tickets';
import type { Project, Ticket, World } from './world';

/** An agent first waits for its machine and then reads the code. */
const QUEUE_MS = 3000;
/**
 * Counted from the asking, not from the end of the queue, so the running state lasts 6 seconds. It
 * must stay above the queue time for that state to appear.
 */
const ANSWERED_MS = 9000;
const TICKETS_NAMED = 3;

const questionSchema = z.strictObject({
  prompt: z.string().min(1),
  dataLookupText: z.string().min(1),
  dataQueryKind: z.literal('estimate_breakdown').nullable(),
  imageUrls: z.array(z.url()),
  environment: z.string().nullable(),
  responseModel: z.string().optional(),
});

/**
 * Typed as the schema's input, so an entry that does not fit its shape fails type checking. The
 * list is both sent to clients and used to decide whether an answer may mention an environment.
 */
const DATA_TARGETS: z.input<typeof qaDataTargetListSchema> = [
  { projectKey: 'pelorin', environment: 'dev', connected: true },
  { projectKey: 'pelorin', environment: 'test', connected: true },
  { projectKey: 'pelorin', environment: 'production', connected: true },
  { projectKey: 'fendral', environment: 'dev', connected: true },
  { projectKey: 'qtm', environment: 'production', connected: false },
  { projectKey: 'qtm', environment: 'nebrin-production', connected: true },
  // An environment that this console does not know.
  { projectKey: 'qtm', environment: 'sandbox', connected: true },
];

/** Tickets whose titles share the most with a text, pair of characters by pair of characters. */
function ticketsAbout(world: World, project: Project, text: string): Ticket[] {
  // The text "abc" gives "ab", "bc" and "c": the last character stands alone. A pair that occurs
  // twice counts twice.
  const pairs = [...text].map((character, index) => character + (text[index + 1] ?? ''));
  const shared = ({ title }: Ticket) => pairs.filter((pair) => title.includes(pair)).length;
  // Equal scores go to the higher ticket number. Nothing demands a score above zero, so a question
  // that matches no title still names the newest tickets of the project.
  return [...world.tickets.values()]
    .filter((ticket) => ticket.projectKey === project.key && ticket.deletedAt === null)
    .sort((a, b) => shared(b) - shared(a) || b.number - a.number)
    .slice(0, TICKETS_NAMED);
}

/** Answers questions about code and data. An answer takes a moment, and is read as often as one likes. */
export const questions: MakeService = (world) => {
  // Keyed by the request id alone, so ids have to be unique across projects. Entries live as long
  // as this service instance.
  const asked = new Map<string, { at: number; answer: string }>();
  const now = () => world.now().getTime();
  const done = (answer: string) => ({ status: 'complete', result: { ok: true, answer, pullWarning: null } });
  const reply = (state: object) => json(200, { ok: true, ...state });

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/qa/data-targets': () => reply({ targets: DATA_TARGETS }),
      'POST /api/qa/projects/:key/requests/:id': (request, viewer) => {
        const project = projectFor(world, viewer, request.param('key'));
        const { dataLookupText: text, dataQueryKind, imageUrls, environment } = readJson(request, questionSchema);
        if (asked.has(request.param('id'))) throw new Refusal(409, '受付済みの質問です');
        // Returned before anything is stored, so this id cannot be read back afterwards.
        if (dataQueryKind) return reply(done(breakdownOf(text)));
        // Project and environment must match the same entry, and it must be connected. For qtm,
        // "nebrin-production" passes while "production" does not, and the answer then leaves out
        // its note about data.
        const isConnected = DATA_TARGETS.some(
          (target) => target.projectKey === project.key && target.environment === environment && target.connected,
        );
        const tickets = ticketsAbout(world, project, text);
        const answer = answerTo({
          project,
          text,
          imageCount: imageUrls.length,
          tickets,
          environment: isConnected ? environment : null,
        });
        asked.set(request.param('id'), { at: now(), answer });
        return reply({ status: 'queued' });
      },
      'GET /api/qa/projects/:key/requests/:id': (request) => {
        const question = asked.get(request.param('id'));
        if (!question) throw new Refusal(404, '質問が見つかりません');
        // At 2,999 ms the question is still queued, from 3,000 ms it is running, and from 9,000 ms
        // each read returns the stored answer.
        const age = now() - question.at;
        if (age < QUEUE_MS) return reply({ status: 'queued' });
        return reply(age < ANSWERED_MS ? { status: 'running' } : done(question.answer));
      },
    }),
  };
};
