import type { CloudRunErrorGroup } from '#shared/incidents/cloudRunErrors';
import { INCIDENT_REPORT_MAX } from '#shared/incidents/investigation';

/** An error of the logs in the words of an incident report. A long log is cut: the report has its limit. */
export function buildIncidentReportFromCloudRunError(group: CloudRunErrorGroup, environmentLabel: string): string {
  const { service, count, firstSeen, lastSeen, httpStatuses, paths, revisions, samples, title } = group;
  const list = (name: string, values: readonly (string | number)[]) =>
    values.length > 0 ? [`- ${name}: ${values.join(', ')}`] : [];
  const head = [
    `Cloud Run（${environmentLabel}・${service}）で次のエラーが出ています。`,
    `- 件数: ${count}件（${firstSeen} 〜 ${lastSeen}）`,
    ...list('HTTPステータス', httpStatuses),
    ...list('パス', paths),
    ...list('リビジョン', revisions),
    '',
    '代表的なログ:',
    '```\n',
  ].join('\n');
  const foot = '\n```';
  const log = samples[0]?.text ?? title;
  const room = Math.max(0, INCIDENT_REPORT_MAX - head.length - foot.length);
  return `${head}${log.length > room ? `${log.slice(0, Math.max(0, room - 1))}…` : log}${foot}`;
}
