/*
 * Lets people arrange the tickets for the agents and choose between serial and parallel work. A
 * store made once per mounted dialog holds both lists, the mode, the load status and the error;
 * the dialog reads the order on mounting, passes every edit to change and writes nothing out until
 * save. Status decides between spinner, retry and panes, so editing is possible only after a
 * successful read. Saving may outlast the dialog, which is why its outcome is handled for both
 * cases.
 */
import { ListOrdered } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { OrderExecutionMode } from '#shared/compose/order';
import { useBoardStore } from '../board';
import { Button, Dialog, EmptyState, Loading, Segmented } from '../kit';
import { OrderPaneList } from './OrderPaneList';
import { createOrderEdit } from './orderEdit';
import { prioritizeAll } from './orderRules';

interface OrderModalProps {
  /** The project whose order it is. Another one starts afresh. */
  teamName: string;
  onClose(): void;
  /** Told once the order is saved, also when the dialog has been closed meanwhile. */
  onSaved(): void;
}

/** Where people decide which tickets the agents take up first, and how many at a time. */
export const OrderModal = (props: OrderModalProps) => <OrderDialog key={props.teamName} {...props} />;

/**
 * Relies on the key set by OrderModal: the store is created for the first teamName only, and a new
 * project gets a new store because the component mounts again.
 */
function OrderDialog({ teamName, onClose, onSaved }: OrderModalProps) {
  const [edit] = useState(() => createOrderEdit(teamName));
  // Without a selector each change in the store renders the dialog again.
  const { ordered, pool, mode, status, saving, changed, error, read, change, save } = useStore(edit);
  const isShown = useRef(false);
  useEffect(() => {
    // Set in the effect and not only as a starting value, so that it is true again when React runs
    // the cleanup and then the effect once more, as Strict Mode does in development.
    isShown.current = true;
    read();
    return () => {
      isShown.current = false;
    };
  }, [read]);

  // The cancel button stays usable while saving, so the dialog may be gone when the answer comes.
  // onSaved is called all the same, but onClose only for a dialog that still stands.
  async function saveAndClose() {
    if (await save()) {
      onSaved();
      if (isShown.current) onClose();
    } else if (!isShown.current) {
      // The reason would otherwise stand in a dialog that nobody sees.
      useBoardStore.setState({ actionError: edit.getState().error });
    }
  }

  // Saving needs a loaded order with changes in it. While a save runs, the content is inert, so
  // that no edit is made that the running save does not contain. Sorting by priority is an
  // ordinary change and also waits for the save button.
  return (
    <Dialog
      title={
        <span className="flex items-center gap-2">
          <ListOrdered aria-hidden className="size-4 shrink-0 text-accent" />
          実行順の設定
        </span>
      }
      actions={
        status === 'ready' && (
          <Button
            size="small"
            disabled={saving || ordered.length + pool.length === 0}
            onClick={() => change(prioritizeAll({ ordered, pool }))}
          >
            優先度順に整列
          </Button>
        )
      }
      footer={
        <>
          <p role="alert" title={error ?? undefined} className="min-w-0 flex-1 truncate text-sm text-danger">
            {error}
          </p>
          <Button onClick={onClose}>キャンセル</Button>
          <Button
            tone="accent"
            busy={saving}
            disabled={!saving && !(changed && status === 'ready')}
            onClick={saveAndClose}
          >
            この設定で保存
          </Button>
        </>
      }
      width="large"
      padded={false}
      onClose={onClose}
    >
      <p className="-mt-3 shrink-0 px-5 pb-3 text-sm text-mute">
        右側は最優先で修正するチケットです。保存後すぐに実行を開始します
      </p>
      {/* As high while it loads as later. */}
      <div inert={saving} className="flex h-160 min-h-0 flex-col border-t border-line">
        {status === 'loading' && <Loading className="h-full" />}
        {status === 'failed' && (
          <EmptyState
            className="h-full"
            title="実行順を読み込めませんでした"
            action={<Button onClick={read}>再試行</Button>}
          />
        )}
        {status === 'ready' && (
          <>
            <Strategy mode={mode} onChange={(chosen) => change({ mode: chosen })} />
            <OrderPaneList panes={{ ordered, pool }} mode={mode} onChange={change} />
          </>
        )}
      </div>
    </Dialog>
  );
}

/**
 * The Record type demands a text for each mode, so adding a mode without one fails the type check.
 */
const NOTES: Readonly<Record<OrderExecutionMode, string>> = {
  serial: '前のチケットが完了してから次へ着手します。確実性を優先する場合に適しています。',
  parallel: '依存関係と同一チケット内の工程順は維持します。枠が足りない場合は右側の上から投入します。',
};

interface StrategyProps {
  mode: OrderExecutionMode;
  onChange(mode: OrderExecutionMode): void;
}

/**
 * Keeps no choice of its own: the chosen mode goes to the store, and the highlighted option and
 * the note follow from the mode that comes back.
 */
function Strategy({ mode, onChange }: StrategyProps) {
  return (
    <div className="flex shrink-0 items-center gap-4 border-b border-line px-5 py-3">
      <div className="shrink-0">
        <p className="text-xs text-mute">Execution strategy</p>
        <p className="text-sm font-semibold">実装方法を選択</p>
      </div>
      <Segmented
        label="実装方法"
        value={mode}
        onChange={onChange}
        options={[
          { value: 'serial', label: <ModeLabel name="直列実行" hint="上から1件ずつ完了" /> },
          { value: 'parallel', label: <ModeLabel name="並列実行" hint="実行枠の範囲で同時着手" /> },
        ]}
        className="shrink-0"
      />
      <p className="min-w-0 text-xs text-mute">{NOTES[mode]}</p>
    </div>
  );
}

/**
 * Made of spans only, which stay valid markup inside a button or label, where paragraphs are not
 * allowed.
 */
const ModeLabel = ({ name, hint }: { name: string; hint: string }) => (
  <span className="py-1">
    <span className="block text-sm leading-tight">{name}</span>
    <span className="block font-normal">{hint}</span>
  </span>
);
