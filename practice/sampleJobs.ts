/**
 * Provides two finished jobs of one CI run, a build that succeeds and a test job that fails, each
 * with its steps and its log as a single text. The step helper marks every step as completed and
 * as successful unless told otherwise, so only the failed and the skipped step name a conclusion.
 * The failure has to appear in three places that agree: the conclusion of the job, its failed step
 * and the error lines in the log.
 */
const step = (name: string, conclusion = 'success') => ({ name, status: 'completed', conclusion });

const stamped = (lines: readonly string[]) =>
  lines.map((line, index) => `2026-01-09T05:12:${String(index % 60).padStart(2, '0')}.4938271Z ${line}\n`).join('');

/** The jobs of every sample run on GitHub: a test fails. */
export const sampleJobs = [
  {
    id: 50104411,
    name: 'build',
    status: 'completed',
    conclusion: 'success',
    steps: [step('Set up job'), step('Install'), step('Type check'), step('Build')],
    log: stamped(['vite v7 building for production...', '✓ 1284 modules transformed.']),
  },
  {
    id: 50104412,
    name: 'test',
    status: 'completed',
    conclusion: 'failure',
    steps: [
      step('Set up job'),
      step('Install'),
      step('Test', 'failure'),
      step('Upload coverage', 'skipped'),
      step('Post job'),
    ],
    log: stamped([
      '##[group]Run npm test',
      ' ✓ src/credit/limit.test.ts (12 tests) 318ms',
      ' ❯ src/orders/shipping.test.ts (8 tests | 1 failed) 1204ms',
      '   × 与信枠を超えた受注は出荷できない',
      "     AssertionError: expected '出荷待ち' to be '保留'",
      '       at src/orders/shipping.test.ts:64:31',
      '',
      ' Test Files  1 failed | 211 passed (212)',
      '##[error]Process completed with exit code 1.',
    ]),
  },
];
