/*
 * Plays the part of the GitHub API for reading repositories, specs, pull requests, runs and job
 * logs. Each route first checks the shape of the token, then resolves owner and repo against
 * BRANCHES, which refuses unknown repositories with 404. Pull requests and runs exist only as
 * links on tickets, so their state follows the tickets in the world, while changed files and jobs
 * are the same samples for each of them. The service's own state is one request counter, which
 * feeds the rate limit headers.
 */
import { PROJECT_REPOSITORIES } from '#shared/core/registry';
import { sampleChanges } from './sampleChanges';
import { sampleJobs } from './sampleJobs';
import { type Arrived, type Form, type Handler, json, type MakeService, Refusal, Reply } from './service';
import { specDocuments } from './specs';

const HOURLY_LIMIT = 5000;
const HOUR_MS = 3_600_000;

/** The repositories there are, each with its branches. */
export const BRANCHES: Readonly<Record<string, readonly string[]>> = {
  ...Object.fromEntries(Object.values(PROJECT_REPOSITORIES).map((slug) => [slug, ['main', 'dev']])),
  'tavinlab/kiosk-lab': ['main', 'kiosk-test', 'kiosk-production'],
};

/**
 * Only the shape is tested: `Bearer ghp_abc1` passes, and no list of issued tokens is consulted.
 */
const TOKEN = /^Bearer (gh[pousr]_|github_pat_)\w+$/;

/**
 * Wraps a handler so that a request without a fitting token is refused with 401 before the handler
 * runs.
 */
export const withToken =
  (handler: Handler): Handler =>
  (request) => {
    if (!TOKEN.test(request.headers.authorization ?? '')) throw new Refusal(401, 'Bad credentials');
    return handler(request);
  };

/** How GitHub answers, and how it refuses. */
export const githubForm: Form = {
  answer: (data) => json(200, data),
  refuse: (status, message) => json(status, { message, status: String(status) }),
};

export const github: MakeService = (world) => {
  let used = 0;
  // Counts one request and writes the headers into the reply it was given, returning that same
  // object. Refusals count as well, since both functions of the form go through here.
  const withLimits = (reply: Reply): Reply => {
    used += 1;
    // Rounds up to the next full hour: at 10:20 the reset is 11:00. The header gives it in
    // seconds, hence the division by 1000.
    const hour = Math.ceil(world.now().getTime() / HOUR_MS) * HOUR_MS;
    // The remaining count stops at 1, so a client never reads that it has run out: after 5200
    // requests it still sees 1.
    Object.assign(reply.headers, {
      'x-ratelimit-limit': String(HOURLY_LIMIT),
      'x-ratelimit-remaining': String(Math.max(1, HOURLY_LIMIT - used)),
      'x-ratelimit-used': String(used),
      'x-ratelimit-reset': String(hour / 1000),
      'x-ratelimit-resource': 'core',
    });
    return reply;
  };

  const branchesOf = (request: Arrived) => {
    const slug = `${request.param('owner')}/${request.param('repo')}`;
    const branches = BRANCHES[slug];
    if (!branches) throw new Refusal(404, 'Not Found');
    return { slug, branches };
  };

  /** Of the repositories' files there are the test specs. */
  const documentsOf = (request: Arrived) => {
    const { slug } = branchesOf(request);
    // Goes backwards from the slug to the project whose name maps to it. Without such a project
    // the lookup finds no tests and the list of documents is empty, which contentsOf turns into a
    // 404.
    const project = [...world.projects.values()].find(({ name }) => PROJECT_REPOSITORIES[name] === slug);
    return specDocuments(world.tests[project?.key ?? ''] ?? []);
  };

  // Tries the path as a file first and then as a folder. A file gives one object, a folder gives
  // an array, and callers must tell the two apart.
  const contentsOf = (request: Arrived) => {
    const path = request.param('path');
    const documents = documentsOf(request);
    const text = documents.get(path);
    if (text !== undefined) {
      // Puts a line break after each full 60 characters, so 130 characters become lines of 60, 60
      // and 10. Readers must accept breaks inside the base64 text.
      const content = Buffer.from(text).toString('base64').replace(/.{60}/g, '$&\n');
      return { name: path.split('/').at(-1), path, type: 'file', encoding: 'base64', content };
    }
    const inside = [...documents.keys()].flatMap((file) => {
      // For the path `docs`, the file `docs/a/b.md` leaves the name `a` with more below it, hence
      // a dir, and `docs/c.md` leaves `c.md`, a file. Documents outside the folder give an empty
      // array, so no name, and drop out.
      const [name, ...deeper] = file.startsWith(`${path}/`) ? file.slice(path.length + 1).split('/') : [];
      return name ? [{ name, path: `${path}/${name}`, type: deeper.length > 0 ? 'dir' : 'file' }] : [];
    });
    if (inside.length === 0) throw new Refusal(404, 'Not Found');
    return inside;
  };

  /** Pull requests and runs are known by the tickets that link to them. */
  const ticketLinkedTo = (address: string) => {
    // The whole address must be equal, so a link with a trailing slash or a query would not be
    // found.
    const ticket = [...world.tickets.values()].find(({ attachments }) =>
      attachments.some(({ url }) => url === address),
    );
    if (!ticket) throw new Refusal(404, 'Not Found');
    return ticket;
  };

  const pullRequestOf = (request: Arrived) => {
    // Text that is no number becomes NaN, and the address built from it matches no ticket unless
    // one links to that very text.
    const number = Number(request.param('number'));
    const html_url = `https://github.com/${branchesOf(request).slug}/pull/${number}`;
    const ticket = ticketLinkedTo(html_url);
    // State and merged both follow completedAt, so a pull request here is either open or merged,
    // never closed without a merge. The totals are summed from the same samples that the files
    // route returns, which keeps the two answers in agreement.
    return {
      number,
      html_url,
      title: ticket.title,
      state: ticket.completedAt ? 'closed' : 'open',
      merged: ticket.completedAt !== null,
      additions: sampleChanges.reduce((sum, { additions }) => sum + additions, 0),
      deletions: sampleChanges.reduce((sum, { deletions }) => sum + deletions, 0),
      changed_files: sampleChanges.length,
    };
  };

  const startWorkflow: Handler = (request) => {
    // Called for its 404 alone; the result is not needed, and no run is recorded.
    branchesOf(request);
    return withLimits(new Reply(204));
  };

  const runOf = (request: Arrived) => {
    const html_url = `https://github.com/${branchesOf(request).slug}/actions/runs/${request.param('run')}`;
    ticketLinkedTo(html_url);
    return { id: Number(request.param('run')), html_url, status: 'completed', conclusion: 'failure' };
  };

  return {
    host: 'api.github.com',
    form: {
      answer: (data) => withLimits(githubForm.answer(data)),
      refuse: (status, message) => withLimits(githubForm.refuse(status, message)),
    },
    routes: {
      'GET /repos/:owner/:repo': withToken((request) => {
        const { slug, branches } = branchesOf(request);
        return { full_name: slug, private: true, default_branch: branches[0] };
      }),
      'GET /repos/:owner/:repo/branches/:branch': withToken((request) => {
        const name = request.param('branch');
        if (!branchesOf(request).branches.includes(name)) throw new Refusal(404, 'Branch not found');
        return { name, protected: name === 'main' };
      }),
      'GET /repos/:owner/:repo/contents/:path*': withToken(contentsOf),
      'POST /repos/:owner/:repo/actions/workflows/spec-refresh.yml/dispatches': withToken(startWorkflow),
      'POST /repos/:owner/:repo/actions/workflows/resume.yml/dispatches': withToken(startWorkflow),
      'GET /repos/:owner/:repo/actions/runs/:run': withToken(runOf),
      'GET /repos/:owner/:repo/actions/runs/:run/jobs': withToken((request) => {
        runOf(request);
        // The log is taken out of each listed job; its text is served by the logs route, which
        // finds the job by id.
        return { total_count: sampleJobs.length, jobs: sampleJobs.map(({ log, ...job }) => job) };
      }),
      'GET /repos/:owner/:repo/actions/jobs/:job/logs': withToken((request) => {
        branchesOf(request);
        const job = sampleJobs.find(({ id }) => id === Number(request.param('job')));
        if (!job) throw new Refusal(404, 'Not Found');
        return withLimits(new Reply(200, job.log, { 'content-type': 'text/plain; charset=utf-8' }));
      }),
      'GET /repos/:owner/:repo/pulls/:number': withToken(pullRequestOf),
      'GET /repos/:owner/:repo/pulls/:number/files': withToken((request) => {
        pullRequestOf(request);
        // Everything fits on page 1, and a later page is empty, so a client that reads until
        // nothing comes will stop.
        return Number(request.query.get('page') ?? 1) === 1 ? sampleChanges : [];
      }),
    },
  };
};
