/*
 * Narrows the catalogue by a search text and a state, then draws one UnitRow for each unit that is
 * left. Searching runs over items while drawing uses rows; the two are joined by unit id, so both
 * must describe the same units. Query, filter and the set of opened units live here, so a unit
 * that is filtered out and comes back is still open. What a row can start or open is passed
 * through to it untouched.
 */
import { SearchX } from 'lucide-react';
import { useState } from 'react';
import { useBoardStore } from '../board';
import { Button, EmptyState, SearchField } from '../kit';
import { TabRow } from './TabRow';
import { UnitRow, type UnitRowProps } from './UnitRow';
import {
  filterProgressItems,
  type ProgressCategory,
  type ProgressItem,
  progressCategory,
  type UnitProgressRow,
} from './unitRows';

type Filter = ProgressCategory | 'all';

const FILTERS: readonly { value: Filter; label: string }[] = [
  { value: 'all', label: 'すべて' },
  { value: 'attention', label: '要対応' },
  { value: 'pending', label: '未完了' },
  { value: 'complete', label: '完了' },
];

/** The ticket in which a unit's tests are managed is named after it. */
const MANAGEMENT_TICKET_PREFIX = '【結合テスト】';

/**
 * The omitted props are worked out here for each row. The remaining ones are spread over the row
 * as they come, so a new action of UnitRow needs no change in this component.
 */
interface UnitListProps
  extends Omit<UnitRowProps, 'row' | 'specState' | 'busy' | 'managementTicket' | 'isOpen' | 'onToggle'> {
  rows: readonly UnitProgressRow[];
  /** The same units, for searching. */
  items: readonly ProgressItem[];
  specStates: Readonly<Record<string, UnitRowProps['specState']>>;
  isBusy(row: UnitProgressRow): boolean;
}

/** Every unit of the catalogue, to be searched, filtered and opened. */
export function UnitList({ rows, items, specStates, isBusy, ...actions }: UnitListProps) {
  const [query, setQuery] = useState('');
  const [filter, setFilter] = useState<Filter>('all');
  const [openIds, setOpenIds] = useState<ReadonlySet<string>>(new Set());
  // Undefined until the board has a snapshot; managementTicketOf then finds nothing and the rows
  // go without their ticket button. It sorts a copy, so the order of the store's issues isn't
  // touched.
  const issues = useBoardStore((store) => store.snapshot?.issues);
  // A set of ids makes filtering one lookup per row and keeps the order of rows, not that of
  // items.
  const found = new Set(filterProgressItems(items, query, filter).map(({ id }) => id));
  const visible = rows.filter(({ unit }) => found.has(unit.id));

  function toggle({ unit }: UnitProgressRow) {
    // Copied first, because React skips the render when it is handed the same set again.
    const next = new Set(openIds);
    // The result of delete tells whether the unit was open: with a and b open, toggling b leaves
    // a, while toggling c gives a, b and c. The specification is asked for on opening, not on
    // closing.
    if (!next.delete(unit.id)) {
      next.add(unit.id);
      if (unit.executor === 'llm') actions.onLoadSpec(unit);
    }
    setOpenIds(next);
  }

  /** Of several the one that was changed last. */
  const managementTicketOf = (unitId: string) =>
    issues
      ?.filter(({ title }) => title === MANAGEMENT_TICKET_PREFIX + unitId)
      .toSorted((a, b) => (a.updatedAt < b.updatedAt ? 1 : -1))[0];

  return (
    <section>
      <div className="flex flex-wrap items-end gap-3">
        <div className="theme-page-heading mr-auto">
          <h2 className="text-lg">テストユニット（全定義の結果）</h2>
          <p className="text-xs text-mute tabular-nums">
            {visible.length} / {rows.length} ユニットを表示
          </p>
        </div>
        <SearchField
          label="テストユニットを検索"
          placeholder="ユニット名・説明を検索"
          query={query}
          onChange={setQuery}
          className="w-60"
        />
        <div className="w-96 max-w-full">
          <TabRow
            label="ユニットの状態"
            value={filter}
            onChange={setFilter}
            tabs={FILTERS.map(({ value, label }) => ({
              value,
              label: `${label} ${value === 'all' ? items.length : items.filter((item) => progressCategory(item) === value).length}`,
              isDanger: value === 'attention',
            }))}
          />
        </div>
      </div>
      {visible.length > 0 ? (
        <ul className="mt-3 flex flex-col gap-2">
          {visible.map((row) => (
            <li key={row.unit.id}>
              <UnitRow
                {...actions}
                row={row}
                specState={specStates[row.unit.id]}
                busy={isBusy(row)}
                managementTicket={managementTicketOf(row.unit.id)}
                isOpen={openIds.has(row.unit.id)}
                onToggle={() => toggle(row)}
              />
            </li>
          ))}
        </ul>
      ) : (
        <EmptyState
          icon={<SearchX aria-hidden />}
          title="条件に一致するユニットはありません"
          action={
            <Button
              size="small"
              onClick={() => {
                // Both have to be cleared, since either one alone can leave the list empty.
                setQuery('');
                setFilter('all');
              }}
            >
              絞り込みを解除
            </Button>
          }
        />
      )}
      <p className="mt-3 w-fit rounded-lg bg-bg/85 text-xs leading-relaxed text-mute">
        分母はテスト仕様書に定義されたケース数(AI実行ユニットはCRUD網羅4件を加算)です。「準備中」のユニットは自動実行の実装後にカウントされます。
      </p>
    </section>
  );
}
