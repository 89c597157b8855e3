/*
 * Answers one route with a view of a project's logged errors. The handler settles the hours and
 * the environment, looks up how that environment is watched, and adds a report only where the
 * state is 'ok'. Reports come from fixed samples: timesOf turns their minutes into moments around
 * the start of the service, groupOf sums up one sample, and reportOf joins the groups and counts
 * them into buckets. No state changes between requests; only the clock moves errors into and out
 * of the window.
 */
import {
  type CloudRunErrorGroup,
  type CloudRunErrorHours,
  type CloudRunErrorsView,
  cloudRunErrorHoursSchema,
} from '#shared/incidents/cloudRunErrors';
import { site } from '#shared/site';
import { type QaEnvironment, qaEnvironmentSchema } from '#shared/voice/environments';
import { withBareToken } from './login';
import { envelope, type MakeService, Refusal } from './service';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/**
 * The number of bars stays the same for each period, so their width follows from the hours: 24
 * hours give bars of one hour.
 */
const BUCKETS = 24;
const CONSOLE = 'https://console.cloud.google.com/logs/query';

/** How each environment can be watched, by project. The first is the one that the platform chooses. */
const WATCHED: Readonly<Record<string, Partial<Record<QaEnvironment, CloudRunErrorsView['state']>>>> = {
  pelorin: { production: 'ok', staging: 'ok', test: 'forbidden', dev: 'not_connected' },
  fendral: { production: 'ok', dev: 'ok' },
  qtm: { production: 'not_connected', 'nebrin-production': 'ok' },
};

/**
 * Becomes one group in the report, or none when no moment of it falls within the window.
 */
interface SampleError {
  service: string;
  title: string;
  severity: string;
  /**
   * The first one also becomes the status of the group's sample; an empty list gives null there.
   */
  httpStatuses: number[];
  paths: string[];
  text: string;
  /** When each one was logged: so long before the practice platform was started. */
  minutesBefore: readonly number[];
  /** Since then it comes back at this interval. */
  everyMinutes?: number;
}

/**
 * Counts upwards from `first`: every(4, 12, 3) gives 3, 7 and so on up to 47. In `minutesBefore`
 * the values must ascend, because timesOf relies on that for its order.
 */
const every = (minutes: number, times: number, first: number) =>
  Array.from({ length: times }, (_, index) => first + index * minutes);

/** In production, by project. The other environments have none. */
const ERRORS: Readonly<Record<string, readonly SampleError[]>> = {
  pelorin: [
    {
      service: 'orders-api',
      title: "TypeError: Cannot read properties of null (reading 'value')",
      severity: 'ERROR',
      httpStatuses: [500],
      paths: ['/api/orders/confirm'],
      text: `TypeError: Cannot read properties of null (reading 'value')
    at confirmOrder (/app/apps/api/src/orders/confirm.ts:48:52)
    at async handle (/app/apps/api/src/http/router.ts:112:18)`,
      minutesBefore: [...every(4, 12, 3), ...every(95, 9, 130)],
      everyMinutes: 50,
    },
    {
      service: 'invoice-worker',
      title: '請求書PDFの作成がメモリの上限を超えて停止しました',
      severity: 'CRITICAL',
      httpStatuses: [],
      paths: [],
      text: 'Memory limit of 512 MiB exceeded with 538 MiB used. Consider increasing the memory limit.',
      minutesBefore: every(340, 7, 50),
    },
    {
      service: 'orders-api',
      title: 'upstream request timeout',
      severity: 'ERROR',
      httpStatuses: [502, 504],
      paths: ['/api/stock', '/api/stock/history'],
      text: 'upstream request timeout after 30000 ms: GET https://stock.internal/v2/items?warehouse=tokyo-03',
      minutesBefore: every(700, 9, 410),
    },
  ],
  fendral: [
    {
      service: 'photo-converter',
      title: 'Input buffer contains unsupported image format',
      severity: 'ERROR',
      httpStatuses: [500],
      paths: ['/api/photos/convert'],
      text: `Error: Input buffer contains unsupported image format
    at convertPhoto (/app/services/photos/convert.ts:27:11)`,
      minutesBefore: every(170, 6, 85),
    },
  ],
};

/**
 * `start` itself lies outside the window and `now` inside it.
 */
interface Window {
  start: number;
  now: number;
  /** When the practice platform was started. */
  opened: number;
}

/** When the error was logged within the window, the newest first. */
function timesOf({ minutesBefore, everyMinutes }: SampleError, { start, now, opened }: Window): number[] {
  // Rounding down keeps repeats out of the future. With an interval of 50, 130 minutes after the
  // start there have been two, at 50 and 100.
  const again = everyMinutes
    ? every(everyMinutes, Math.floor((now - opened) / MINUTE_MS / everyMinutes), everyMinutes)
    : [];
  // Minutes relative to the start of the service. The later repeats come first, turned round, then
  // the earlier moments as negatives: 100, 50, -3, -7.
  const minutesAfter = [...again.toReversed(), ...minutesBefore.map((minutes) => -minutes)];
  return minutesAfter.map((minutes) => opened + minutes * MINUTE_MS).filter((time) => time > start);
}

/**
 * Returns a list of one or none, so that flatMap drops errors outside the window. `index` is the
 * position among all samples, so a group keeps its key when another one drops out.
 */
function groupOf(error: SampleError, index: number, window: Window): CloudRunErrorGroup[] {
  const { service, title, severity, httpStatuses, paths, text } = error;
  const times = timesOf(error, window);
  // Works because timesOf puts the newest first. With a single moment, newest and oldest are the
  // same.
  const [newest] = times;
  const oldest = times.at(-1);
  if (newest === undefined || oldest === undefined) return [];
  const lastSeen = new Date(newest).toISOString();
  const revision = `${service}-00${214 - index}-kep`;
  const sample = { timestamp: lastSeen, severity, revision, text };
  return [
    {
      key: `group-${index}`,
      service,
      title,
      severity,
      count: times.length,
      firstSeen: new Date(oldest).toISOString(),
      lastSeen,
      httpStatuses,
      paths,
      revisions: [revision],
      samples: [{ ...sample, httpStatus: httpStatuses[0] ?? null }],
      consoleUrl: `${CONSOLE};query=${encodeURIComponent(service)}`,
    },
  ];
}

function reportOf(errors: readonly SampleError[], gcpProjectId: string, hours: CloudRunErrorHours, window: Window) {
  const { start, now } = window;
  const groups = errors.flatMap((error, index) => groupOf(error, index, window));
  const width = (hours * HOUR_MS) / BUCKETS;
  // The same moments that the groups count, so the buckets add up to `total`.
  const times = errors.flatMap((error) => timesOf(error, window));
  const total = (of: readonly CloudRunErrorGroup[]) => of.reduce((sum, { count }) => sum + count, 0);
  return {
    gcpProjectId,
    hours,
    startTime: new Date(start).toISOString(),
    endTime: new Date(now).toISOString(),
    checkedAt: new Date(now).toISOString(),
    total: total(groups),
    truncated: false,
    services: [...new Set(groups.map(({ service }) => service))].map((service) => ({
      service,
      count: total(groups.filter((group) => group.service === service)),
    })),
    buckets: Array.from({ length: BUCKETS }, (_, index) => {
      // Each bucket leaves out its start and includes its end. A moment on a border is therefore
      // counted once, and one at exactly `now` falls into the last bucket.
      const from = start + index * width;
      return {
        start: new Date(from).toISOString(),
        count: times.filter((time) => time > from && time <= from + width).length,
      };
    }),
    groups,
    consoleUrl: `${CONSOLE}?project=${gcpProjectId}`,
  };
}

/** Watches the logs of the projects' services. */
export const cloudRunErrors: MakeService = (world) => {
  // Fixed once, so the sample errors keep their moments and age out of the window as time passes.
  const opened = world.now().getTime();
  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/quillmark/projects/:key/cloud-run-errors': (request): CloudRunErrorsView => {
        const projectKey = request.param('key');
        // An unknown project has nothing watched, which leads to the state 'unsupported' below
        // instead of a refusal.
        const watched = WATCHED[projectKey] ?? {};
        const environments = qaEnvironmentSchema.options.filter((environment) => environment in watched);
        // A missing parameter becomes 0 and is refused by the check below, as is a value that the
        // schema rejects.
        const { data: hours } = cloudRunErrorHoursSchema.safeParse(Number(request.query.get('hours')));
        if (!hours) throw new Refusal(400, '期間の指定が正しくありません');
        const asked = qaEnvironmentSchema.safeParse(request.query.get('environment')).data;
        // An absent or unknown environment falls back to the first watched one, such as production
        // for pelorin.
        const environment = asked ?? qaEnvironmentSchema.safeParse(Object.keys(watched)[0]).data ?? null;
        const state = (environment && watched[environment]) ?? 'unsupported';
        // Without an environment this ends in "-null", but the state is then 'unsupported', so
        // neither `setup` nor `report` carries it.
        const gcpProjectId = `${projectKey}-${environment}`;
        const now = world.now().getTime();
        const window = { start: now - hours * HOUR_MS, now, opened };
        // Other environments that are 'ok' still get a report, with zero counts.
        const errors = (environment === 'production' && ERRORS[projectKey]) || [];
        return {
          projectKey,
          environment,
          hours,
          environments: environments.map((name) => ({ environment: name, connected: watched[name] === 'ok' })),
          state,
          setup:
            state === 'not_connected' || state === 'forbidden'
              ? {
                  gcpProjectId,
                  secretName: `GCP_KEY_${projectKey}_${environment}`.toUpperCase().replaceAll('-', '_'),
                  serviceAccountEmail: `log-reader@${gcpProjectId}.iam.gserviceaccount.com`,
                }
              : null,
          report: state === 'ok' ? reportOf(errors, gcpProjectId, hours, window) : null,
        };
      },
    }),
  };
};
