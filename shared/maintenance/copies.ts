import { firstProblem, resultOf, z } from '../lib/schema';
import { collectionPathSchema, MAX_PATH_LENGTH } from './documents';
import {
  confirmationSchema,
  type DataMaintenanceEnvironment,
  dataMaintenanceEnvironmentSchema,
  purposeSchema,
  recordFields,
  teamNameSchema,
  titleSchema,
} from './environments';

/** Copies of documents from one environment of a project into another. */

/** Either the documents of chosen collections, or everything beneath fixed root documents. */
export const copyScopeSchema = z.enum(['collections', 'tree']);
export type CopyScope = z.infer<typeof copyScopeSchema>;

export const copyModeSchema = z.enum(['replace', 'upsert']);
export type CopyMode = z.infer<typeof copyModeSchema>;
export const COPY_MODE_LABELS: Readonly<Record<CopyMode, string>> = {
  replace: '置き換え(コピー元に無いものは削除)',
  upsert: '上書き追加(コピー先だけにあるものは残す)',
};

/** Whether the platform answers each step when it is done, or runs it in the background and tells how far it is. */
export const copyExecutionSchema = z.enum(['sync', 'async']);
export type CopyExecution = z.infer<typeof copyExecutionSchema>;

export const MASTER_ROOT = 'tavin-ERP-master/v0';
export const TRANSACTION_ROOT = 'tavin-ERP-transaction/v0';
export const TREE_COPY_ROOTS = [MASTER_ROOT, TRANSACTION_ROOT] as const;
export type TreeCopyRoot = (typeof TREE_COPY_ROOTS)[number];
export const TREE_COPY_ROOT_LABELS: Readonly<Record<TreeCopyRoot, string>> = {
  [MASTER_ROOT]: 'マスタ配下',
  [TRANSACTION_ROOT]: 'トランザクション配下',
};

/** So much is written at once that nobody may do it to the data that customers work with. */
export const isTreeCopyBlockedTarget = (environment: DataMaintenanceEnvironment): boolean =>
  environment === 'production';
export const TREE_COPY_PRODUCTION_MESSAGE = '丸ごとコピーは本番環境をコピー先に選べません';

export const MAX_COPY_COLLECTIONS = 200;

const withoutRepeats = (paths: readonly string[]): boolean => new Set(paths).size === paths.length;

export const copyCollectionsSchema = z
  .array(collectionPathSchema)
  .min(1, 'コピーするコレクションを1つ以上選んでください')
  .max(MAX_COPY_COLLECTIONS, `コレクションは${MAX_COPY_COLLECTIONS}件までです`)
  .refine(withoutRepeats, '同じコレクションが重複しています');

export const treeRootsSchema = z
  .array(
    z.string().trim().pipe(z.enum(TREE_COPY_ROOTS, '丸ごとコピーはマスタ配下・トランザクション配下だけ指定できます')),
  )
  .min(1, '丸ごとコピーの対象を選んでください')
  .refine(withoutRepeats, '同じ対象が重複しています');

export const collectionEntrySchema = z.object({ id: z.string(), path: z.string() });
export type CollectionEntry = z.infer<typeof collectionEntrySchema>;
export const collectionsResultSchema = resultOf({ collections: z.array(collectionEntrySchema) });

const changeKindSchema = z.enum(['create', 'update', 'delete']);
const changeCounts = {
  toCreate: z.number(),
  toUpdate: z.number(),
  toDelete: z.number(),
  unchanged: z.number(),
};

export const copySampleSchema = z.object({
  id: z.string(),
  kind: changeKindSchema,
  changedFields: z.array(z.string()).default([]),
});
export const copyCollectionPreviewSchema = z.object({
  path: z.string(),
  sourceCount: z.number(),
  targetCount: z.number(),
  ...changeCounts,
  samples: z.array(copySampleSchema).default([]),
});

/** The people who sign in to the project's application. */
export const authCopyPreviewSchema = z.object({
  sourceCount: z.number(),
  targetCount: z.number(),
  ...changeCounts,
  samples: z.array(z.object({ id: z.string(), kind: changeKindSchema })).default([]),
});

export const copyPreviewSchema = z.object({
  generatedAt: z.string(),
  applicable: z.boolean(),
  /** What prevents applying. */
  problems: z.array(z.string()).default([]),
  /** What people should know and need not mend. */
  notes: z.array(z.string()).default([]),
  collections: z.array(copyCollectionPreviewSchema),
  totals: z.object(changeCounts),
  auth: authCopyPreviewSchema.optional(),
});
export type CopyPreview = z.infer<typeof copyPreviewSchema>;

export const copyStatusSchema = z.enum([
  'previewing',
  'previewed',
  'applying',
  'applied',
  'failed',
  'rolling_back',
  'rolled_back',
]);
export type CopyStatus = z.infer<typeof copyStatusSchema>;

export const copyProgressSchema = z.object({
  phase: z.enum(['preview', 'apply', 'rollback']),
  completed: z.number(),
  /** 0 until the platform has counted. */
  total: z.number(),
  unit: z.enum(['collection', 'document', 'chunk']).default('collection'),
  currentCollection: z.string().nullable(),
  updatedAt: z.string(),
});
export type CopyProgress = z.infer<typeof copyProgressSchema>;

const copyOutcomeSchema = z.object({
  created: z.number(),
  updated: z.number(),
  deleted: z.number(),
  commitCount: z.number(),
  /** The target as it was saved before anything was written. */
  snapshotKey: z.string().nullable().default(null),
  auth: z.object({ created: z.number(), updated: z.number(), deleted: z.number() }).optional(),
});
const copyRollbackSchema = z.object({
  at: z.string(),
  by: z.string(),
  byName: z.string(),
  restored: z.number(),
  deleted: z.number(),
  commitCount: z.number(),
  /** Collections that a run which failed part-way had not saved yet. */
  skipped: z.number().default(0),
  auth: z.object({ restored: z.number(), deleted: z.number() }).optional(),
});

/** What is copied, and how. */
const choiceFields = {
  sourceEnvironment: dataMaintenanceEnvironmentSchema,
  targetEnvironment: dataMaintenanceEnvironmentSchema,
  mode: copyModeSchema,
  scope: copyScopeSchema.default('collections'),
  includeAuth: z.boolean().default(false),
  /** Collections, or the roots of a tree copy. */
  collections: z.array(z.string()),
};

export const dataCopySchema = z.object({
  ...recordFields,
  ...choiceFields,
  preview: copyPreviewSchema,
  status: copyStatusSchema,
  execution: copyExecutionSchema.default('sync'),
  progress: copyProgressSchema.nullable().default(null),
  /** What was written, also by a run that failed part-way. */
  result: copyOutcomeSchema.nullable(),
  rollback: copyRollbackSchema.nullable(),
});
export type DataCopy = z.infer<typeof dataCopySchema>;

export const listCollectionsInputSchema = z.object({
  teamName: teamNameSchema,
  environment: dataMaintenanceEnvironmentSchema,
  /** The document whose collections are wanted; empty for those of the database itself. */
  parent: z
    .string()
    .trim()
    .max(MAX_PATH_LENGTH)
    .refine(
      (parent) => parent === '' || parent.split('/').length % 2 === 0,
      '親はドキュメントのパス(偶数段)を指定してください',
    )
    .default(''),
});

export type ListCollectionsInput = z.input<typeof listCollectionsInputSchema>;

export const createCopyInputSchema = z
  .object({
    teamName: teamNameSchema,
    ...choiceFields,
    title: titleSchema,
    purpose: purposeSchema,
    createTicket: z.boolean().default(true),
    execution: copyExecutionSchema.default('sync'),
  })
  .superRefine((copy, context) => {
    const addProblem = (field: keyof typeof copy, message: string) =>
      context.addIssue({ code: 'custom', path: [field], message });

    if (copy.sourceEnvironment === copy.targetEnvironment) {
      addProblem('targetEnvironment', 'コピー元とコピー先は別の環境にしてください');
    }
    const wanted = (copy.scope === 'tree' ? treeRootsSchema : copyCollectionsSchema).safeParse(copy.collections);
    if (!wanted.success) addProblem('collections', firstProblem(wanted.error, 'コピーの対象が不正です'));

    if (copy.scope === 'collections') {
      if (copy.includeAuth) addProblem('includeAuth', 'Auth のコピーは丸ごとコピーのときだけ選べます');
      return;
    }
    if (copy.execution !== 'async') addProblem('execution', '丸ごとコピーは一括で実行してください');
    if (isTreeCopyBlockedTarget(copy.targetEnvironment)) addProblem('targetEnvironment', TREE_COPY_PRODUCTION_MESSAGE);
  });
export type CreateCopyInput = z.infer<typeof createCopyInputSchema>;
/** As callers may give it, without what has a default. */
export type NewCopyInput = z.input<typeof createCopyInputSchema>;

export const getCopyInputSchema = z.object({ teamName: teamNameSchema, copyId: z.uuid() });
export type GetCopyInput = z.input<typeof getCopyInputSchema>;
export const copyActionInputSchema = z.object({
  teamName: teamNameSchema,
  copyId: z.uuid(),
  confirmation: confirmationSchema,
});
export type CopyActionInput = z.input<typeof copyActionInputSchema>;

export const copiesResultSchema = resultOf({ copies: z.array(dataCopySchema) });
/** The warning tells that the copy went well but its ticket could not be kept up to date. */
export const copyResultSchema = resultOf({ copy: dataCopySchema, warning: z.string().nullable().default(null) });
export type CopyResult = z.infer<typeof copyResultSchema>;
