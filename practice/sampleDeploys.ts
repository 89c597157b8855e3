/*
 * Supplies fixed deployment data for the sample products: the branch behind each environment, a
 * history of past deployments and the lines of a build log. Times are stored as ages rather than
 * dates, so the history stays recent whenever it is read.
 */
import type { Environment, EnvironmentBranches } from '#shared/operations/deployment';

/**
 * An entry without an error stands for a deployment that did not fail.
 */
interface SampleDeployment {
  environment: Environment;
  /**
   * A day is 1,440 minutes, so 4 * 1440 means four days ago.
   */
  minutesAgo: number;
  /** Why it failed. */
  error?: string;
}

/**
 * Two products use this very object, and others spread it into a copy before setting an
 * environment to null, which leaves the shared one intact.
 */
const own = { dev: 'dev', test: 'test', staging: 'staging', production: 'production' };

/** Behind which branch each environment stands. */
export const sampleBranches: Readonly<Record<string, EnvironmentBranches>> = {
  pelorin: own,
  fendral: own,
  qtm: { dev: 'dev', test: 'app-test', staging: 'app-staging', production: 'app-production' },
  'tavin-hr': { ...own, staging: null },
  morva: { ...own, staging: null, production: null },
};

/**
 * Puts a heading line above the given log lines, one per line, to follow the reason in an error
 * text.
 */
const lastLines = (...lines: string[]) => `直近のビルドログ:\n${lines.join('\n')}`;

/**
 * Each list runs from the oldest to the newest, so new entries belong where their age fits.
 * Pelorin's failed staging build at 1,490 minutes is followed by a good one an hour later. Morva
 * has no entry, so looking it up gives undefined.
 */
export const sampleDeployments: Readonly<Record<string, readonly SampleDeployment[]>> = {
  pelorin: [
    { environment: 'production', minutesAgo: 4 * 1440 },
    { environment: 'dev', minutesAgo: 1710 },
    { environment: 'test', minutesAgo: 1580 },
    {
      environment: 'staging',
      minutesAgo: 1490,
      error: `ビルドに失敗しました。送り状の型が合いません。\n${lastLines(
        '[09:14:02] npm run build',
        "[09:14:31] src/shipping/label.ts(48,11): error TS2322: Type 'string | null' is not assignable to type 'string'.",
        '[09:14:31] npm error Lifecycle script `build` failed with error: code 2',
        '[09:14:32] Build failed',
      )}`,
    },
    { environment: 'staging', minutesAgo: 1430 },
    { environment: 'dev', minutesAgo: 196 },
    { environment: 'test', minutesAgo: 142 },
    { environment: 'dev', minutesAgo: 38 },
  ],
  fendral: [
    { environment: 'production', minutesAgo: 9 * 1440 },
    { environment: 'staging', minutesAgo: 2 * 1440 },
    { environment: 'test', minutesAgo: 310 },
    { environment: 'dev', minutesAgo: 95 },
  ],
  qtm: [
    { environment: 'test', minutesAgo: 3 * 1440 },
    { environment: 'dev', minutesAgo: 400 },
  ],
  'tavin-hr': [{ environment: 'test', minutesAgo: 820 }],
};

/** What a build writes, from its start to its end. */
export const BUILD_LOG = [
  'リポジトリを取得しています',
  'Node.js 24.4.1 を使用します',
  'npm ci --prefer-offline',
  'added 1284 packages in 9s',
  'npm run build',
  'vite v8.1.0 building for production...',
  '✓ 2318 modules transformed.',
  'dist/assets/index-Cq81xLme.js   812.40 kB │ gzip: 246.17 kB',
  '✓ built in 11.82s',
  'コンテナイメージを作成しています',
  'イメージを登録しました',
  '新しいバージョンへ切り替えています',
  'ヘルスチェックに応答しました',
] as const;
