/*
 * Holds the logged-in console together: it keeps the current page in state, hands pages the means
 * to move elsewhere, and starts the background work that lasts as long as the layout is mounted.
 * Tickets open in two steps, first the board page and then a request to the board store, whether
 * the wish comes from a page, the history, a notification or a link. Changing the project saves
 * the setting first and resets the board after it. Modals and toasts follow the board store, so
 * code outside React can raise them too.
 */
import { ListOrdered, Plus } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import { storedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { IncidentStartResult } from '#shared/incidents/lane';
import { useBoardStore } from '../board';
import { NewIssueModal, OrderModal, useOrderModalStore } from '../compose';
import { Button, SuccessToast, Toast, Tooltip } from '../kit';
import { WorkflowBanner } from '../operations';
import {
  consumeSuppressedPageVisit,
  type HistoryEntry,
  Lightbox,
  type PageId,
  suppressNextPageVisit,
  useNavHistoryStore,
  useProfileStore,
  useSettingsStore,
  useTeamProfilesStore,
} from '../shell';
import { runInBackground } from './background';
import { Header } from './Header';
import { PageContent, PageSurface } from './PageSurface';
import { type Frame, PAGES, pageEntry } from './pages';
import { Sidebar } from './Sidebar';
import { StatusBar } from './StatusBar';
import { openTicketLink } from './ticketLinks';
import { UpdateToast } from './UpdateToast';

/**
 * The profile is loaded again every minute, and also whenever the window gains focus.
 */
const PROFILE_REFRESH_MS = 60_000;

/** The frame of the console while somebody is logged in: which page is shown, and every hop between pages. */
export function MainLayout({ settings }: { settings: AppSettings }) {
  // The first entry of `PAGES` is the start page; the fallback only matters if that list is empty.
  const [page, setPage] = useState<PageId>(PAGES[0]?.id ?? 'dashboard');
  const [creating, setCreating] = useState(false);

  // The board store takes the request, so it doesn't matter that the board page may not be mounted
  // yet. `issue` is passed along when the caller already has the ticket, and left out when only
  // its id is known.
  function openIssue(issueId: string, issue?: BoardIssue) {
    setPage('board');
    useBoardStore.getState().requestOpenIssue(issueId, issue);
  }

  function navigate(entry: HistoryEntry) {
    // If the board is already shown, the page doesn't change and `recordVisit` doesn't run. A
    // suppression set then would linger and swallow the next real visit.
    if (entry.kind === 'issue') {
      // Showing the board is part of the jump, not a visit of its own.
      if (page !== 'board') suppressNextPageVisit();
      openIssue(entry.issueId);
    } else {
      setPage(entry.page);
      // A history entry for the board means the board itself, so a ticket still open on it is
      // closed.
      if (entry.page === 'board') useBoardStore.getState().requestCloseIssue();
    }
  }

  const frame: Frame = {
    settings,
    openPage: setPage,
    openIssue: (issue) => openIssue(issue.id, issue),
    openProjectPage: async (project, id) => {
      try {
        const teamName = storedProjectName(project);
        // The switch has to finish before the page changes, so that the page opens with the new
        // project. If it fails, the user stays on the current page and gets a notice.
        if (teamName !== settings.teamName) await switchTeam(teamName);
        setPage(id);
      } catch {
        useBoardStore.getState().setNotice('プロジェクトの切り替えに失敗しました');
      }
    },
  };

  useEffect(keepProfileFresh, []);
  // Runs after the first render too, so the start page is the first visit on record.
  useEffect(() => recordVisit(page), [page]);
  useEffect(runInBackground, []);
  useEffect(() => {
    useTeamProfilesStore.getState().load();
  }, []);
  // Subscribes once on mount, though `openIssue` is a new function on each render.
  useOpenRequests(openIssue);

  return (
    <div className="flex h-full flex-col text-ink">
      <div className="flex min-h-0 flex-1">
        <Sidebar page={page} onSelect={setPage} settings={settings} />
        <div className="flex min-w-0 flex-1 flex-col">
          <Header settings={settings} onNavigate={navigate}>
            <OrderButton />
            <NewTicketButton onPress={() => setCreating(true)} />
          </Header>
          <WorkflowBanner teamName={settings.teamName} />
          <PageSurface pageKey={page}>
            <PageContent page={page} frame={frame} />
          </PageSurface>
        </div>
      </div>
      <StatusBar settings={settings} onOpenPage={(id) => (pageEntry(id) ? () => setPage(id) : undefined)} />
      {creating && <NewTicket reporter={settings.userName} onClose={() => setCreating(false)} />}
      <ImplementationOrder />
      <Toasts />
      <UpdateToast />
      <Lightbox />
    </div>
  );
}

function OrderButton() {
  const hasBoard = useBoardStore((store) => store.snapshot !== null);
  return (
    <Tooltip text="最優先で修正するチケットを設定する">
      <Button
        icon={<ListOrdered className="size-3.5" />}
        disabled={!hasBoard}
        onClick={() => useOrderModalStore.getState().show()}
      >
        優先実装
      </Button>
    </Tooltip>
  );
}

function ImplementationOrder() {
  const { open, hide } = useOrderModalStore();
  const teamName = useBoardStore((store) => store.snapshot?.teamName);
  // The dialog needs the team's name from the snapshot. While there is none it stays away, but
  // `open` is untouched, so it can return with the next board.
  if (!open || teamName === undefined) return null;

  function report() {
    const { setNotice, refresh } = useBoardStore.getState();
    setNotice('優先実装の設定を保存しました');
    refresh();
  }
  return <OrderModal teamName={teamName} onClose={hide} onSaved={report} />;
}

function NewTicketButton({ onPress }: { onPress(): void }) {
  const hasBoard = useBoardStore((store) => store.snapshot !== null);
  return (
    <Button tone="accent" icon={<Plus className="size-3.5" />} disabled={!hasBoard} onClick={onPress}>
      起票
    </Button>
  );
}

/** Goes with the board of the project, and comes back with that of the next one. */
function NewTicket({ reporter, onClose }: { reporter: string; onClose(): void }) {
  const snapshot = useBoardStore((store) => store.snapshot);
  if (!snapshot) return null;

  // Runs once the ticket exists. `incidentStart` is null for an ordinary ticket, and otherwise
  // tells whether the incident work began.
  function report(identifier: string, incidentStart: IncidentStartResult | null) {
    const { setNotice, refreshAnew } = useBoardStore.getState();
    // The ticket was created even though the start failed, and the message says so first, lest
    // somebody file it twice. With `uncertain` the error stands alone, since claiming a failed
    // start might be untrue.
    if (incidentStart && !incidentStart.ok) {
      const { uncertain, error } = incidentStart;
      const problem = uncertain ? error : `障害対応の開始に失敗しました: ${error}`;
      useBoardStore.setState({ actionError: `${identifier} は起票済みです。${problem}` });
    } else {
      setNotice(incidentStart ? `${identifier} を障害対応として起票しました` : `${identifier} を起票しました`);
    }
    // Needed in both cases, as the new ticket exists either way.
    refreshAnew();
  }
  // Keyed by team, so a draft begun for one project isn't carried over into another one's form.
  return (
    <NewIssueModal
      key={snapshot.teamId}
      snapshot={snapshot}
      defaultReporter={reporter}
      onClose={onClose}
      onCreated={report}
    />
  );
}

/**
 * Both toasts can show at once. The key gives a notice with a different text a fresh toast, with
 * none of the state of the one before.
 */
function Toasts() {
  const actionError = useBoardStore((store) => store.actionError);
  const notice = useBoardStore((store) => store.notice);
  const { clearActionError, clearNotice } = useBoardStore.getState();
  return (
    <>
      {actionError !== null && <Toast message={actionError} onDismiss={clearActionError} />}
      {notice !== null && <SuccessToast key={notice} message={notice} onDismiss={clearNotice} />}
    </>
  );
}

function keepProfileFresh() {
  const { load, reset } = useProfileStore.getState();
  load();
  const timer = setInterval(load, PROFILE_REFRESH_MS);
  window.addEventListener('focus', load);
  return () => {
    clearInterval(timer);
    window.removeEventListener('focus', load);
    // The profile belongs to the user who was logged in, so it is dropped when the layout goes.
    reset();
  };
}

function recordVisit(page: PageId) {
  const entry = pageEntry(page);
  // The order matters: a page without an entry returns early and leaves a pending suppression in
  // place, while a known page uses it up.
  if (!entry || consumeSuppressedPageVisit()) return;
  useNavHistoryStore.getState().visit({ kind: 'page', page, label: entry.title ?? entry.label });
}

async function switchTeam(teamName: string) {
  await useSettingsStore.getState().change({ teamName });
  // Reset only after the change went through; if it throws, the old project's board stays and the
  // caller deals with the error.
  useBoardStore.getState().reset();
}

/** Tickets that notifications and links from outside the console ask for. */
function useOpenRequests(openIssue: (issueId: string, issue?: BoardIssue) => void) {
  // An effect event always calls the newest `openIssue`, so the effect below can subscribe once
  // without holding on to an old one.
  const open = useEffectEvent(openIssue);
  useEffect(() => {
    // The link event only signals that something is there; the identifier is fetched here. Null
    // means that there is nothing to open or that the fetch failed.
    const takeAndOpen = async () => {
      const identifier = await quillmark.takeTicketLink().catch(() => null);
      if (identifier === null) return;
      await openTicketLink(identifier, {
        resolve: quillmark.resolveTicketLink,
        // A function and not a value, so that the team is read when it is needed, not when the
        // link arrived.
        currentTeamName: () => useSettingsStore.getState().settings?.teamName ?? '',
        switchTeam,
        openIssue: (issue) => open(issue.id, issue),
        notify: useBoardStore.getState().setNotice,
      });
    };
    // Also asked once on mount, for a link that came before anything was listening.
    takeAndOpen();
    const subscriptions = [
      quillmark.onTicketLink(takeAndOpen),
      quillmark.onNotificationClick((issueId) => open(issueId)),
    ];
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, []);
}
