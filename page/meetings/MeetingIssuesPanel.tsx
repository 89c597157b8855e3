/*
 * Puts together the page section for tickets made from meetings: filter bar, notices, the list by
 * day, the button for more and the ticket drawer. The chosen project and filters are view
 * preferences; they feed the list hook, and the project also decides which contexts are loaded.
 * Those contexts, the board snapshot and the loaded tickets together supply the choices for states
 * and people. Changing the project closes the drawer and drops the conditions that belong to one
 * project, and a change made in the drawer reloads the list.
 */
import clsx from 'clsx';
import { NotebookPen, RefreshCw, SearchX } from 'lucide-react';
import type { TeamInfo } from '#shared/board/board';
import { normalizedProjectName, projectKeyFor, storedProjectName } from '#shared/core/registry';
import { useBoardStore } from '../board';
import { Button, Card, EmptyState, Loading, Notice, Panel } from '../kit';
import { type Choice, MeetingIssueFilters } from './MeetingIssueFilters';
import { MeetingIssueViews } from './MeetingIssueViews';
import { toEntry, useMeetingIssues, useProjectContexts, useProjects } from './meetingList';
import { useMeetingDrawer } from './ticketDrawer';
import { useMeetingViewPreference } from './viewPreferences';

interface MeetingIssuesPanelProps {
  /** The console's project, which can always be chosen. */
  teamName: string;
  /** The tickets are read anew when it changes. */
  refreshKey: unknown;
  /**
   * Goes to the drawer only; the list is read whether it is true or not.
   */
  active?: boolean;
}

const ALL_PROJECTS = '全プロジェクト';

/** The tickets that came of meetings. */
export function MeetingIssuesPanel({ teamName, refreshKey, active = true }: MeetingIssuesPanelProps) {
  // An empty string stands for all projects.
  const [projectName, setProjectName] = useMeetingViewPreference('projectName');
  const [filters, setFilters] = useMeetingViewPreference('filters');
  const snapshot = useBoardStore((store) => store.snapshot);
  const list = useMeetingIssues(projectName, filters, refreshKey);
  const directory = useProjects();
  const contexts = useProjectContexts(projectName, directory.projects);
  const drawer = useMeetingDrawer({ projectName, contexts, active, onChanged: list.reload });

  // The snapshot adds states and people only when it belongs to the chosen project. It is compared
  // by key, not by the name as typed. With all projects chosen it adds nothing here, though
  // toEntry below still receives it.
  const board = snapshot && projectName && snapshot.teamName === projectKeyFor(projectName) ? [snapshot] : [];
  // The board comes last on purpose: choicesOf keeps the last name for an id, so the board's names
  // win over those of the contexts, and these over the names stored with the tickets.
  const sources = [...contexts, ...board];
  const { issues, busy, loaded, error, loadMore } = list;
  const projectLabel = projectName ? normalizedProjectName(projectName) : ALL_PROJECTS;
  // The chosen project comes second so that its spelling wins if both names share a key.
  const projects = projectChoices([teamName, projectName], directory.projects);
  // Counts keys, not values, so { assigneeId: null } for unassigned tickets is a filter too. It
  // relies on blank conditions being left out altogether.
  const isFiltered = Object.keys(filters).length > 0;

  function chooseProject(name: string) {
    if (name === projectName) return;
    drawer.close();
    // The filter bar clears these as well, but hands nothing on while its input has a problem, so
    // they are dropped here in any case. Keywords, dates and a general status stay.
    setFilters(({ stateId: _state, assigneeId: _assignee, ...kept }) => kept);
    setProjectName(name);
  }

  return (
    <div className="flex flex-col gap-4">
      <Panel
        aria-label="会議から作成したチケット"
        icon={<NotebookPen className="size-4" aria-hidden />}
        title="会議から作成したチケット"
        actions={
          <>
            {loaded && (
              <span className="text-sm font-semibold tabular-nums">
                {issues.length}件{loadMore && '以上'}
              </span>
            )}
            <Button
              size="small"
              disabled={busy}
              icon={<RefreshCw className={clsx('size-3.5', busy && 'animate-spin')} aria-hidden />}
              onClick={list.reload}
            >
              一覧を更新
            </Button>
          </>
        }
      >
        <p className="mb-3 text-xs text-mute">
          {projects.find(({ id }) => id === projectName)?.name ?? projectLabel} ·{' '}
          {isFiltered ? '絞り込み中' : '完了済みを含む'} · 起票が新しい順
        </p>
        <MeetingIssueFilters
          filters={filters}
          states={choicesOf([
            ...issues.map(({ stateId, stateName, teamName: key }) => ({ id: stateId, name: named(stateName, key) })),
            ...sources.flatMap(({ states, teamName: key }) =>
              states.map(({ id, name }) => ({ id, name: named(name, key) })),
            ),
          ])}
          members={choicesOf([
            ...issues.flatMap(({ assigneeId: id, assigneeName }) => (id ? [{ id, name: assigneeName ?? id }] : [])),
            ...sources.flatMap(({ members }) => members.map(({ id, displayName: name }) => ({ id, name }))),
          ])}
          projects={projects}
          projectName={projectName}
          projectsLoading={directory.loading}
          onProject={chooseProject}
          onApply={setFilters}
        />
      </Panel>
      {directory.error !== null && (
        <Notice
          tone="danger"
          action={
            <Button size="small" onClick={directory.load}>
              プロジェクト一覧を再取得
            </Button>
          }
        >
          プロジェクト一覧を取得できませんでした: {directory.error}
        </Notice>
      )}
      {error !== null && <Notice tone="danger">{error}</Notice>}
      {drawer.error !== null && <Notice tone="danger">{drawer.error}</Notice>}
      <MeetingIssueViews
        entries={issues.map((issue) => toEntry(issue, projectName, snapshot, contexts))}
        projectLabel={projectLabel}
        shownId={drawer.shownId}
        openingId={drawer.openingId}
        onOpen={drawer.open}
      />
      {busy && !loaded && (
        <Card>
          <Loading label="チケットを読み込み中…" />
        </Card>
      )}
      {!busy && error === null && loaded && issues.length === 0 && (
        <Card>
          <NoTickets filtered={isFiltered} />
        </Card>
      )}
      {loadMore && (
        <Button disabled={busy} onClick={loadMore} className="self-center">
          {busy ? '読み込み中…' : 'さらに表示'}
        </Button>
      )}
      {drawer.node}
    </div>
  );

  /** States of several projects may share a name. */
  function named(name: string, projectKey?: string): string {
    return projectName || !projectKey ? name : `${name}（${projectKey}）`;
  }
}

/**
 * Rendered only after a load that ended without an error and brought no tickets; the flag tells a
 * search without matches from a project without tickets.
 */
const NoTickets = ({ filtered }: { filtered: boolean }) =>
  filtered ? (
    <EmptyState icon={<SearchX />} title="条件に一致するチケットはありません">
      条件を変更するか、クリアして確認してください。
    </EmptyState>
  ) : (
    <EmptyState icon={<NotebookPen />} title="会議から作成したチケットはまだありません">
      このプロジェクトに起票すると、ここで確認できます。
    </EmptyState>
  );

/** Each once, where it came up first and by the name that came last. */
const choicesOf = (choices: readonly Choice[]): Choice[] =>
  Array.from(new Map(choices.map(({ id, name }) => [id, name])), ([id, name]) => ({ id, name }));

/** The settings may name a project otherwise than the list does. */
function projectChoices(names: readonly string[], projects: readonly TeamInfo[]): Choice[] {
  const choices = new Map<string, Choice>();
  // Empty names are skipped. When two names share a key, the later one replaces the entry but
  // keeps its place.
  for (const name of names) if (name) choices.set(projectKeyFor(name), { id: name, name: normalizedProjectName(name) });
  for (const project of projects) {
    // Keeps the spelling already in use as the id. The select matches projectName against the ids,
    // so a different spelling from the list would leave the chosen project without an option.
    const id = choices.get(project.id)?.id ?? storedProjectName(project);
    choices.set(project.id, { id, name: project.name });
  }
  // A Map keeps the order of first insertion, so the projects named by the settings stand before
  // the rest of the list.
  return [...choices.values()];
}
