/*
 * Plays three sources of costs: the GitHub billing API, the Google Cloud monitoring API and the
 * platform's own cost routes. The first two want a bearer token and take their figures from the
 * samples and the clock. Only the platform service keeps state, namely the fixed monthly costs.
 */
import { cloudflareCostDetailSchema, costSnapshotSchema } from '#shared/costs/costSnapshot';
import { sharedFixedMonthlyCostsSchema } from '#shared/costs/fixedMonthlyCost';
import { site } from '#shared/site';
import { githubForm } from './github';
import { withBareToken } from './login';
import { sampleFixedCosts, sampleGithubCosts, samplePlatformCosts, sampleUsageOf } from './sampleCosts';
import { type Arrived, envelope, type Handler, json, type MakeService, Refusal, readJson } from './service';

/**
 * Any token without white space passes. The request goes on to `answer`, which may need its
 * parameters.
 */
const withBearerToken = (answer: Handler) => (request: Arrived) => {
  if (!/^Bearer \S+$/.test(request.headers.authorization ?? '')) throw new Refusal(401, 'Bad credentials');
  return answer(request);
};

/** What GitHub charges an organisation, to those of its members who may know. */
export const githubBilling: MakeService = (world) => ({
  host: 'api.github.com',
  form: githubForm,
  routes: {
    'GET /organizations/:org/settings/billing/usage': withBearerToken(() => ({
      usageItems: sampleGithubCosts(world.now()),
    })),
    'GET /organizations/:org/settings/billing/budgets': withBearerToken(() => ({
      budgets: [{ budget_product_sku: 'actions', budget_scope: 'organization', budget_amount: 400 }],
    })),
  },
});

/** What the products use of Google Cloud, one measure a request. */
export const cloudMonitoring: MakeService = (world) => ({
  host: 'monitoring.googleapis.com',
  form: {
    answer: (data) => json(200, data),
    refuse: (code, message) => json(code, { error: { code, message, details: [] } }),
  },
  routes: {
    'GET /v3/projects/:project/timeSeries': withBearerToken((request) => {
      // The filter has to consist of this one condition. Anything else leaves the metric empty
      // when it reaches sampleUsageOf.
      const metric = /^metric\.type="(.+)"$/.exec(request.query.get('filter') ?? '')?.[1];
      const value = sampleUsageOf(request.param('project'), metric ?? '', world.now());
      if (value === null) throw new Refusal(404, 'Cannot find metric');
      // Null means an unknown metric and is refused above, while zero is a valid answer that
      // leaves out `timeSeries` altogether.
      return value === 0 ? {} : { timeSeries: [{ points: [{ value: { doubleValue: value } }] }] };
    }),
  },
});

/** The bill of the platform's own account, the team's subscriptions, and the snapshots that consoles share. */
export const platformCosts: MakeService = (world) => {
  // Lives in this closure, so a saved list lasts until the service is made again.
  let fixedCosts = sampleFixedCosts(world.now());
  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/costs/cloudflare': () => cloudflareCostDetailSchema.parse(samplePlatformCosts(world.now())),
      'PUT /api/quillmark/cost-snapshot': (request) => readJson(request, costSnapshotSchema),
      'GET /api/quillmark/fixed-monthly-costs': () => fixedCosts,
      'PUT /api/quillmark/fixed-monthly-costs': (request) => {
        // Replaces the whole list. The cost-snapshot route, by contrast, only returns what it read
        // and stores nothing.
        fixedCosts = readJson(request, sharedFixedMonthlyCostsSchema);
        return fixedCosts;
      },
    }),
  };
};
