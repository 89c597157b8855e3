/*
 * Opens a ticket in a drawer and switches between reading and editing it. TicketDrawer holds what
 * has to outlast that switch, such as the reading, the tab and the deletion, and hands it to
 * ReadView or EditView. The issue from the props fills the head at once, while useTicketDetail
 * fetches the rest. When an incident response or a merge has started, the drawer shows a notice
 * and reads both the ticket and the board again.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import type { BoardIssue } from '#shared/board/board';
import { type DetailPanelProps, MIN_DRAWER_WIDTH, useBoardStore, usePanelLayoutStore } from '../board';
import { hasUnfinishedEdit } from '../compose';
import { Button, Drawer, EmptyState, Loading, Notice, Tabs } from '../kit';
import { POLL_INTERVAL_VISIBLE_MS, useNow, useResizableWidth, useWindowWidth } from '../shell';
import { useAgentWork } from './agentWork';
import { DrawerHeader } from './DrawerHeader';
import { useDeletion } from './deletion';
import { DETAIL_TABS } from './detailTabs';
import { EditView } from './EditView';
import { HumanMergeControl } from './HumanMergeControl';
import { IncidentResponseControl } from './IncidentResponseControl';
import { RecurringFindingBanner } from './RecurringFindingBanner';
import { TicketHead } from './TicketHead';
import { followTicketLink } from './TicketText';
import { useTicketDetail } from './ticketDetail';
import { type TicketSpecFix, useTicketSpecFix } from './ticketSpecFix';

/**
 * The largest share of the window a drawer may take. It bounds the resizing and, once more, the
 * final width, which may come from an override.
 */
const MAX_RATIO = 0.92;
/**
 * One array for all renders: a fresh `[]` each time would look like a change to whatever compares
 * by identity.
 */
const NO_ISSUES: readonly BoardIssue[] = [];

/** The drawer in which a ticket opens, over the page that it is opened from. Another ticket starts afresh. */
export const DetailPanel = (props: DetailPanelProps) => <TicketDrawer key={props.issue.id} {...props} />;

function TicketDrawer(props: DetailPanelProps) {
  const { issue, onClose, active = true, pinned = false, onTogglePin } = props;
  const reading = useTicketDetail(issue.id);
  const [editing, setEditing] = useEditMode(props);
  // Kept here and not in ReadView, which is unmounted during an edit, so the reader comes back to
  // the same tab.
  const [tab, setTab] = useState(DETAIL_TABS[0]?.id ?? '');
  const deletion = useDeletion(issue, onClose);
  const specFix = useTicketSpecFix(issue, props.teamName);
  const place = useDrawerPlace(props);
  // Null until a detail with a version is there; without one the form does not open.
  const editable = reading.detail?.version === undefined ? null : reading.detail;
  // `editing` can be true before that, for instance after a request from a page. ReadView shows
  // meanwhile, and the form takes its place once the detail allows it.
  const isForm = editing && editable !== null;

  return (
    <Drawer {...place} label={issue.identifier} level={active ? 'activeDrawer' : 'drawer'} onEscape={onClose}>
      <DrawerHeader
        issue={issue}
        pinned={pinned}
        onTogglePin={onTogglePin}
        canEdit={reading.detail !== null}
        onEdit={editing ? undefined : () => setEditing(true)}
        deleting={deletion.deleting}
        onDelete={editing ? undefined : deletion.ask}
        onClose={onClose}
      >
        {isForm && <IncidentResponse {...props} reading={reading} compact onStarted={() => setEditing(false)} />}
      </DrawerHeader>
      {deletion.error !== null && (
        <Notice tone="danger" className="mx-5 mt-3 shrink-0">
          {deletion.error}
        </Notice>
      )}
      {isForm ? (
        <EditView {...props} detail={editable} reading={reading} onEnd={() => setEditing(false)} />
      ) : (
        <ReadView {...props} reading={reading} tab={tab} onTab={setTab} specFix={specFix} />
      )}
      {deletion.question}
    </Drawer>
  );
}

/** An edit that was begun goes on where it was left. The pages ask for one by a request, which is taken once. */
function useEditMode({ issue, editRequest, onEditRequestConsumed }: DetailPanelProps) {
  // Looked up once, on mounting. That suffices because DetailPanel keys the drawer by the issue's
  // id.
  const [editing, setEditing] = useState(() => hasUnfinishedEdit(issue.id));
  // Reduced to the number, so a second request for the same ticket runs the effect again, while
  // requests for other tickets stay null.
  const request = editRequest?.issueId === issue.id ? editRequest.seq : null;
  // An effect event calls the latest callback without being a dependency. As a dependency, a
  // callback made anew on each render would run the effect again and could reopen a form just
  // closed.
  const consume = useEffectEvent(() => onEditRequestConsumed?.());
  useEffect(() => {
    if (request === null) return;
    setEditing(true);
    consume();
  }, [request]);
  return [editing, setEditing] as const;
}

/** Tells the other drawers how much room this one takes. */
function useDrawerPlace({ issue, rightOffset, widthOverride }: DetailPanelProps) {
  const { width: ownWidth, ...resizing } = useResizableWidth({
    storageKey: 'detail-panel-width',
    defaultWidth: 720,
    minWidth: MIN_DRAWER_WIDTH,
    maxRatio: MAX_RATIO,
  });
  // An override wins over the reader's own width without replacing it. In a window of 700 px, a
  // width of 720 becomes 700 * 0.92 = 644.
  const width = Math.min(widthOverride ?? ownWidth, useWindowWidth() * MAX_RATIO);
  const { id, identifier } = issue;
  // A layout effect, so that the new width is known before the browser paints. The cleanup runs
  // before each change too, not only on closing, so an entry is taken out and set again under its
  // id.
  useLayoutEffect(() => {
    const { setDetailPanel } = usePanelLayoutStore.getState();
    setDetailPanel(id, { width, identifier });
    return () => setDetailPanel(id, null);
  }, [id, identifier, width]);
  return { width, offset: rightOffset, ...resizing };
}

interface IncidentResponseProps extends DetailPanelProps {
  reading: ReturnType<typeof useTicketDetail>;
  compact?: boolean;
  /**
   * Runs after the notice and the refreshes; the drawer uses it to leave the form.
   */
  onStarted?: () => void;
}

function IncidentResponse({ issue, teamName, states, reading, compact, onStarted }: IncidentResponseProps) {
  return (
    <IncidentResponseControl
      issue={issue}
      teamName={teamName}
      stateName={states.find(({ id }) => id === issue.stateId)?.name}
      description={reading.detail?.description ?? ''}
      compact={compact}
      onStarted={() => {
        // Taken from the store at the moment of the event, so the component does not subscribe to
        // the board just for two actions.
        const { setNotice, refreshAnew } = useBoardStore.getState();
        setNotice(`${issue.identifier} の障害対応を開始しました`);
        // The drawer and the board hold separate copies of the ticket, so each has to be
        // refreshed.
        reading.read();
        refreshAnew();
        onStarted?.();
      }}
    />
  );
}

interface ReadViewProps extends DetailPanelProps {
  reading: ReturnType<typeof useTicketDetail>;
  tab: string;
  onTab(tab: string): void;
  specFix: TicketSpecFix;
}

function ReadView(props: ReadViewProps) {
  const { issue: known, teamName, states, onOpenIssue, reading, tab, onTab, specFix } = props;
  // A detail once read stays on show when a later reading fails; the error then goes to the head.
  // Only without any detail does it fill the tab, with a button to try again.
  const { detail, error, read } = reading;
  const issues = useBoardStore((store) => store.snapshot?.issues) ?? NO_ISSUES;
  const now = useNow(POLL_INTERVAL_VISIBLE_MS);
  // A ticket that the board does not show is only as fresh there as on the day it was found.
  const issue = detail?.issue && detail.issue.updatedAt > known.updatedAt ? detail.issue : known;
  // Gets the fresher of the two issues. Its result decides which tabs are offered, what badges
  // they carry and whether the banner shows.
  const agent = useAgentWork({ issue, detail, states, teamName });

  return (
    // Links to tickets stand in many texts; the keyboard follows them with a click, too.
    // biome-ignore lint/a11y: see above
    <div className="flex min-h-0 flex-1 flex-col" onClick={(event) => followTicketLink(event, onOpenIssue)}>
      <TicketHead
        issue={issue}
        state={states.find(({ id }) => id === issue.stateId)}
        now={now}
        readError={detail && error}
      >
        <IncidentResponse {...props} issue={issue} />
        <HumanMergeControl
          issue={issue}
          teamName={teamName}
          stateName={states.find(({ id }) => id === issue.stateId)?.name}
          onMerged={() => {
            const { setNotice, refreshAnew } = useBoardStore.getState();
            setNotice(`${issue.identifier} の本番マージを受け付けました`);
            read();
            refreshAnew();
          }}
        />
        {agent.recurring && <RecurringFindingBanner finding={agent.recurring} />}
      </TicketHead>
      <Tabs
        label="チケットの内容"
        value={tab}
        onChange={onTab}
        tabs={DETAIL_TABS.filter(({ isShown }) => !isShown || isShown(agent, detail, issue)).map(
          ({ id, label, icon, badge }) => ({
            value: id,
            label,
            icon,
            badge: badge?.(agent, detail),
          }),
        )}
        className="flex-1 [&>[role=tablist]]:px-2"
      >
        {detail ? (
          DETAIL_TABS.find(({ id }) => id === tab)?.render({
            issue,
            teamName,
            detail,
            agent,
            issues,
            states,
            now,
            onOpenIssue,
            specFix,
            readAgain: read,
          })
        ) : error === null ? (
          <Loading className="h-full" />
        ) : (
          <EmptyState
            className="h-full"
            title={
              <span role="alert" className="text-danger">
                {error}
              </span>
            }
            action={<Button onClick={read}>再試行</Button>}
          />
        )}
      </Tabs>
    </div>
  );
}
