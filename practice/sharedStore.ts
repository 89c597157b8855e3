/*
 * Keeps queue orders and operation settings per project, and one usage record for all, in memory
 * for as long as the service lives. They start from samples; a PUT checks the body against a
 * strict or loose schema, replaces the whole record and answers with what was stored. A GET for a
 * known project without a record answers with null data.
 */
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { withBareToken } from './login';
import { sampleUsage } from './sampleAccounts';
import { sampleOperations, sampleOrders } from './sampleStore';
import { type Arrived, envelope, type MakeService, Refusal, readJson } from './service';

const orderSchema = z.strictObject({
  updatedAt: z.string(),
  mode: z.enum(['serial', 'parallel']),
  queue: z.array(z.string()),
});
const operationSchema = z.strictObject({
  inProduction: z.boolean(),
  autoMergeHumanVerified: z.boolean(),
  note: z.string().max(200),
  chatworkRoomId: z.string().regex(/^\d{0,20}$/),
  updatedBy: z.string().min(1),
});
/**
 * Loose, so fields beyond these two are kept and handed back, whereas the two strict schemas above
 * refuse unknown keys.
 */
const usageSchema = z.looseObject({ capturedAt: z.string(), by: z.string() });

/** The small records that everybody's consoles share. They travel unchanged: what one console writes, all read. */
export const sharedStore: MakeService = (world) => {
  const orders = new Map<string, unknown>(Object.entries(sampleOrders(world.now())));
  const operations = new Map<string, unknown>(Object.entries(sampleOperations(world.now())));
  let usage: unknown = sampleUsage(world.now());

  // Reads and writes both pass here, so no record is stored under a key that the world does not
  // know.
  const keyOf = (request: Arrived) => {
    const key = request.param('key');
    if (!world.projects.has(key)) throw new Refusal(404, 'プロジェクトが見つかりません');
    return key;
  };

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/quillmark/projects/:key/order': (request) => orders.get(keyOf(request)),
      'PUT /api/quillmark/projects/:key/order': (request) => {
        const order = readJson(request, orderSchema);
        orders.set(keyOf(request), order);
        return order;
      },
      'GET /api/quillmark/projects/:key/operation': (request) => operations.get(keyOf(request)),
      'PUT /api/quillmark/projects/:key/operation': (request) => {
        const projectKey = keyOf(request);
        const input = readJson(request, operationSchema);
        // The client can set neither `projectKey` nor `updatedAt`: the strict schema refuses both,
        // and they are filled in here.
        const operation = { projectKey, ...input, updatedAt: world.now().toISOString() };
        operations.set(projectKey, operation);
        return operation;
      },
      'GET /api/quillmark/shared-usage': () => usage,
      'PUT /api/quillmark/shared-usage': (request) => {
        // A refused body throws before the assignment, so the former usage stays.
        usage = readJson(request, usageSchema);
        return usage;
      },
    }),
  };
};
