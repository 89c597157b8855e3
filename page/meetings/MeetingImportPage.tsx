/*
 * Puts the meeting import and the list of tickets from meetings on one page as two tabs. Both stay
 * mounted once shown and are merely hidden, while useTabs restores the scroll position of each,
 * since they share one scrolling page. ImportSteps follows the import store from source to preview
 * to result and brings errors and results into view. A result or an uncertain outcome is also
 * passed to the list as its refresh key.
 */
import { NotebookPen } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Badge, Card, Notice, Page, PageHeading, Tabs } from '../kit';
import { ImportResultPanel } from './ImportResultPanel';
import { useMeetingImportStore } from './importStore';
import { MeetingIssuesPanel } from './MeetingIssuesPanel';
import { MeetingSourcePanel } from './MeetingSourcePanel';
import { PreviewPanel } from './PreviewPanel';
import { useMeetingViewPreference } from './viewPreferences';

const TABS = [
  { value: 'create', label: '新しく起票' },
  { value: 'tickets', label: '起票済みチケット' },
] as const;

/**
 * Pairs of title and explanation; the title is the list key, so it must not occur twice.
 */
const RULES = [
  ['明示ToDoのみ', '推測・雑談は除外'],
  ['登録前に確認', '内容と起票先を確認'],
  ['会議起票ラベル', '会議由来を明示'],
  ['課題発生で停止', '担当・自動実装なし'],
];

/** Both tabs scroll with the page, and each is found again where it was left. */
function useTabs() {
  const [tab, setTab] = useMeetingViewPreference('tab');
  const scroller = useRef<HTMLElement>(null);
  // A ref and not state, so that scrolling does not render the page. It lasts as long as the page
  // is mounted.
  const places = useRef<Partial<Record<typeof tab, number>>>({});
  // A layout effect runs before the browser paints, so the new tab does not flash at the old tab's
  // position.
  useLayoutEffect(() => {
    const page = scroller.current;
    if (!page) return;
    // Without a tab list the strip counts as 0. With the strip at 120, a first visit from 800
    // starts at 120, while one from 40 stays at 40.
    const strip = page.querySelector<HTMLElement>('[role=tablist]')?.parentElement?.offsetTop ?? 0;
    // A tab that was not seen yet begins right under the strip, which stays where it is.
    page.scrollTop = places.current[tab] ?? Math.min(page.scrollTop, strip);
    const remember = () => {
      places.current[tab] = page.scrollTop;
    };
    // Each listener writes to the tab it was made for. It is removed before the next tab's effect
    // runs, so positions are not booked to the wrong tab.
    page.addEventListener('scroll', remember);
    return () => page.removeEventListener('scroll', remember);
  }, [tab]);
  return { tab, setTab, scroller };
}

/** What was agreed upon in a meeting becomes tickets, and the tickets that came of meetings. */
export function MeetingImportPage({ teamName }: { teamName: string }) {
  const { tab, setTab, scroller } = useTabs();
  const [hasList, setHasList] = useState(false);
  // Setting state while rendering is allowed here because the condition turns false at once. The
  // list is thus not mounted before its first visit, and afterwards it keeps its state while
  // hidden.
  if (tab === 'tickets' && !hasList) setHasList(true);
  // Reads the list anew whenever tickets may have been added.
  const creation = useMeetingImportStore(({ result, uncertain }) => result ?? uncertain);

  return (
    <Page ref={scroller} aria-label="会議起票" className="relative">
      <PageHeading
        eyebrow="Meeting intake"
        icon={<NotebookPen />}
        title="会議起票"
        marks={<Badge tone="accent">プレビュー後に登録</Badge>}
      />
      <Tabs label="会議起票の表示" value={tab} onChange={setTab} tabs={TABS} ofPage>
        <div hidden={tab !== 'create'}>
          <ImportSteps onShowTickets={() => setTab('tickets')} />
        </div>
        {hasList && (
          // High enough that the filters stay in place while their list is empty.
          <div hidden={tab !== 'tickets'} className="min-h-[calc(100dvh-9.5rem)]">
            <MeetingIssuesPanel key={teamName} teamName={teamName} refreshKey={creation} active={tab === 'tickets'} />
          </div>
        )}
      </Tabs>
    </Page>
  );
}

/** The button that was pressed may stand far from what is said about it. */
function useInSight(outcome: unknown) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Runs after the outcome is in the DOM. 'nearest' does not scroll if the place is already
    // visible. An equal error text that follows directly does not trigger it again, because the
    // dependency has not changed.
    if (outcome !== null) place.current?.scrollIntoView({ block: 'nearest' });
  }, [outcome]);
  return place;
}

function ImportSteps({ onShowTickets }: { onShowTickets(): void }) {
  // Without a selector this follows the whole store, so any change there renders the steps again.
  const { preview, error, uncertain, result } = useMeetingImportStore();
  const errorPlace = useInSight(error);
  const resultPlace = useInSight(result);
  const showTickets = (
    <button type="button" onClick={onShowTickets} className="min-h-5 cursor-pointer font-semibold underline">
      起票済みチケットを確認
    </button>
  );
  // The two wrappers are always rendered so that their refs have an element; empty:hidden takes
  // them out of the layout, and its gaps, while they have no content.
  return (
    <div className="flex flex-col gap-4">
      <MeetingSourcePanel />
      {!preview && <Rules />}
      <div ref={errorPlace} className="flex scroll-mt-16 scroll-mb-20 flex-col gap-2 empty:hidden">
        {error !== null && <Notice tone="danger">{error}</Notice>}
        {uncertain && !result && (
          <Notice tone="warning" action={showTickets}>
            チケットがすでに作成されている可能性があります。二重に起票しないよう、確認してから登録し直してください。
          </Notice>
        )}
      </div>
      {preview && <PreviewPanel preview={preview} />}
      <div ref={resultPlace} className="scroll-mt-16 scroll-mb-4 empty:hidden">
        {result && <ImportResultPanel issues={result.issues} onShowTickets={onShowTickets} />}
      </div>
    </div>
  );
}

const Rules = () => (
  <Card>
    <ul className="grid grid-cols-2 gap-x-6 gap-y-3 min-[1100px]:grid-cols-4">
      {RULES.map(([title, line]) => (
        <li key={title} className="border-l-2 border-accent/50 pl-3 text-sm">
          <span className="block font-semibold">{title}</span>
          <span className="text-xs text-mute">{line}</span>
        </li>
      ))}
    </ul>
  </Card>
);
