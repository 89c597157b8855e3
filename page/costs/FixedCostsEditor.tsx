/*
 * Lists the monthly fixed costs that the team shares and lets people add and remove them. Each
 * edit is a function from the old list to the new one: `store` marks the form as busy, and
 * `change` reloads the list, applies the edit and saves the result. Entries are found by label and
 * amount, because their positions may differ between the list on screen and the reloaded one.
 * Typed text lives in the draft store and errors of loading and saving in the cost store, so only
 * the input error belongs to the component.
 */
import { Plus, Users, X } from 'lucide-react';
import { type SubmitEvent, useRef, useState } from 'react';
import type { FixedMonthlyCost } from '#shared/costs/fixedMonthlyCost';
import { Badge, Button, Fields, IconButton, Notice, Panel, Spinner, TextField } from '../kit';
import { relativeTime, useSettingsStore } from '../shell';
import { formatCostDollars } from './amounts';
import { useCostDrafts } from './costDrafts';
import { useCostStore } from './costStore';

/**
 * Stores the whole new list for the team. It starts from the list as it is now, not as this page or this
 * computer last saw it, so that nobody's entries are lost.
 */
async function change(edit: (costs: readonly FixedMonthlyCost[]) => readonly FixedMonthlyCost[]): Promise<boolean> {
  const { loadFixedMonthlyCosts, saveFixedMonthlyCosts } = useCostStore.getState();
  await loadFixedMonthlyCosts();
  // Has to be read again after the load, as the state taken above does not contain the new list or
  // its error.
  const { fixedMonthlyCosts: shared, fixedMonthlyCostsError: error } = useCostStore.getState();
  // Without a good load nothing is saved, since an edit of an outdated list would overwrite what
  // others have added.
  const saved = shared !== null && error === null && (await saveFixedMonthlyCosts(edit(shared.costs)));
  // The settings hold the copy, which the service has renewed.
  if (saved) useSettingsStore.getState().load();
  // False stands for a failed load as well as for a failed save.
  return saved;
}

/**
 * Gives -1 when no entry has the same label and amount, and the first place when several do.
 */
const placeOf = (costs: readonly FixedMonthlyCost[], { label, dollars }: FixedMonthlyCost) =>
  costs.findIndex((cost) => cost.label === label && cost.dollars === dollars);

/**
 * Removes one entry even if there are equal ones. If somebody else has already removed it, the
 * place is -1 and the list stays as it is.
 */
const without = (costs: readonly FixedMonthlyCost[], unwanted: FixedMonthlyCost) => {
  const place = placeOf(costs, unwanted);
  return costs.filter((_, index) => index !== place);
};

export function FixedCostsEditor({ costs }: { costs: readonly FixedMonthlyCost[] }) {
  const { fixedMonthlyCostsError, fixedMonthlyCostsLoading } = useCostStore();
  // Kept outside the component, so a half-typed entry survives a change of tabs.
  const { label, dollars } = useCostDrafts();
  const [inputError, setInputError] = useState<string | null>(null);
  const [isStoring, setIsStoring] = useState(false);
  /** What could not be added, or was added though the answer got lost: another try must not add it twice. */
  const unsure = useRef<FixedMonthlyCost | null>(null);
  // Is rendered even while empty, so there is an element to scroll to as soon as the first problem
  // shows.
  const problems = useRef<HTMLDivElement>(null);
  // They stand under the form, which may end where the window does.
  const showProblems = () => requestAnimationFrame(() => problems.current?.scrollIntoView({ block: 'nearest' }));

  // While this runs, the busy fields hold back further edits from this form.
  async function store(edit: Parameters<typeof change>[0]): Promise<boolean> {
    setIsStoring(true);
    const saved = await change(edit);
    setIsStoring(false);
    if (!saved) showProblems();
    return saved;
  }

  async function add(event: SubmitEvent) {
    event.preventDefault();
    // NFKC turns full-width digits into plain ones, so "１２．５" is read as 12.5.
    const cost = { label: label.trim(), dollars: Number(dollars.normalize('NFKC')) };
    // Text that is no number becomes NaN and is refused here, as is Infinity. An amount of 0 is
    // allowed.
    if (!cost.label || !Number.isFinite(cost.dollars) || cost.dollars < 0) {
      setInputError('固定費は名前と0以上の金額($)を入力してください');
      showProblems();
      return;
    }
    // Suppose "X" for 20 was stored but the answer got lost. The next try with the same values
    // finds it in the reloaded list and adds nothing. With 25 instead of 20 it is a different
    // entry and is added, and without a failed try before it, an equal entry is added on purpose.
    const isStored = (known: readonly FixedMonthlyCost[]) =>
      unsure.current !== null && placeOf([unsure.current], cost) === 0 && placeOf(known, cost) >= 0;
    const saved = await store((known) => (isStored(known) ? known : [...known, cost]));
    unsure.current = saved ? null : cost;
    // The drafts stay after a failure, ready for another try.
    if (!saved) return;
    setInputError(null);
    useCostDrafts.setState({ label: '', dollars: '' });
  }

  // Rows are keyed by index because two entries may be equal.
  return (
    <Panel
      title={
        <span className="flex items-center gap-2">
          月額固定費
          <Badge icon={<Users className="size-3" aria-hidden />}>チーム共有</Badge>
        </span>
      }
      actions={<SyncState />}
    >
      <p className="text-xs text-mute">全ユーザーで同じ内容を共有し、月末予想へ満額で反映します</p>
      <Fields busy={isStoring} className="mt-2 min-w-0">
        <ul className="divide-y divide-line">
          {costs.map((cost, index) => (
            <li key={index} className="flex items-center gap-3 py-1 text-sm">
              <span className="min-w-0 flex-1 truncate" title={cost.label}>
                {cost.label}
              </span>
              <span className="font-semibold tabular-nums">{formatCostDollars(cost.dollars)}</span>
              <IconButton
                label="削除"
                disabled={fixedMonthlyCostsLoading}
                onClick={() => store((known) => without(known, cost))}
              >
                <X className="size-4" />
              </IconButton>
            </li>
          ))}
        </ul>
        <form onSubmit={add} className="mt-3 flex gap-2">
          <TextField
            aria-label="固定費の名前"
            placeholder="名前（例: Claude Max ×5）"
            maxLength={40}
            value={label}
            onChange={(event) => useCostDrafts.setState({ label: event.target.value })}
            className="flex-1"
          />
          <TextField
            aria-label="1か月の金額（ドル）"
            placeholder="$/月"
            inputMode="decimal"
            value={dollars}
            onChange={(event) => useCostDrafts.setState({ dollars: event.target.value })}
            className="w-28"
          />
          <Button
            type="submit"
            busy={isStoring}
            disabled={fixedMonthlyCostsLoading}
            icon={<Plus className="size-3.5" aria-hidden />}
          >
            共有へ追加
          </Button>
        </form>
      </Fields>
      <div ref={problems} className="scroll-my-6">
        {inputError !== null && (
          <Notice tone="danger" className="mt-3">
            {inputError}
          </Notice>
        )}
        {fixedMonthlyCostsError !== null && (
          <Notice tone="danger" className="mt-3">
            {fixedMonthlyCostsError}
            <br />
            現在はこのMacの前回値を表示しています。
          </Notice>
        )}
      </div>
    </Panel>
  );
}

function SyncState() {
  const {
    fixedMonthlyCosts: shared,
    fixedMonthlyCostsSource: source,
    fixedMonthlyCostsLoading,
    fixedMonthlyCostsSaving,
  } = useCostStore();
  // Saving is named first, so it shows even if a load is under way too.
  if (fixedMonthlyCostsLoading || fixedMonthlyCostsSaving) {
    return (
      <span className="flex items-center gap-1.5 text-xs text-mute">
        <Spinner className="size-3" />
        {fixedMonthlyCostsSaving ? '共有へ保存中' : '同期中'}
      </span>
    );
  }
  // A list that comes from this computer does not count as shared, so no one is named as its last
  // editor.
  const isShared = shared && source !== 'local';
  const updated = isShared ? `${shared.updatedBy}が${relativeTime(shared.updatedAt)}更新` : '未登録';
  return <span className="text-xs text-mute">{source === 'migrated' ? '個人設定を共有へ移行済み' : updated}</span>;
}
