/*
 * Lets a viewer describe changes to a project's documents, see their effect, apply them and take
 * them back. Requests and databases live in memory inside one service instance, and the routes for
 * copies open the same databases. A request is previewed as soon as it is created; applying writes
 * the results which that preview worked out, and rolling back restores the earlier data it kept.
 * The preview therefore has to stay untouched from the moment a request is applied.
 */
import { z } from '#shared/lib/schema';
import { listCollectionsInputSchema } from '#shared/maintenance/copies';
import { dataMaintenanceEnvironmentSchema, purposeSchema } from '#shared/maintenance/environments';
import { dataOperationsSchema } from '#shared/maintenance/operations';
import { type DataMaintenanceRequest, dataMaintenanceAssistantSchema } from '#shared/maintenance/requests';
import { site } from '#shared/site';
import { collectionsIn, createDatabases, previewOperation, problemOf } from './databases';
import { copyRoutes } from './dataCopies';
import { newId, stableId } from './ids';
import { withBareToken } from './login';
import { DATA_TARGETS, requireConfirmation, requireWritable, ticketFieldsSchema } from './maintenanceTargets';
import { sampleRequests } from './sampleMaintenance';
import { type Arrived, type Form, json, type MakeService, Refusal, readJson } from './service';
import { projectFor } from './tickets';
import type { Person } from './world';

const newRequestSchema = z.strictObject({
  ...ticketFieldsSchema,
  environment: dataMaintenanceEnvironmentSchema,
  purpose: purposeSchema,
  operations: dataOperationsSchema,
  assistant: dataMaintenanceAssistantSchema.nullable(),
});

/** This service's answers are flat: the data stands beside `ok`. */
const form: Form = {
  answer: (data) => json(200, { ok: true, ...(data as object) }),
  refuse: (status, error) => json(status, { ok: false, error }),
};

/** Changes the data of the products, and copies it from one environment into another. */
export const dataMaintenance: MakeService = (world) => {
  const openDatabase = createDatabases();
  const requests = new Map<string, DataMaintenanceRequest>();
  const now = () => world.now().toISOString();

  // Replaces the request's preview with one made from the data as it stands, without touching the
  // database. The request's `createdAt` is handed on as the update time shown for documents that
  // exist, since the stored data carries none.
  function preview(request: DataMaintenanceRequest, at = now()): void {
    const database = openDatabase(request.projectKey, request.environment);
    const entries = request.operations.map((operation) => previewOperation(database, operation, request.createdAt));
    const problems = entries.flatMap(problemOf);
    // One problem blocks the whole request: nine good operations and one `create` on an existing
    // path still give `applicable: false`.
    request.preview = { generatedAt: at, applicable: problems.length === 0, problems, entries };
  }

  function create(
    projectKey: string,
    input: z.infer<typeof newRequestSchema>,
    requestedBy: string,
    { id, at = now() }: { id?: string; at?: string } = {},
  ): DataMaintenanceRequest {
    // `requestedBy` and the fields below it follow the spread, so the input cannot choose its own
    // status or requester. The empty preview only completes the type until `preview` fills it in.
    const request: DataMaintenanceRequest = {
      id: id ?? newId(),
      projectKey,
      ...input,
      requestedBy,
      preview: { generatedAt: at, applicable: false, problems: [], entries: [] },
      status: 'previewed',
      ...{ appliedAt: null, appliedBy: null, appliedByName: null, result: null, error: null, rollback: null },
      createdAt: at,
      updatedAt: at,
      ticketDeleted: false,
    };
    preview(request, at);
    requests.set(request.id, request);
    return request;
  }

  /** Refuses to write over what somebody else changed since the preview. */
  function apply(request: DataMaintenanceRequest, actor: Pick<Person, 'id' | 'displayName'>, at = now()): void {
    const database = openDatabase(request.projectKey, request.environment);
    const { entries } = request.preview;
    // Compares object identity, not content. The preview holds the very object that was in the
    // map, and a missing document counts as null on both sides. If a `create` was previewed with
    // null and the path has since been filled, the object found differs from null and the request
    // fails. Edits must therefore put a new object into the map, as `previewOperation` prepares by
    // cloning; changing a stored one in place would go unnoticed here.
    const changed = entries.find(({ path, before }) => (database.documents.get(path) ?? null) !== before.data);
    request.updatedAt = at;
    // Every entry has been compared before the first write, so a conflict leaves the database as
    // it was. A failed request may be previewed again.
    if (changed) {
      Object.assign(request, { status: 'failed', error: `${changed.path} はプレビューの後に変更されています` });
      return;
    }
    // A null `after` stands for a deletion.
    for (const { path, after } of entries) {
      if (after) database.documents.set(path, after);
      else database.documents.delete(path);
    }
    // `writeCount` counts the entries, deletions included, even where an update changed no field.
    Object.assign(request, {
      ...{ status: 'applied', appliedAt: at, appliedBy: actor.id, appliedByName: actor.displayName },
      result: { commitTime: at, writeCount: entries.length },
    });
  }

  // Puts back what the preview recorded as `before`. It doesn't look at the status itself, so
  // callers must make sure that the request was applied.
  function rollBack(request: DataMaintenanceRequest, actor: Pick<Person, 'id' | 'displayName'>, at = now()): void {
    const { documents } = openDatabase(request.projectKey, request.environment);
    // Null data means that the document did not exist before, so undoing its creation deletes it.
    for (const { path, before } of request.preview.entries) {
      if (before.data) documents.set(path, before.data);
      else documents.delete(path);
    }
    request.status = 'rolled_back';
    request.rollback = { at, by: actor.id, byName: actor.displayName, commitTime: at };
    request.updatedAt = at;
  }

  // With the clock at 12:00, `before(90)` gives 10:30 as an ISO string.
  const before = (minutes: number) => new Date(world.now().getTime() - minutes * 60_000).toISOString();
  let isPlanted = false;
  /** The first who asks waits for the samples, which fill whole databases. */
  function allRequests() {
    if (isPlanted) return requests;
    isPlanted = true;
    // Each sample goes through all its stages before the next is created, so a later preview sees
    // what earlier samples left behind.
    for (const { projectKey, by, minutesAgo, appliedMinutesAgo, rolledBackMinutesAgo, ...input } of sampleRequests) {
      const actor = world.people.get(stableId(`person ${by}`)) as Person;
      // Derived from the title, so a sample keeps its id from one start to the next. Two samples
      // with the same title would share one entry.
      const id = stableId(`maintenance ${input.title}`);
      const named = { ...input, requestedByName: actor.displayName };
      const request = create(projectKey, named, actor.id, { id, at: before(minutesAgo) });
      if (appliedMinutesAgo !== undefined) apply(request, actor, before(appliedMinutesAgo));
      if (rolledBackMinutesAgo !== undefined) rollBack(request, actor, before(rolledBackMinutesAgo));
    }
    return requests;
  }

  const requestFor = (arrived: Arrived, viewer: Person): DataMaintenanceRequest => {
    const { key } = projectFor(world, viewer, arrived.param('key'));
    const request = allRequests().get(arrived.param('id'));
    // An unknown id gives undefined here, so it gets the same 404 as a request of another project.
    if (request?.projectKey !== key) throw new Refusal(404, '依頼が見つかりません');
    return request;
  };

  const path = '/api/data-maintenance/projects/:key';
  return {
    host: site.PLATFORM_HOST,
    form,
    routes: withBareToken(world, {
      'GET /api/data-maintenance/targets': () => ({ targets: DATA_TARGETS }),
      [`GET ${path}/collections`]: (arrived, viewer) => {
        const { key } = projectFor(world, viewer, arrived.param('key'));
        const wanted = listCollectionsInputSchema.safeParse({ teamName: key, ...Object.fromEntries(arrived.query) });
        if (!wanted.success) throw new Refusal(400, '環境か親の指定が正しくありません');
        return { collections: collectionsIn(openDatabase(key, wanted.data.environment), wanted.data.parent) };
      },
      [`GET ${path}/requests`]: (arrived, viewer) => {
        const { key } = projectFor(world, viewer, arrived.param('key'));
        const own = [...allRequests().values()].filter(({ projectKey }) => projectKey === key);
        // ISO strings in one format sort by time, so this gives the newest first. The sort works
        // on the filtered array and leaves the map's order alone.
        return { requests: own.sort((a, b) => b.createdAt.localeCompare(a.createdAt)).slice(0, 100) };
      },
      [`POST ${path}/requests`]: (arrived, viewer) => {
        const { key } = projectFor(world, viewer, arrived.param('key'));
        const input = readJson(arrived, newRequestSchema);
        // Stands before `create`, so a refusal stores nothing.
        requireWritable(key, input.environment);
        return { request: create(key, input, viewer.id) };
      },
      [`POST ${path}/requests/:id/preview`]: (arrived, viewer) => {
        const request = requestFor(arrived, viewer);
        // Applied and rolled back requests keep their preview, as it is the record of what was
        // written and what to restore.
        if (!['previewed', 'failed'].includes(request.status)) throw new Refusal(409, 'この依頼は適用済みです');
        preview(request);
        Object.assign(request, { status: 'previewed', error: null, updatedAt: now() });
        return { request };
      },
      [`POST ${path}/requests/:id/apply`]: (arrived, viewer) => {
        const request = requestFor(arrived, viewer);
        requireConfirmation(arrived, request.environment);
        requireWritable(request.projectKey, request.environment);
        // The status alone is not enough: a request with problems is also `previewed`, but not
        // applicable.
        if (request.status !== 'previewed' || !request.preview.applicable) {
          throw new Refusal(409, 'この依頼は適用できる状態ではありません');
        }
        // A conflict doesn't throw. The answer then carries the request with the status `failed`,
        // which the caller has to read.
        apply(request, viewer);
        return { request };
      },
      [`POST ${path}/requests/:id/rollback`]: (arrived, viewer) => {
        const request = requestFor(arrived, viewer);
        requireConfirmation(arrived, request.environment);
        requireWritable(request.projectKey, request.environment);
        // A second rollback is refused too, because the first has moved the status on.
        if (request.status !== 'applied') throw new Refusal(409, '適用済みの依頼だけを取り消せます');
        rollBack(request, viewer);
        return { request };
      },
      // Removes the request only; documents it has written stay. A deleted sample doesn't return,
      // since planting happens once.
      [`DELETE ${path}/requests/:id`]: (arrived, viewer) => ({
        deleted: requests.delete(requestFor(arrived, viewer).id),
      }),
      ...copyRoutes(world, (...database) => {
        // Copies take along what the sample requests have changed.
        allRequests();
        return openDatabase(...database);
      }),
    }),
  };
};
