/*
 * Renders a table with a row for each team and a column for each environment, showing how the
 * latest deployment there stands. The store's data goes from the panel both to a summary badge in
 * the heading and to the cells; both ask deploymentSignal, so badge and cells agree on the tones.
 * Until the first reading is in, a loading block takes the table's place; after that, a team whose
 * project has not been read gets a row of placeholders. A press on a project's name or on one of
 * its cells ends in the same onOpen.
 */
import clsx from 'clsx';
import { ArrowUpRight, Rocket } from 'lucide-react';
import { ENVIRONMENTS, type Environment } from '#shared/operations/deployment';
import { EmptyState } from '../kit';
import { relativeTime } from '../shell';
import { Bone, OverviewLoading, OverviewPanel, SignalBadge, signalLook } from './OverviewParts';
import { deploymentSignal, overviewEnvironmentLabel, type SignalTone } from './overviewSignals';
import { expectedProjects, type OverviewStore, type ProjectOverview, useIsFirstReading } from './overviewStore';

interface DeploymentsPanelProps {
  overview: OverviewStore;
  /**
   * Gets the project alone: a press on a cell does not tell the receiver which environment was
   * meant.
   */
  onOpen(project: ProjectOverview): void;
}

export function DeploymentsPanel({ overview, onOpen }: DeploymentsPanelProps) {
  const { projects, loading, teams } = overview;
  return (
    <OverviewPanel
      title="デプロイの状況"
      label="02 / DEPLOYMENTS"
      icon={<Rocket className="size-4" aria-hidden />}
      action={<Summary projects={projects} />}
      loading={loading}
      note="各環境の最新の試行を表示。クリックすると反映履歴を開きます。"
    >
      {useIsFirstReading(overview) ? (
        <OverviewLoading kind="deploy" label="デプロイを確認しています…" rows={expectedProjects(overview)} />
      ) : projects.length > 0 ? (
        <table className="w-full table-fixed text-left">
          <thead>
            <tr className="h-8 text-xs text-mute">
              <th scope="col" className="w-[30%] pl-4 font-semibold">
                プロジェクト
              </th>
              {ENVIRONMENTS.map((environment) => (
                <th key={environment} scope="col" className="px-2 font-semibold last:w-[18.5%]">
                  {overviewEnvironmentLabel(environment)}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {teams.map((team) => {
              // Rows follow the order of teams, not of projects, so a row keeps its place when its
              // project arrives. Both kinds of row are 45 px high and share the team's id as key,
              // so the rows below do not jump at the swap.
              const project = projects.find(({ id }) => id === team.id);
              return project ? (
                <ProjectRow key={team.id} project={project} onOpen={() => onOpen(project)} />
              ) : (
                <UnreadRow key={team.id} name={team.name} />
              );
            })}
          </tbody>
        </table>
      ) : (
        <EmptyState title="デプロイ情報は未取得です" />
      )}
    </OverviewPanel>
  );
}

function Summary({ projects }: Pick<OverviewStore, 'projects'>) {
  // Yields one tone for each pair of project and environment, so the counts below are of
  // environments: a project that fails in two of them adds 2.
  const tones = projects.flatMap((project) => ENVIRONMENTS.map((id) => deploymentSignal(project, id).tone));
  const count = (tone: SignalTone) => tones.filter((other) => other === tone).length;
  const [running, failed] = [count('active'), count('danger')];
  // A count of zero leaves false, which the filter drops. With 2 running and 1 failed the badge
  // reads "2環境 反映中 / 1環境 失敗"; with neither, nothing is joined and the neutral text steps in. For
  // the badge's colour a single failure outweighs whatever is running.
  const parts = [running > 0 && `${running}環境 反映中`, failed > 0 && `${failed}環境 失敗`].filter(Boolean);
  return (
    <SignalBadge tone={failed > 0 ? 'danger' : running > 0 ? 'active' : 'muted'}>
      {parts.join(' / ') || '環境別の最新結果'}
    </SignalBadge>
  );
}

/**
 * The onOpen received here is already bound to the project, so the name and the cells pass it on
 * without arguments.
 */
function ProjectRow({ project, onOpen }: { project: ProjectOverview; onOpen(): void }) {
  return (
    <tr className="h-[45px] border-t border-line">
      <th scope="row" className="pl-2">
        <button
          type="button"
          title={project.name}
          onClick={onOpen}
          className="flex min-h-9 w-full cursor-pointer items-center gap-1 rounded-md px-2 text-left text-sm font-semibold hover:bg-hover"
        >
          <span className="truncate">{project.name}</span>
          <ArrowUpRight className="size-3.5 shrink-0 text-mute" aria-hidden />
        </button>
      </th>
      {ENVIRONMENTS.map((environment) => (
        <td key={environment} className="pr-1 last:pr-3">
          <Cell project={project} environment={environment} onOpen={onOpen} />
        </td>
      ))}
    </tr>
  );
}

interface CellProps {
  project: ProjectOverview;
  environment: Environment;
  onOpen(): void;
}

function Cell({ project, environment, onOpen }: CellProps) {
  // The aria-label replaces the button's visible text for screen readers, so it has to name
  // project, environment and state itself. Without a time the second line shows a dash, which
  // keeps the cell two lines high.
  const { label, tone, at, detail } = deploymentSignal(project, environment);
  return (
    <button
      type="button"
      title={detail}
      aria-label={`${project.name} ${overviewEnvironmentLabel(environment)} ${label}の詳細`}
      onClick={onOpen}
      className={clsx(
        'w-full cursor-pointer rounded-lg px-2 py-1 text-left text-xs leading-tight hover:brightness-95',
        signalLook(tone),
      )}
    >
      <span className="flex items-center gap-1.5 font-semibold whitespace-nowrap">
        <span
          aria-hidden
          className={clsx('size-1.5 shrink-0 rounded-full bg-current', tone === 'active' && 'animate-pulse')}
        />
        {label}
      </span>
      <span className="block text-mute tabular-nums">{at ? relativeTime(at) : '—'}</span>
    </button>
  );
}

/**
 * Has no button, because there is no ProjectOverview yet that onOpen could be given. One
 * placeholder per environment keeps the columns in line with the heading.
 */
const UnreadRow = ({ name }: { name: string }) => (
  <tr className="h-[45px] border-t border-line">
    <th scope="row" className="truncate px-4 text-sm font-normal text-mute">
      {name}
    </th>
    {ENVIRONMENTS.map((environment) => (
      <td key={environment} className="px-2">
        <Bone className="h-2.5 w-14" />
      </td>
    ))}
  </tr>
);
