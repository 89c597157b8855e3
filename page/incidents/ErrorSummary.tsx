/*
 * Sums up an error report in one card: key figures, a count per service, a bar chart over time and
 * the period covered. ErrorSummary picks the figures from the report and hands the buckets to
 * Histogram, which scales the bars against the largest one. Nothing is fetched or stored here.
 */
import clsx from 'clsx';
import type { CloudRunErrorReport } from '#shared/incidents/cloudRunErrors';
import { Card, Chip } from '../kit';
import { formatDayAndTime } from '../shell';

/**
 * Height of a bar without errors, so that a quiet period still shows as a low grey stub instead of
 * a gap.
 */
const EMPTY_PERCENT = 6;
/**
 * Lowest height for a bar with errors. It must stay above EMPTY_PERCENT, or a few errors could
 * look lower than none.
 */
const LEAST_PERCENT = 12;

/** How many errors there were, and when. */
export function ErrorSummary({ report }: { report: CloudRunErrorReport }) {
  // When `truncated` is set, `total` is only a lower bound, so the figure gets a plus sign and a
  // note appears below.
  const { total, truncated, groups, services, startTime, endTime } = report;
  // Undefined for an empty list, which shows a dash. Otherwise the first group supplies the latest
  // time, so the report has to list the most recently seen group first.
  const [newest] = groups;
  return (
    <Card className="flex flex-col gap-3">
      <div className="flex flex-wrap items-start gap-x-8 gap-y-3">
        <Stat label="エラー件数" value={`${total.toLocaleString()}${truncated ? '+' : ''}`} danger={total > 0} />
        <Stat label="種類" value={String(groups.length)} />
        <Stat label="最新" value={newest ? formatDayAndTime(newest.lastSeen) : '—'} />
        <div className="ml-auto flex min-w-0 flex-wrap justify-end gap-1.5">
          {services.map(({ service, count }) => (
            <Chip key={service}>
              <span className="font-mono">{service}</span> {count}
            </Chip>
          ))}
        </div>
      </div>
      <Histogram buckets={report.buckets} />
      <div className="flex justify-between text-xs text-mute tabular-nums">
        <span>{formatDayAndTime(startTime)}</span>
        <span>{formatDayAndTime(endTime)}</span>
      </div>
      {truncated && (
        <p className="text-xs text-warning">
          件数が多いため直近の分だけを集計しています。全件は Cloud Console で確認してください。
        </p>
      )}
    </Card>
  );
}

const Stat = ({ label, value, danger }: { label: string; value: string; danger?: boolean }) => (
  <div>
    <p className="text-xs text-mute">{label}</p>
    <p className={clsx('text-xl font-bold tabular-nums', danger && 'text-danger')}>{value}</p>
  </div>
);

function Histogram({ buckets }: Pick<CloudRunErrorReport, 'buckets'>) {
  // The 1 keeps the divisor positive; with no buckets, `Math.max` alone would give -Infinity. With
  // a largest count of 200, a bucket of 50 gets 25%, a bucket of 1 would get 0.5% and is raised to
  // 12%, and a bucket of 0 gets 6%.
  const largest = Math.max(1, ...buckets.map(({ count }) => count));
  return (
    <div role="img" aria-label="時間帯ごとのエラー件数" className="flex h-16 items-end gap-0.5">
      {buckets.map(({ start, count }) => (
        <div key={start} title={`${formatDayAndTime(start)}〜 ${count}件`} className="flex h-full flex-1 items-end">
          <div
            style={{ height: `${count > 0 ? Math.max(LEAST_PERCENT, (count / largest) * 100) : EMPTY_PERCENT}%` }}
            className={clsx('w-full rounded-sm', count > 0 ? 'bg-danger' : 'bg-ink/15')}
          />
        </div>
      ))}
    </div>
  );
}
