/*
 * Pins the exact wording of the report for a small error group, and the cut that keeps a long log
 * within the limit.
 */
import { expect, test } from 'vitest';
import type { CloudRunErrorGroup } from '#shared/incidents/cloudRunErrors';
import { buildIncidentReportFromCloudRunError } from './errorReport';

/**
 * The empty lists check that their lines are left out, and without samples the title stands in for
 * the log.
 */
const group: CloudRunErrorGroup = {
  key: 'a',
  service: 'orders-api',
  title: '題名',
  severity: 'ERROR',
  count: 2,
  firstSeen: '2026-01-01T00:00:00Z',
  lastSeen: '2026-01-02T00:00:00Z',
  httpStatuses: [500, 502],
  paths: [],
  revisions: [],
  samples: [],
  consoleUrl: 'https://console.cloud.google.com/',
};

test('an error reads as an incident report, however long its log is', () => {
  expect(
    buildIncidentReportFromCloudRunError(group, '本番'),
  ).toBe(`Cloud Run（本番・orders-api）で次のエラーが出ています。
- 件数: 2件（2026-01-01T00:00:00Z 〜 2026-01-02T00:00:00Z）
- HTTPステータス: 500, 502

代表的なログ:
\`\`\`
題名
\`\`\``);
  // Longer on its own than the whole report may be.
  const sample = { timestamp: '', severity: 'ERROR', revision: null, httpStatus: null, text: 'x'.repeat(9000) };
  const long = buildIncidentReportFromCloudRunError({ ...group, samples: [sample] }, '本番');
  expect(long).toHaveLength(4000);
  // The cut falls inside the log, so the closing fence survives.
  expect(long).toMatch(/x…\n```$/);
});
