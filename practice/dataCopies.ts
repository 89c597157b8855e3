/*
 * Copies documents and sign-ins between a project's environments in steps: preview, apply and
 * rollback. Each route finds its copy, checks its status and hands a finishing function to run,
 * which calls it at once or files it as a job. No timer drives the jobs; settle works out progress
 * from the clock and finishes a due job when somebody next asks for the copy. Copies, jobs and
 * undo functions lie in three maps under the copy's id, and a DataCopy is changed in place.
 */
import { z } from '#shared/lib/schema';
import {
  type CopyProgress,
  copyExecutionSchema,
  copyModeSchema,
  copyScopeSchema,
  type DataCopy,
} from '#shared/maintenance/copies';
import { dataMaintenanceEnvironmentSchema } from '#shared/maintenance/environments';
import { changedFields, compare, type Difference, type OpenDatabase, write } from './databases';
import { newId, stableId } from './ids';
import type { ViewerHandler } from './login';
import { requireConfirmation, requireWritable, ticketFieldsSchema } from './maintenanceTargets';
import { sampleCopies } from './sampleMaintenance';
import { type Arrived, Refusal, readJson } from './service';
import { projectFor } from './tickets';
import type { Person, World } from './world';

/** The platform counts before it can say how much there is. */
const COUNTING_MS = 4000;
/**
 * Paces copies whose scope isn't 'tree': three collections take 4.5 seconds after the counting.
 */
const MS_PER_COLLECTION = 1500;
const DOCUMENTS_PER_SECOND = 90;
/**
 * Used for the commit count of an applied copy and for the progress of a rollback that covers a
 * tree.
 */
const DOCUMENTS_PER_CHUNK = 200;

const newCopySchema = z.strictObject({
  ...ticketFieldsSchema,
  sourceEnvironment: dataMaintenanceEnvironmentSchema,
  targetEnvironment: dataMaintenanceEnvironmentSchema,
  mode: copyModeSchema,
  scope: copyScopeSchema,
  includeAuth: z.boolean(),
  collections: z.array(z.string()).min(1),
  execution: copyExecutionSchema,
});
type NewCopy = z.infer<typeof newCopySchema>;

/**
 * One chosen collection and what copying it would change.
 */
interface Part {
  path: string;
  difference: Difference;
}

/** A step that runs in the background until it is due. */
interface Job {
  phase: CopyProgress['phase'];
  startedAt: number;
  /**
   * Milliseconds without the time for counting, which settle takes off separately.
   */
  duration: number;
  total: number;
  unit: CopyProgress['unit'];
  /**
   * Sets the copy's final status. settle removes the job before it calls this, so it runs once.
   */
  finish(): void;
}

/**
 * Whatever is neither created nor updated counts as unchanged: 100 in the source with 10 to create
 * and 5 to update leave 85.
 */
const countsOf = ({ source, target, create, update, remove }: Difference) => ({
  sourceCount: source.size,
  targetCount: target.size,
  toCreate: create.length,
  toUpdate: update.length,
  toDelete: remove.length,
  unchanged: source.size - create.length - update.length,
});

/** Some of each kind, because each may surprise. */
const samplesOf = ({ create, update, remove }: Difference) => [
  ...create.slice(0, 4).map((key) => ({ key, kind: 'create' as const })),
  ...update.slice(0, 4).map((key) => ({ key, kind: 'update' as const })),
  ...remove.slice(0, 2).map((key) => ({ key, kind: 'delete' as const })),
];

const sum = (parts: readonly Part[], pick: (difference: Difference) => number) =>
  parts.reduce((total, { difference }) => total + pick(difference), 0);

/**
 * Several new copies share this object. finishPreview puts a new preview in its place, so it must
 * not be changed itself.
 */
const EMPTY_TOTALS = { toCreate: 0, toUpdate: 0, toDelete: 0, unchanged: 0 };

export function copyRoutes(world: World, openDatabase: OpenDatabase): Record<string, ViewerHandler> {
  const copies = new Map<string, DataCopy>();
  const jobs = new Map<string, Job>();
  /** Take back what the copies wrote. */
  const undo = new Map<string, () => void>();
  const now = () => world.now().toISOString();

  const signInsOf = ({ projectKey, sourceEnvironment, targetEnvironment, mode }: DataCopy): Difference =>
    compare(openDatabase(projectKey, sourceEnvironment).signIns, openDatabase(projectKey, targetEnvironment).signIns, {
      removes: mode === 'replace',
    });

  // Compares the databases as they are at the moment of the call. An apply therefore writes the
  // differences of that moment, which may no longer be those of the preview.
  const partsOf = (copy: DataCopy): Part[] => {
    const source = openDatabase(copy.projectKey, copy.sourceEnvironment).documents;
    const target = openDatabase(copy.projectKey, copy.targetEnvironment).documents;
    return copy.collections.map((path) => {
      // For the path "orders", the key "orders/a1" belongs in either scope and "orders/a1/lines/1"
      // only in a tree. The slash in the prefix keeps "orders2/x" out.
      const belongs = (key: string) =>
        key.startsWith(`${path}/`) && (copy.scope === 'tree' || !key.slice(path.length + 1).includes('/'));
      return { path, difference: compare(source, target, { belongs, removes: copy.mode === 'replace' }) };
    });
  };

  function finishPreview(copy: DataCopy, at = now()): void {
    const collections = partsOf(copy).map(({ path, difference }) => ({
      path,
      ...countsOf(difference),
      samples: samplesOf(difference).map(({ key, kind }) => ({
        id: key.slice(path.length + 1),
        kind,
        changedFields: kind === 'update' ? changedFields(difference.target.get(key), difference.source.get(key)) : [],
      })),
    }));
    const total = (name: keyof typeof EMPTY_TOTALS) => collections.reduce((all, counts) => all + counts[name], 0);
    // One source collection without documents makes the whole preview inapplicable, and the apply
    // route then refuses.
    const empty = collections.filter(({ sourceCount }) => sourceCount === 0).map(({ path }) => path);
    const signIns = copy.includeAuth ? signInsOf(copy) : null;
    copy.preview = {
      generatedAt: at,
      applicable: empty.length === 0,
      problems: empty.map((path) => `コピー元の ${path} にドキュメントがありません`),
      notes: copy.scope === 'tree' ? [] : ['サブコレクションはコピーされません'],
      collections,
      totals: {
        toCreate: total('toCreate'),
        toUpdate: total('toUpdate'),
        toDelete: total('toDelete'),
        unchanged: total('unchanged'),
      },
      ...(signIns && {
        auth: { ...countsOf(signIns), samples: samplesOf(signIns).map(({ key, kind }) => ({ id: key, kind })) },
      }),
    };
    // Also clears an earlier error, so a failed copy that is previewed again can be applied.
    Object.assign(copy, { status: 'previewed', error: null, progress: null, updatedAt: at });
  }

  function finishApply(copy: DataCopy, actor: Pick<Person, 'id' | 'displayName'>, at = now()): void {
    const target = openDatabase(copy.projectKey, copy.targetEnvironment);
    // All differences, the sign-ins' included, are taken before the first write, so no write
    // affects a later comparison.
    const parts = partsOf(copy);
    const signIns = copy.includeAuth ? signInsOf(copy) : null;
    // Each write returns the function that takes it back, and these are kept for the rollback.
    const steps = parts.map(({ difference }) => write(target.documents, difference));
    if (signIns) steps.push(write(target.signIns, signIns));
    undo.set(copy.id, () => {
      for (const step of steps) step();
    });
    const [created, updated, deleted] = [
      sum(parts, ({ create }) => create.length),
      sum(parts, ({ update }) => update.length),
      sum(parts, ({ remove }) => remove.length),
    ];
    // The commit count covers documents only, not sign-ins: 450 changes make 3 commits, and none
    // make 0.
    Object.assign(copy, {
      ...{ status: 'applied', appliedAt: at, appliedBy: actor.id, appliedByName: actor.displayName },
      result: {
        ...{ created, updated, deleted },
        commitCount: Math.ceil((created + updated + deleted) / DOCUMENTS_PER_CHUNK),
        snapshotKey: `snapshots/${copy.id}`,
        ...(signIns && {
          auth: { created: signIns.create.length, updated: signIns.update.length, deleted: signIns.remove.length },
        }),
      },
      progress: null,
      updatedAt: at,
    });
  }

  function finishRollback(copy: DataCopy, actor: Pick<Person, 'id' | 'displayName'>, at = now()): void {
    // A failed copy that was never applied has no undo function and no result. It still ends as
    // rolled back, with all counts at zero.
    undo.get(copy.id)?.();
    // Undoing swaps the roles: 10 created, 4 updated and 2 deleted become 6 restored and 10
    // deleted.
    const { created = 0, updated = 0, deleted = 0, commitCount = 0, auth } = copy.result ?? {};
    Object.assign(copy, {
      status: 'rolled_back',
      rollback: {
        ...{ at, by: actor.id, byName: actor.displayName },
        ...{ restored: updated + deleted, deleted: created, commitCount, skipped: 0 },
        ...(auth && { auth: { restored: auth.updated + auth.deleted, deleted: auth.created } }),
      },
      progress: null,
      updatedAt: at,
    });
  }

  /** Does a step at once, or begins it where the copy runs in the background. */
  function run(copy: DataCopy, phase: CopyProgress['phase'], finish: () => void): void {
    // The finishing function sets the status itself, so a synchronous step never shows one of the
    // "-ing" statuses set below.
    if (copy.execution === 'sync') {
      finish();
      return;
    }
    const isTree = copy.scope === 'tree';
    // The larger side sets the work. With 900 documents in the source and 400 in the target, a
    // tree takes 10 seconds after the counting, and its rollback counts 5 chunks.
    const documents = sum(partsOf(copy), ({ source, target }) => Math.max(source.size, target.size));
    const isRollback = phase === 'rollback';
    jobs.set(copy.id, {
      phase,
      finish,
      startedAt: world.now().getTime(),
      duration: isTree ? (documents / DOCUMENTS_PER_SECOND) * 1000 : copy.collections.length * MS_PER_COLLECTION,
      total: isTree ? (isRollback ? Math.ceil(documents / DOCUMENTS_PER_CHUNK) : documents) : copy.collections.length,
      unit: isTree ? (isRollback ? 'chunk' : 'document') : 'collection',
    });
    // These statuses are in no list that the routes pass to requireStatus, so no second step can
    // start while one runs.
    copy.status = ({ preview: 'previewing', apply: 'applying', rollback: 'rolling_back' } as const)[phase];
    // Fills in the first progress, so the answer to the starting request already carries it.
    settle(copy);
  }

  /** Brings a copy to where its step has come by now. */
  function settle(copy: DataCopy): DataCopy {
    const job = jobs.get(copy.id);
    if (!job) return copy;
    // Negative while the platform still counts. During that time progress stays at nothing, and
    // the total shows 0 unless the unit is collections.
    const age = world.now().getTime() - job.startedAt - COUNTING_MS;
    if (age >= job.duration) {
      jobs.delete(copy.id);
      // Finishing dates the copy by this request, not by the moment at which the job fell due.
      job.finish();
      return copy;
    }
    // Nine seconds into a job of 900 documents and 10 seconds, the age is 5 seconds and the part
    // 0.5. That gives 450 completed and, of three collections, the second as the current one.
    const part = Math.max(0, age) / job.duration;
    copy.progress = {
      phase: job.phase,
      completed: Math.floor(part * job.total),
      total: age < 0 && job.unit !== 'collection' ? 0 : job.total,
      unit: job.unit,
      currentCollection: copy.collections[Math.floor(part * copy.collections.length)] ?? null,
      updatedAt: now(),
    };
    copy.updatedAt = copy.progress.updatedAt;
    return copy;
  }

  // Only stores the copy. The caller must see to the preview, and until then `applicable` is
  // false.
  function create(
    projectKey: string,
    input: NewCopy,
    requestedBy: string,
    { id, at = now() }: { id?: string; at?: string } = {},
  ): DataCopy {
    const copy: DataCopy = {
      id: id ?? newId(),
      projectKey,
      ...input,
      requestedBy,
      preview: {
        ...{ generatedAt: at, applicable: false, problems: [], notes: [], collections: [] },
        totals: EMPTY_TOTALS,
      },
      status: 'previewing',
      progress: null,
      ...{ appliedAt: null, appliedBy: null, appliedByName: null, result: null, error: null, rollback: null },
      createdAt: at,
      updatedAt: at,
      ticketDeleted: false,
    };
    copies.set(copy.id, copy);
    return copy;
  }

  const before = (minutes: number) => new Date(world.now().getTime() - minutes * 60_000).toISOString();
  let isPlanted = false;
  /** The first who asks waits for the samples, which compare whole databases. */
  function allCopies() {
    if (isPlanted) return copies;
    // Set before the loop, so the samples are planted once.
    isPlanted = true;
    // The order of the samples matters: one that is applied writes to the databases, and those
    // after it are compared with the result.
    for (const { projectKey, by, minutesAgo, appliedMinutesAgo, stoppedBy, ...input } of sampleCopies) {
      const actor = world.people.get(stableId(`person ${by}`)) as Person;
      // Built from the title, so two samples with the same title would share one entry in
      // `copies`.
      const id = stableId(`copy ${input.title}`);
      const copy = create(projectKey, { ...input, requestedByName: actor.displayName }, actor.id, {
        id,
        at: before(minutesAgo),
      });
      // Calls the finishing functions directly, past run, so that a sample needs no waiting and
      // keeps its earlier date.
      finishPreview(copy, before(minutesAgo));
      if (appliedMinutesAgo !== undefined) finishApply(copy, actor, before(appliedMinutesAgo));
      // Comes last, because both finishing functions set the status themselves.
      if (stoppedBy) Object.assign(copy, { status: 'failed', error: stoppedBy });
    }
    return copies;
  }

  const copyFor = (arrived: Arrived, viewer: Person): DataCopy => {
    const { key } = projectFor(world, viewer, arrived.param('key'));
    const copy = allCopies().get(arrived.param('id'));
    // A missing copy and one of another project give the same refusal.
    if (copy?.projectKey !== key) throw new Refusal(404, 'コピーが見つかりません');
    // Settling comes before the routes check the status, so a step that is already due doesn't
    // block the next one.
    return settle(copy);
  };
  const requireStatus = ({ status }: DataCopy, ...wanted: DataCopy['status'][]) => {
    if (!wanted.includes(status)) throw new Refusal(409, 'このコピーは、いまその操作ができる状態ではありません');
  };

  const path = '/api/data-maintenance/projects/:key/copies';
  return {
    [`GET ${path}`]: (arrived, viewer) => {
      const { key } = projectFor(world, viewer, arrived.param('key'));
      const own = [...allCopies().values()].filter(({ projectKey }) => projectKey === key).map(settle);
      // ISO times sort correctly as text, so this puts the newest first before cutting the list at
      // 100.
      return { copies: own.sort((a, b) => b.createdAt.localeCompare(a.createdAt)).slice(0, 100) };
    },
    [`GET ${path}/:id`]: (arrived, viewer) => ({ copy: copyFor(arrived, viewer) }),
    [`POST ${path}`]: (arrived, viewer) => {
      const { key } = projectFor(world, viewer, arrived.param('key'));
      const input = readJson(arrived, newCopySchema);
      requireWritable(key, input.targetEnvironment);
      const copy = create(key, input, viewer.id);
      run(copy, 'preview', () => finishPreview(copy));
      return { copy };
    },
    [`POST ${path}/:id/preview`]: (arrived, viewer) => {
      const copy = copyFor(arrived, viewer);
      requireStatus(copy, 'previewed', 'failed');
      run(copy, 'preview', () => finishPreview(copy));
      return { copy };
    },
    [`POST ${path}/:id/apply`]: (arrived, viewer) => {
      const copy = copyFor(arrived, viewer);
      requireConfirmation(arrived, copy.targetEnvironment);
      requireWritable(copy.projectKey, copy.targetEnvironment);
      requireStatus(copy, 'previewed');
      // Checked after the status, since a preview that is still running isn't applicable either
      // and should be refused for its status.
      if (!copy.preview.applicable) throw new Refusal(409, 'プレビューの問題を解消してください');
      run(copy, 'apply', () => finishApply(copy, viewer));
      return { copy };
    },
    [`POST ${path}/:id/rollback`]: (arrived, viewer) => {
      const copy = copyFor(arrived, viewer);
      requireConfirmation(arrived, copy.targetEnvironment);
      // A failed copy may be rolled back too, because it may have written before it stopped.
      requireStatus(copy, 'applied', 'failed');
      run(copy, 'rollback', () => finishRollback(copy, viewer));
      return { copy };
    },
    // Removes only the entry. What the copy wrote stays in the target, and a rollback can no
    // longer find it.
    [`DELETE ${path}/:id`]: (arrived, viewer) => ({ deleted: copies.delete(copyFor(arrived, viewer).id) }),
  };
}
