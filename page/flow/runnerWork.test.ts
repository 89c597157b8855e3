/*
 * Checks that earlier words win, case is ignored, and unknown names stay as they are.
 */
import { expect, test } from 'vitest';
import { operationLabel } from './runnerWork';

test.each([
  ['plan-review', 'レビュー'],
  ['Implement and verify', '検証'],
  ['reconcile', '後処理'],
  ['夜間の片付け', '夜間の片付け'],
])('calls the job "%s" %s', (job, label) => {
  expect(operationLabel(job)).toBe(label);
});
