import { resultOf, z } from '../lib/schema';

/** The verdict ledger: the platform's standing record of what is known about every case of a project. */

const count = z.int().min(0);

export const itv2TotalsSchema = z.object({
  total: count,
  /** Judged ok at least once; never goes down. */
  okEver: count,
  okCurrent: count,
  /** Counted in `okEver`, but settled otherwise since. */
  okEverOverridden: count.default(0),
  ngFiled: count,
  ngUnfiled: count,
  retryable: count,
  needsTriage: count,
  deferred: count,
  unexecuted: count,
  /** Ok, but the code behind them has changed since. */
  okStale: count,
});
export type Itv2Totals = z.infer<typeof itv2TotalsSchema>;

/** Why a case needs a look, with what each reason means. */
const ITV2_CATEGORIES = ['ng', 'blocked', 'skipped', 'recheck'] as const;
export type Itv2Category = (typeof ITV2_CATEGORIES)[number];

export const ITV2_CATEGORY_LABELS: Readonly<Record<Itv2Category, string>> = {
  ng: '不具合(NG)',
  blocked: '判定できず',
  skipped: '自動テスト対象外',
  recheck: '要再テスト',
};
export const ITV2_CATEGORY_DESCRIPTIONS: Readonly<Record<Itv2Category, string>> = {
  ng: '期待どおり動かなかったケースです。チケットを起票して修正します',
  blocked: '自動テストの実行は完了しましたが判断できなかったケースです。リリース判定時に人が確認してください',
  skipped: '外部システム連携などで自動テストできないケースです。手動で確認します',
  recheck: '一度OKになった後に担当画面のコードが変わったケースです。自動で再テストされます',
};

export const itv2NgCaseSchema = z.object({
  /** A unit id, a colon and a case id. */
  caseKey: z.string().min(1),
  category: z.enum(ITV2_CATEGORIES).default('ng'),
  unitId: z.string().min(1),
  unitName: z.string(),
  caseNo: z.string(),
  caseName: z.string(),
  verdict: z.string().min(1),
  notes: z.array(z.string()),
  issueId: z.string().nullable(),
  issueIdentifier: z.string().nullable(),
  lastJudgedAt: z.string().nullable(),
});
export type Itv2NgCase = z.infer<typeof itv2NgCaseSchema>;

export const itv2ProgressSchema = z.object({
  schemaVersion: z.literal('itv2-progress-1'),
  product: z.string().min(1),
  campaignId: z.string().min(1),
  generatedAt: z.string().min(1),
  /** Whether cases are being dispatched; the ledger itself stays. */
  dispatching: z.boolean().optional(),
  totals: itv2TotalsSchema,
  /** By unit id. */
  units: z.record(z.string(), itv2TotalsSchema),
  attentionCases: z.array(itv2NgCaseSchema).default([]),
});
export type Itv2Progress = z.infer<typeof itv2ProgressSchema>;
/** Null for a project that has no ledger. */
export const itv2ProgressResultSchema = resultOf({ progress: itv2ProgressSchema.nullable() });
