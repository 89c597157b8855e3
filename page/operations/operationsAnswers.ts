import { ENVIRONMENTS, type Environment } from '#shared/operations/deployment';
import { formatCostDollars } from '../costs';
import {
  deploymentSignal,
  isAutomationKnown,
  type OverviewCostSummary,
  overviewEnvironmentLabel,
  platformConcerns,
  productionReport,
  serviceSignal,
} from './overviewSignals';
import type { ProjectOverview } from './overviewStore';

/** What the console itself can say about the state of things, from what the dashboard has read. */
export interface KnownState {
  projects: readonly ProjectOverview[];
  costs: OverviewCostSummary;
  /** Something of it is older than it should be. */
  isStale: boolean;
  /** What the dashboard could not read, in sentences. */
  sourceIssues: readonly string[];
}

/** Questions for causes and ways, and orders, need somebody who thinks. */
const NEEDS_THOUGHT = /なぜ|原因|方法|どうすれば|実行して|変更|して(ください|ほしい)/;
const ABOUT_COSTS = /費用|コスト|いくら|料金/;
const ABOUT_DEPLOYMENTS = /デプロイ|反映|リリース/;
const ABOUT_PLATFORM = /tavin.?dev.?ops|タヴィン|基盤|自動実行|同期/su;
const ABOUT_PRODUCTION = /本番|エラー|障害/;

const ENVIRONMENT_NAMES: Readonly<Record<Environment, readonly string[]>> = {
  dev: ['dev', '開発'],
  test: ['test', 'テスト'],
  staging: ['staging', 'ステージング'],
  production: ['production', '本番'],
};

/** The answer to a question about the state of things; null when it takes more than the known state. */
export function answerOperationsQuestion(question: string, state: KnownState): string | null {
  if (NEEDS_THOUGHT.test(question)) return null;
  const projects = projectsAskedFor(question, state.projects);
  const opening = state.isStale ? '前回取得した情報です。' : '取得済みの情報では、';
  const about = (nothingKnown: string, answer: () => string) =>
    projects.length === 0 ? nothingKnown : `${opening}${answer()}`;

  // A question with words of two kinds is one of the first kind.
  if (ABOUT_COSTS.test(question)) return `${opening}${costAnswer(state.costs)}`;
  if (ABOUT_DEPLOYMENTS.test(question)) {
    return about('デプロイの情報を確認中です。', () => deploymentAnswer(projects, environmentsAskedFor(question)));
  }
  if (ABOUT_PLATFORM.test(question)) {
    return about(
      'tavin-dev-opsの状態はまだ確認できていません。',
      () => `${state.sourceIssues.join('')}${projects.map(platformAnswer).join('。')}。`,
    );
  }
  if (ABOUT_PRODUCTION.test(question)) {
    return about('本番ログを確認中です。', () => {
      const answers = projects.map((project) => `${project.name}は${serviceSignal(project).label}`);
      return `${answers.join('。')}。直近1時間の本番ログが対象です。`;
    });
  }
  return null;
}

/** The project that the question names, by its name or its key, or all. One may lie within another: the longer is meant. */
function projectsAskedFor(question: string, projects: readonly ProjectOverview[]): readonly ProjectOverview[] {
  const named = projects
    .flatMap((project) => [project.name, project.id].map((name) => ({ project, name: name.toLowerCase() })))
    .toSorted((a, b) => b.name.length - a.name.length)
    .find(({ name }) => question.toLowerCase().includes(name));
  return named ? [named.project] : projects;
}

function environmentsAskedFor(question: string): readonly Environment[] {
  const text = question.toLowerCase();
  const named = ENVIRONMENTS.filter((id) => ENVIRONMENT_NAMES[id].some((name) => text.includes(name)));
  return named.length > 0 ? named : ENVIRONMENTS;
}

function costAnswer({ total, period, forecast, partial }: OverviewCostSummary): string {
  if (total === null) return '費用は未取得です。';
  const expected = forecast === null ? '未取得' : formatCostDollars(forecast);
  const amounts = `${period ?? '今月'}の費用は${formatCostDollars(total)}、月末見込みは${expected}です。`;
  return `全プロジェクト共通の${amounts}固定費と推計を含みます。${partial ? '一部の費用は未取得です。' : ''}`;
}

function deploymentAnswer(projects: readonly ProjectOverview[], environments: readonly Environment[]): string {
  const answers = projects.map((project) => {
    const states = environments.map((id) => `${overviewEnvironmentLabel(id)}が${deploymentSignal(project, id).label}`);
    return `${project.name}は、${states.join('、')}`;
  });
  return `${answers.join('。')}。`;
}

function platformAnswer(project: ProjectOverview): string {
  const concerns = platformConcerns(project).slice(0, 2);
  if (concerns.length > 0) return `${project.name}は${concerns.map(({ title }) => title).join('、')}`;
  return isAutomationKnown(project)
    ? `${project.name}は確認できた自動実行の異常はありません`
    : `${project.name}は自動実行の状態は未確認`;
}

const CONTEXT_MAX = 28_000;
const TOP_ERRORS = 3;

interface ContextState extends Pick<KnownState, 'projects' | 'costs'> {
  checkedAt: string | null;
  loading: boolean;
  error: string | null;
  costCapturedAt: string | undefined;
  costError: string | null;
}

/** The known state as an AI reads it: the projects last, for what is too long loses its end. */
export function operationsContext({ projects, ...state }: ContextState): string {
  const text = JSON.stringify({
    ...state,
    projects: projects.map((project) => ({
      name: project.name,
      checkedAt: project.checkedAt,
      production: serviceSignal(project),
      productionErrors: productionReport(project)
        ?.groups.slice(0, TOP_ERRORS)
        .map(({ title, count }) => ({ title, count })),
      deployments: ENVIRONMENTS.map((environment) => ({ environment, ...deploymentSignal(project, environment) })),
      operations: project.operations?.status ?? 'unknown',
      concerns: platformConcerns(project),
    })),
  });
  return text.slice(0, CONTEXT_MAX);
}
