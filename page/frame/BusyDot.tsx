import { useIncidentStore } from '../incidents';
import { Tooltip } from '../kit';
import { useDataMaintenanceStore } from '../maintenance';
import type { PageId } from '../shell';
import { useIntegrationTestStore } from '../tests';
import { useQaChatStore } from '../voice';

interface Work {
  useIsBusy(): boolean;
  text: string;
}

/** Work that goes on while people are on other pages, by the page on which it was begun. */
const WORK: Partial<Record<PageId, Work>> = {
  qa: {
    useIsBusy: () => useQaChatStore((store) => store.busy),
    text: '回答を作成中です(このまま他のページを使えます)',
  },
  test: {
    useIsBusy: () => useIntegrationTestStore(({ myRuns }) => Object.keys(myRuns).length > 0),
    text: '結合テストを実行中です(このまま他のページを使えます)',
  },
  maintenance: {
    useIsBusy: () => useDataMaintenanceStore((store) => store.assistant.busy),
    text: 'AIが操作案を作成中です(このまま他のページを使えます)',
  },
  incident: {
    useIsBusy: () => useIncidentStore((store) => store.busy),
    text: '障害を調査中です(このまま他のページを使えます)',
  },
};

/** Marks the sidebar's entry of a page where work goes on. */
export function BusyDot({ page }: { page: PageId }) {
  const work = WORK[page];
  return work ? <Dot {...work} /> : null;
}

function Dot({ useIsBusy, text }: Work) {
  if (!useIsBusy()) return null;
  return (
    <Tooltip text={text} side="right">
      <span
        role="img"
        aria-label={text}
        className="absolute top-1.5 right-2 size-2 animate-pulse rounded-full bg-accent"
      />
    </Tooltip>
  );
}
