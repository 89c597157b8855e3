import { NotebookPen } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Badge, Notice, Tabs } from '../kit';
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

const RULES = [
  ['明示ToDoのみ', '推測・雑談は除外'],
  ['登録前に確認', '内容と起票先を確認'],
  ['会議起票ラベル', '会議由来を明示'],
  ['課題発生で停止', '担当・自動実装なし'],
];

/** What was agreed upon in a meeting becomes tickets, and the tickets that came of meetings. */
export function MeetingImportPage({ teamName }: { teamName: string }) {
  const [tab, setTab] = useMeetingViewPreference('tab');
  const [hasList, setHasList] = useState(false);
  if (tab === 'tickets' && !hasList) setHasList(true);
  // Reads the list anew whenever tickets may have been added.
  const creation = useMeetingImportStore(({ result, uncertain }) => result ?? uncertain);

  return (
    <section aria-label="会議起票" className="flex h-full flex-col">
      <header className="shrink-0 px-[max(1.5rem,calc(50%-34.5rem))] pt-6 pb-2">
        <div className="theme-page-heading">
          <p className="text-[10px] font-semibold tracking-[0.18em] text-accent uppercase">Meeting intake</p>
          <div className="flex items-center gap-3">
            <h1 className="flex items-center gap-2 text-2xl font-bold">
              <NotebookPen className="size-5 text-accent" aria-hidden />
              会議起票
            </h1>
            <Badge tone="accent">プレビュー後に登録</Badge>
          </div>
        </div>
      </header>
      <Tabs
        label="会議起票の表示"
        value={tab}
        onChange={setTab}
        tabs={TABS}
        className="flex-1 [&>[role=tablist]]:px-[max(0.75rem,calc(50%-35.25rem))]"
      >
        <div hidden={tab !== 'create'} className="scroll-area h-full">
          <ImportSteps onShowTickets={() => setTab('tickets')} />
        </div>
        {hasList && (
          <div hidden={tab !== 'tickets'} className="scroll-area h-full">
            <MeetingIssuesPanel key={teamName} teamName={teamName} refreshKey={creation} active={tab === 'tickets'} />
          </div>
        )}
      </Tabs>
    </section>
  );
}

/** The button that was pressed may stand far from what is said about it. */
function useInSight(outcome: unknown) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (outcome !== null) place.current?.scrollIntoView({ block: 'nearest' });
  }, [outcome]);
  return place;
}

function ImportSteps({ onShowTickets }: { onShowTickets(): void }) {
  const { preview, error, uncertain, result } = useMeetingImportStore();
  const errorPlace = useInSight(error);
  const resultPlace = useInSight(result);
  const showTickets = (
    <button type="button" onClick={onShowTickets} className="min-h-5 cursor-pointer font-semibold underline">
      起票済みチケットを確認
    </button>
  );
  return (
    <div className="mx-auto flex max-w-6xl flex-col gap-4 px-6 py-5">
      <MeetingSourcePanel />
      {!preview && <Rules />}
      <div ref={errorPlace} className="flex scroll-my-5 flex-col gap-2 empty:hidden">
        {error !== null && <Notice tone="danger">{error}</Notice>}
        {uncertain && !result && (
          <Notice tone="warning" action={showTickets}>
            チケットがすでに作成されている可能性があります。二重に起票しないよう、確認してから登録し直してください。
          </Notice>
        )}
      </div>
      {preview && <PreviewPanel preview={preview} />}
      <div ref={resultPlace} className="scroll-my-5 empty:hidden">
        {result && <ImportResultPanel issues={result.issues} onShowTickets={onShowTickets} />}
      </div>
    </div>
  );
}

const Rules = () => (
  <ul className="grid grid-cols-2 gap-x-6 gap-y-3 px-1 min-[1100px]:grid-cols-4">
    {RULES.map(([title, line]) => (
      <li key={title} className="border-l-2 border-accent/50 pl-3 text-sm">
        <span className="block font-semibold">{title}</span>
        <span className="text-xs text-mute">{line}</span>
      </li>
    ))}
  </ul>
);
