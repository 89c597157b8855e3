/*
 * Draws one project's tickets as columns or as a list and holds the state around them: filter,
 * view mode, selection, menu position and pending question. The snapshot and the filter pass
 * through the column choices and the server search into useBoardView, whose shownColumns feed the
 * columns, the list and the ids for the selection. Changes go the other way, from drops and menu
 * entries to the store's actions. Copies, deletions and those drags that planDragMove wants
 * confirmed pass through ask first.
 */
import clsx from 'clsx';
import { SquareKanban } from 'lucide-react';
import {
  type ComponentType,
  type MouseEvent,
  type RefObject,
  useDeferredValue,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  agentMemberId,
  type BoardIssue,
  type BoardSnapshot,
  type TeamInfo,
  type WorkflowState,
} from '#shared/board/board';
import { Button, ConfirmDialog, EmptyState, useLayer } from '../kit';
import { configuredAgentForTeam, type Point, useCompletedVisibleDays, useNow } from '../shell';
import { BoardColumns } from './BoardColumns';
import { BulkActionMenu } from './BulkActionMenu';
import { loadViewMode, saveViewMode, type ViewMode } from './boardPreferences';
import { useBoardStore } from './boardStore';
import { useBoardView, useKnownIssues } from './boardView';
import type { CardHandlers } from './cardEvents';
import { useCardSelection } from './cardSelection';
import { useColumnChoices } from './columnChoices';
import { useCopyTargets } from './copyTargets';
import {
  buildCopyConfirmation,
  buildDeleteConfirmation,
  buildMoveConfirmation,
  type Confirmation,
  planDragMove,
} from './dragPlan';
import type { DetailPanelProps } from './drawerStack';
import { BoardFilterBar } from './FilterBar';
import { EMPTY_BOARD_FILTER, isFilterActive } from './filters';
import { scrollerMark } from './growingList';
import { IssueList } from './ListView';
import { SelectionBar } from './SelectionBar';
import { useServerSearch } from './serverSearch';
import { TicketDrawers, useTicketDrawers } from './TicketDrawers';

interface BoardProps {
  snapshot: BoardSnapshot;
  /** The ticket drawer, which stands above the board in the order of imports. */
  DetailPanel: ComponentType<DetailPanelProps>;
}

/** The page of the chosen project's tickets. Another project starts afresh. */
export const Board = (props: BoardProps) => <ProjectBoard key={props.snapshot.teamId} {...props} />;

/**
 * The texts of the dialog together with what a yes sets off.
 */
type Question = Confirmation & { onConfirm(): void };

/**
 * The hooks below may treat teamId as fixed for the life of this component, since the key in Board
 * makes another project a new instance.
 */
function ProjectBoard({ snapshot, DetailPanel }: BoardProps) {
  const { teamId, teamName, members } = snapshot;
  // Read without subscribing: only the actions are wanted here, and the tickets themselves come in
  // through the snapshot.
  const { moveIssue, bulkUpdate, bulkDelete, copyToTeam } = useBoardStore.getState();
  const [filter, setFilter] = useState(EMPTY_BOARD_FILTER);
  // The function is passed, not called, so the stored mode is read at mounting and not with each
  // drawing.
  const [viewMode, setViewMode] = useState(loadViewMode);
  // A position is not enough to show the menu: at least one ticket must be checked as well.
  const [menuAt, setMenuAt] = useState<Point | null>(null);
  const [question, setQuestion] = useState<Question | null>(null);
  const searchField = useRef<HTMLInputElement>(null);
  const now = useNow();

  const columns = useColumnChoices(snapshot);
  // The search gets the query as typed. Only what the board draws from is deferred.
  const search = useServerSearch(teamName, filter.query);
  // The field follows each key at once, the board as soon as there is time.
  const shownFilter = useDeferredValue(filter);
  // Deferred like the filter, so that a batch of hits arriving while somebody types does not hold
  // up the field.
  const found = useDeferredValue(search.issues);
  // While columns are folding, hideEmpty is held back: the empty ones must stay in the view for
  // BoardColumns to give them their folding class. They drop out once folding is over.
  const view = useBoardView({
    snapshot,
    states: columns.states,
    filter: shownFilter,
    found,
    hiddenColumnIds: columns.hiddenIds,
    hideEmpty: columns.hideEmpty && !columns.folding,
    now,
    visibleDays: useCompletedVisibleDays(),
  });
  const drawers = useTicketDrawers();
  // Takes the server's hits and the opened drawers besides the snapshot, and no filter, so looking
  // up a ticket does not depend on its being shown.
  const { known, findIssue, subIssues } = useKnownIssues(snapshot, columns.states, found, drawers.opened);
  // One list of ids per column, in the order shown: columns with tickets a, b and c give [[a, b],
  // [c]]. Memoised, so that it changes only with the columns.
  const shownIds = useMemo(
    () => view.shownColumns.map(({ issues }) => issues.map(({ id }) => id)),
    [view.shownColumns],
  );
  const { checkedIds, clickCard, ensureSelected, clearSelection } = useCardSelection(shownIds);
  // The flag says whether the menu has a position. The result is null while the projects are being
  // read, which the menu shows as loading.
  const copyTargets = useCopyTargets(teamId, menuAt !== null);

  const { open, openForEditing } = drawers.actions;
  // Column and its list of cards are memoised and get these functions as props. New functions with
  // each drawing would have them all drawn again, even for a mere change of the menu's position.
  const handlers = useMemo<CardHandlers>(
    () => ({
      // Opening is handed over as a callback, which leaves it to clickCard, knowing the modifiers,
      // whether this click opens the ticket.
      onCardClick: (issue, modifiers) => clickCard(issue.id, modifiers, () => open(issue)),
      onCardDoubleClick: openForEditing,
      // The ticket under the pointer joins the selection before the menu gets its place, since the
      // menu's actions work on the checked tickets alone.
      onContextMenu: (issue, at) => {
        ensureSelected(issue.id);
        setMenuAt(at);
      },
    }),
    [clickCard, ensureSelected, open, openForEditing],
  );

  useSearchKey(searchField);
  // Escape works in two steps. With three tickets checked and a filter set, the first press clears
  // the selection and returns, and the next one resets the filter and leaves the search field.
  // With neither, the layer is closed.
  useLayer({
    level: 'page',
    open: checkedIds.size > 0 || isFilterActive(filter),
    onEscape: () => {
      if (checkedIds.size > 0) return clearSelection();
      setFilter(EMPTY_BOARD_FILTER);
      searchField.current?.blur();
    },
  });

  /** Asks first. The selection, if the answer is about it, has then served. */
  function ask(confirmation: Confirmation, act: () => void) {
    // The dialog is closed before the action runs. In the other order, a further question asked by
    // the action would be wiped out at once.
    const onConfirm = () => {
      setQuestion(null);
      act();
    };
    // There is room for one question: a new one replaces the one standing. Cancelling sets null,
    // and the action is dropped with it.
    setQuestion({ ...confirmation, onConfirm });
  }

  // A plan of kind 'move' goes to the store at once, for the dragged ticket alone. One of kind
  // 'confirm' brings its own list of tickets and asks. Without a plan nothing happens.
  function dropCard(issue: BoardIssue, target: WorkflowState) {
    const plan = planDragMove({ issue, target, checkedIds, allIssues: known });
    if (plan?.kind === 'move') moveIssue(issue.id, target.id);
    if (plan?.kind !== 'confirm') return;
    const { issues } = plan;
    ask(buildMoveConfirmation({ stateName: target.name, issues }), () => {
      // A single ticket takes the same path as an unasked move and leaves the selection as it is.
      // For [a, b, c], others has length 2, so all three go out in one bulkUpdate and the
      // selection is cleared.
      const [only, ...others] = issues;
      if (only && others.length === 0) return moveIssue(only.id, target.id);
      bulkUpdate({ issueIds: issues.map(({ id }) => id), stateId: target.id });
      clearSelection();
    });
  }

  // The server takes the project's agent by this id alone, also where it lists the agent under another.
  const assignees = members.map((member) => (member.isAgent ? { ...member, id: agentMemberId(teamId) } : member));
  // Filters the known tickets, not just the shown ones. A checked id without a known ticket falls
  // out, so the result can be empty although something is checked; both callers stop then.
  const selected = () => known.filter(({ id }) => checkedIds.has(id));
  // The list is taken before the question is asked. What gets copied is therefore what the dialog
  // was built from, even if the selection changes in the meantime.
  function copySelected(team: TeamInfo) {
    const issues = selected();
    if (issues.length === 0) return;
    ask(buildCopyConfirmation(issues, team.name), () => {
      copyToTeam({ issues, team });
      clearSelection();
    });
  }
  function deleteSelected() {
    const issues = selected();
    if (issues.length === 0) return;
    ask(buildDeleteConfirmation(issues), () => {
      const ids = issues.map(({ id }) => id);
      bulkDelete(ids);
      // Drawers standing open on the deleted tickets are closed along with them.
      drawers.actions.close(ids);
      clearSelection();
    });
  }

  // Clicks from everything inside the scroll area bubble up to this one handler, so those on
  // tickets and controls must be sorted out first. Pinned drawers stay open.
  function clickBackground({ target }: MouseEvent) {
    if (!isBackgroundClick(target as Element)) return;
    clearSelection();
    drawers.actions.closeUnpinned();
  }

  function changeViewMode(mode: ViewMode) {
    // The state redraws the page now; the saved value is what loadViewMode starts from at the next
    // mounting.
    setViewMode(mode);
    saveViewMode(mode);
  }

  // Shared by the columns and the list. The ticket of the active drawer and the checked tickets
  // are separate marks, and a card can carry both.
  const cards = {
    now,
    selectedIssueId: drawers.activeId,
    checkedIds,
    subIssues,
    requiredAgentName: configuredAgentForTeam(teamName, members)?.name ?? null,
    ...handlers,
  };
  return (
    <div className="flex h-full flex-col">
      <BoardFilterBar
        snapshot={snapshot}
        filter={filter}
        onChange={setFilter}
        matchCount={view.matchCount}
        remoteSearching={search.searching}
        searchInputRef={searchField}
        viewMode={viewMode}
        onViewModeChange={changeViewMode}
        hideEmpty={columns.hideEmpty}
        onHideEmptyChange={columns.changeHideEmpty}
        columnPicker={{
          states: columns.states,
          hiddenIds: columns.hiddenIds,
          counts: view.columnCounts,
          visibleCount: view.shownColumns.length,
          onToggle: columns.toggle,
          onShowAll: columns.showAll,
        }}
        activeIssueCount={view.activeCount}
        humanActionCount={view.humanActionCount}
      />
      {/* biome-ignore lint/a11y: the keyboard clears the selection and closes drawers with Escape */}
      <div
        {...scrollerMark}
        // The bar of the selection floats over the last tickets, which must still be reached.
        className={clsx('scroll-area min-h-0 flex-1 pr-1 pl-3', checkedIds.size > 0 ? 'pb-20' : 'pb-4')}
        onClick={clickBackground}
      >
        {view.shownColumns.length === 0 ? (
          <NothingShown
            filtered={isFilterActive(filter)}
            onReset={() => setFilter(EMPTY_BOARD_FILTER)}
            onShowColumns={columns.hiddenIds.size > 0 ? columns.showAll : undefined}
          />
        ) : viewMode === 'board' ? (
          <BoardColumns
            {...cards}
            columns={view.shownColumns}
            folding={columns.folding}
            findIssue={findIssue}
            onDropCard={dropCard}
            onDropColumn={columns.move}
          />
        ) : (
          <IssueList {...cards} columns={view.shownColumns} />
        )}
      </div>
      <SelectionBar count={checkedIds.size} onClear={clearSelection} />
      {menuAt && checkedIds.size > 0 && (
        <BulkActionMenu
          at={menuAt}
          count={checkedIds.size}
          states={columns.states}
          assignees={assignees}
          copyTargets={copyTargets}
          onChangeState={(stateId) => bulkUpdate({ issueIds: [...checkedIds], stateId })}
          onChangeAssignee={(assigneeId) => bulkUpdate({ issueIds: [...checkedIds], assigneeId })}
          onCopyToTeam={copySelected}
          onDelete={deleteSelected}
          onClearSelection={clearSelection}
          onClose={() => setMenuAt(null)}
        />
      )}
      {question && <ConfirmDialog {...question} onCancel={() => setQuestion(null)} />}
      <TicketDrawers
        stack={drawers}
        findIssue={findIssue}
        snapshot={snapshot}
        states={columns.states}
        DetailPanel={DetailPanel}
      />
    </div>
  );
}

/** False for a click on a ticket, a column's header or a control, each of which has a meaning of its own. */
const isBackgroundClick = (clicked: Element): boolean =>
  !clicked.closest('[data-ticket], [data-sub-issues], [data-column-header], button, a, input, select');

/** Ctrl+F, or Cmd+F, goes to the board's own search. */
function useSearchKey(field: RefObject<HTMLInputElement | null>) {
  useEffect(() => {
    function takeKey(event: KeyboardEvent) {
      // Lower-casing lets the shortcut work with Caps Lock on. Combinations with Alt or Shift,
      // such as Ctrl+Shift+F, pass through untouched.
      if (event.key.toLowerCase() !== 'f' || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey)
        return;
      // Holds back the browser's own search, which would open over the page.
      event.preventDefault();
      event.stopPropagation();
      field.current?.focus();
      // With the old query selected, the next key typed replaces it.
      field.current?.select();
    }
    // Capturing on the window comes before the handlers of elements further down, so a focused
    // field cannot swallow the key. The removal must name the same function and the same capture
    // flag, or the listener would stay.
    window.addEventListener('keydown', takeKey, { capture: true });
    return () => window.removeEventListener('keydown', takeKey, { capture: true });
  }, [field]);
}

interface NothingShownProps {
  filtered: boolean;
  onReset(): void;
  /** Absent: no column is hidden. */
  onShowColumns?: () => void;
}

/**
 * The filter is looked at first, so its reset is offered even when columns are hidden too. Without
 * a filter, hidden columns bring the button that shows them all, and only when neither applies
 * does the text speak of a project without tickets.
 */
function NothingShown({ filtered, onReset, onShowColumns }: NothingShownProps) {
  if (filtered) {
    return (
      <EmptyState
        className="h-full"
        icon={<SquareKanban />}
        title="条件に合うチケットはありません"
        action={<Button onClick={onReset}>絞り込みを解除</Button>}
      />
    );
  }
  return (
    <EmptyState
      className="h-full"
      icon={<SquareKanban />}
      title={onShowColumns ? '表示している列にチケットはありません' : 'チケットはまだありません'}
      action={onShowColumns && <Button onClick={onShowColumns}>すべての列を表示</Button>}
    >
      {!onShowColumns && '起票すると、ここにステータスごとに並びます。'}
    </EmptyState>
  );
}
