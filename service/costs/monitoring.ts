/*
 * Adds up one Cloud Monitoring metric of one project from the start of the UTC month until now.
 * The exported functions choose only the alignment; fetchSum sends the query and reduces the
 * points that come back to one number. Missing or unreadable values count as 0, while a refused
 * request is thrown as a MonitoringError. Its flag tells the caller whether a different gcloud
 * account is worth trying.
 */
import { utcMonthStart } from '#shared/costs/month';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { fetchOutside, type Response } from '../core';

const MONITORING_ORIGIN = 'https://monitoring.googleapis.com';
const MONITORING_TIMEOUT_MS = 15_000;
const MIN_PERIOD_SECONDS = 60;

export class MonitoringError extends Failure {
  constructor(
    message: string,
    /** Another account may succeed. */
    readonly authFailure: boolean,
  ) {
    super(message);
  }
}

const refusalSchema = z.object({
  error: z.object({ details: z.array(z.looseObject({ reason: z.string().optional() })) }),
});

async function refusalOf(reply: Response, projectId: string): Promise<MonitoringError> {
  // A body that is no JSON or has another shape leaves details undefined, so that the status alone
  // decides below.
  const details = refusalSchema.safeParse(await reply.json().catch(() => null)).data?.error.details;
  // This test comes before those of the status: a disabled API that answers 403 would otherwise
  // read as a lack of permission and set authFailure, though another account cannot help.
  if (details?.find(({ reason }) => reason)?.reason === 'SERVICE_DISABLED') {
    return new MonitoringError(`Cloud Monitoring APIが無効です(プロジェクト ${projectId} で有効化が必要です)`, false);
  }
  if (reply.status === 401) {
    return new MonitoringError('gcloudの認証が失効しています(ターミナルで gcloud auth login を実行してください)', true);
  }
  if (reply.status === 403 || reply.status === 404) {
    const remedy = '閲覧できるアカウントで gcloud auth login してください';
    return new MonitoringError(`プロジェクト ${projectId} の閲覧権限がありません(${remedy})`, true);
  }
  return new MonitoringError(`Cloud Monitoring APIエラー(HTTP ${reply.status})`, false);
}

/** A value that says nothing counts nothing. */
const pointSchema = z
  .object({ value: z.object({ doubleValue: z.number().optional(), int64Value: z.coerce.number().optional() }) })
  .transform(({ value }) => value.doubleValue ?? value.int64Value ?? 0)
  .catch(0);
const seriesSchema = z.object({ points: z.array(pointSchema) }).catch({ points: [] });
/** Without use there are no series. */
const timeSeriesSchema = z.object({ timeSeries: z.array(seriesSchema) }).catch({ timeSeries: [] });

interface Alignment {
  period: number;
  aligner: 'ALIGN_SUM' | 'ALIGN_MEAN';
}

async function fetchSum(token: string, projectId: string, metricType: string, now: Date, alignment: Alignment) {
  const query = new URLSearchParams({
    filter: `metric.type="${metricType}"`,
    'interval.startTime': utcMonthStart(now).toISOString(),
    'interval.endTime': now.toISOString(),
    'aggregation.alignmentPeriod': `${alignment.period}s`,
    'aggregation.perSeriesAligner': alignment.aligner,
    'aggregation.crossSeriesReducer': 'REDUCE_SUM',
  });
  const reply = await fetchOutside(
    `${MONITORING_ORIGIN}/v3/projects/${encodeURIComponent(projectId)}/timeSeries?${query}`,
    { headers: { authorization: `Bearer ${token}` }, signal: AbortSignal.timeout(MONITORING_TIMEOUT_MS) },
  );
  if (!reply.ok) throw await refusalOf(reply, projectId);
  const { timeSeries } = timeSeriesSchema.parse(await reply.json().catch(() => null));
  // Hourly means of 4, 4 and 4 give 12, that is 12 unit hours. Without points the start value 0 is
  // the result.
  return timeSeries.flatMap(({ points }) => points).reduce((sum, value) => sum + value, 0);
}

/** A counter's increase since the month began. */
export function fetchMetricSum(token: string, projectId: string, metricType: string, now: Date): Promise<number> {
  const elapsed = Math.ceil((now.getTime() - utcMonthStart(now).getTime()) / 1000);
  // The period covers the whole span, so that a series yields one total instead of many. 30
  // seconds into the month elapsed is 30 and the period is raised to 60, the shortest that Cloud
  // Monitoring aligns to.
  const period = Math.max(elapsed, MIN_PERIOD_SECONDS);
  return fetchSum(token, projectId, metricType, now, { period, aligner: 'ALIGN_SUM' });
}

/** A size's hourly means, added up since the month began: its unit times hours. */
export const fetchVmMetricUnitHours = (token: string, projectId: string, metricType: string, now: Date) =>
  fetchSum(token, projectId, metricType, now, { period: 3600, aligner: 'ALIGN_MEAN' });
