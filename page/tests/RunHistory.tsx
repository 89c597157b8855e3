/*
 * Lists a project's test runs in a side section with a search field, status tabs and a button for
 * the remainder. Runs come from the shared store, and runs started from here come from a second
 * source until the store lists them too. Both kinds are filtered, merged into one list and drawn
 * by the same row component. Choosing a row writes its request id to the store, which in turn
 * marks the row as selected.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import { Button, Loading, SearchField } from '../kit';
import { useNow } from '../shell';
import { HistoryRow } from './HistoryRow';
import { filterTestRuns, joinNames, type RunFilter, runCaseText, scopeLabel } from './runHistory';
import { useOwnRuns } from './runSelection';
import { matchesQuery } from './search';
import { TabRow } from './TabRow';
import { useIntegrationTestStore } from './testStore';

/** More are a search away, or a press. */
const SHOWN_AT_FIRST = 24;

/** The runs of the project, newest first. Those that were only just started stand above them. */
export function RunHistory({ teamName }: { teamName: string }) {
  const runs = useIntegrationTestStore((store) => store.ghRuns);
  const isLoaded = useIntegrationTestStore((store) => store.ghRunsLoaded);
  // Reduced to a boolean because the message isn't shown here. It just keeps the loading sign from
  // staying up after a failed first load.
  const hasFailed = useIntegrationTestStore((store) => store.runsError !== null);
  const manifest = useIntegrationTestStore((store) => store.manifest);
  const selectedId = useIntegrationTestStore((store) => store.selectedRequestId);
  const select = useIntegrationTestStore((store) => store.select);
  const ownRuns = useOwnRuns(teamName);
  const [query, setQuery] = useState('');
  const [filter, setFilter] = useState<RunFilter>('all');
  const [showsAll, setShowsAll] = useState(false);
  const now = useNow();

  // The search covers the scope label and, where a run has one, its case text. The fallback keeps
  // the word "null" or "undefined" out of the searched text.
  const found = filterTestRuns(runs, query, filter, (run) => `${scopeLabel(run, manifest)} ${runCaseText(run) ?? ''}`);
  // With 30 matches, 24 are shown and the button offers the other 6. The cut comes after
  // filtering, so a search also reaches runs beyond the first 24.
  const shown = showsAll ? found : found.slice(0, SHOWN_AT_FIRST);
  // An own run leaves this list as soon as the store has the same request id, so it never shows
  // twice. It has no result yet, which is why the failed tab hides it while the other tabs keep
  // it.
  const starting = ownRuns.filter(
    ([ownId, { scopeNames }]) =>
      filter !== 'failed' &&
      !runs.some(({ requestId }) => requestId === ownId) &&
      matchesQuery(joinNames(scopeNames), query),
  );
  // Both kinds of row take these props, so an own run keeps its extra data after the store lists
  // it. For other runs `own` is undefined.
  const rowOf = (requestId: string) => ({
    selected: requestId === selectedId,
    onSelect: () => select(requestId),
    own: ownRuns.find(([ownId]) => ownId === requestId)?.[1],
  });

  return (
    <section aria-label="実行履歴" className="flex min-h-0 flex-1 flex-col">
      <div className="flex shrink-0 flex-col gap-2 px-4 pb-3">
        <h2 className="flex items-center gap-1.5 text-sm">
          <History aria-hidden className="size-3.5 text-mute" />
          実行履歴
          {isLoaded && (
            <span className="ml-auto font-sans text-xs font-normal text-mute tabular-nums">{runs.length}件</span>
          )}
        </h2>
        <SearchField
          label="実行履歴を検索"
          placeholder="実行名を検索"
          query={query}
          onChange={(next) => {
            setQuery(next);
            // A new search starts from the short list again, even if the previous one was
            // expanded.
            setShowsAll(false);
          }}
        />
        <TabRow
          label="実行履歴の状態"
          value={filter}
          onChange={(next) => {
            setFilter(next);
            // Changing the tab folds the list as well, for the same reason as a new search.
            setShowsAll(false);
          }}
          tabs={[
            { value: 'all', label: 'すべて' },
            { value: 'running', label: '実行中' },
            { value: 'failed', label: '失敗', isDanger: true },
          ]}
        />
      </div>
      <div className="scroll-area min-h-0 flex-1 border-t border-line px-2 py-2">
        {/* One list: a row keeps the focus when its run moves from those that start to those that are listed. */}
        {[
          ...starting.map(([requestId, { scopeNames }]) => (
            <HistoryRow key={requestId} title={joinNames(scopeNames)} now={now} {...rowOf(requestId)} />
          )),
          ...shown.map((run) => (
            <HistoryRow
              key={run.requestId}
              title={scopeLabel(run, manifest)}
              run={run}
              now={now}
              {...rowOf(run.requestId)}
            />
          )),
        ]}
        {found.length > shown.length && (
          <Button tone="quiet" size="small" onClick={() => setShowsAll(true)} className="mt-1 w-full">
            さらに{found.length - shown.length}件を表示
          </Button>
        )}
        {!isLoaded && !hasFailed && starting.length === 0 && <Loading />}
        {isLoaded && shown.length + starting.length === 0 && (
          <p className="m-2 rounded-card border border-dashed border-line p-4 text-xs leading-relaxed text-mute">
            {runs.length === 0
              ? 'まだ実行履歴がありません。上の「テストを実行」から始めてください。'
              : '条件に一致する実行はありません。'}
          </p>
        )}
      </div>
    </section>
  );
}
