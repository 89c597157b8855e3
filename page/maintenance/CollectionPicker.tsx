/*
 * Lets people choose a parent document in the source, lists the collections under it, and collects
 * the paths of those to copy. The parent, the list and the selection belong to the caller; only
 * the search text is kept here. ParentChooser asks for another place, the picker turns the list's
 * state into a hint, notice or loader, and CollectionChoice narrows the entries and sends back the
 * new selection.
 */
import { ChevronRight, FolderSearch } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type CollectionEntry, MASTER_ROOT, MAX_COPY_COLLECTIONS } from '#shared/maintenance/copies';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { Button, Checkbox, Field, isComposing, Loading, Notice, SearchField, TextField } from '../kit';
import { type CollectionList, MAX_SYNC_COPY_COLLECTIONS } from './copyRules';

interface CollectionPickerProps {
  source: DataMaintenanceEnvironment | null;
  /** The source's data can be read. */
  isConnected: boolean;
  /** The document whose collections are listed. */
  parent: string;
  /**
   * The text in the path field. It can differ from parent until a listing is asked for.
   */
  parentText: string;
  /** Why what was typed leads to no document. */
  parentError?: string;
  onParentText(text: string): void;
  /** Lists the collections of a document, also of the same once more. */
  onParent(parent: string): void;
  list: CollectionList;
  onReload(): void;
  /**
   * Paths, not ids.
   */
  selected: readonly string[];
  /**
   * Takes the whole new selection, not just what changed.
   */
  onSelect(selected: string[]): void;
}

/** Which collections of the source are copied. */
export function CollectionPicker(props: CollectionPickerProps) {
  const { source, isConnected, parent, list, onReload, selected } = props;
  // Elsewhere there are other collections to look for.
  const place = `${source} ${parent}`;
  // The text is stored with the place it was typed for, so another source or parent shows an empty
  // search at once, without an effect to reset it. Typing "user" under one parent and moving to
  // another gives an empty field; going back before typing anything brings "user" back.
  const [search, setSearch] = useState({ place, text: '' });
  const searchText = search.place === place ? search.text : '';

  // The order of the checks matters: a missing source or key comes before the list's state, and
  // loading comes before an error or entries of an earlier read. Entries that are absent without
  // an error ask for a fetch, while an empty list is a valid answer with its own hint.
  function content(): ReactNode {
    if (source === null) return <Hint>まず、上の「コピー元」から環境を選んでください。</Hint>;
    if (!isConnected) return <Notice tone="danger">コピー元の環境は書き込み鍵が未登録のため読めません</Notice>;
    if (list.loading) return <Loading label="コレクションを読み込み中…" className="m-auto" />;
    if (list.error !== null || !list.entries) {
      return (
        <Notice
          tone="danger"
          action={
            <Button size="small" onClick={onReload}>
              再取得
            </Button>
          }
        >
          {list.error ?? 'コレクション一覧を取得してください'}
        </Notice>
      );
    }
    if (list.entries.length === 0) {
      return <Hint>この場所にはコレクションがありません。「参照する場所」を変更して確認できます。</Hint>;
    }
    // The search is trimmed only here, so the field keeps the spaces people type between words.
    return <CollectionChoice {...props} entries={list.entries} search={searchText.trim()} />;
  }

  return (
    <div className="flex flex-col gap-3">
      <ParentChooser {...props} />
      <div className="flex items-center gap-3">
        <fieldset disabled={!isConnected || list.loading || list.error !== null || !list.entries} className="flex-1">
          <SearchField
            label="コレクションを検索"
            placeholder="コレクション名で検索"
            query={searchText}
            onChange={(text) => setSearch({ place, text })}
          />
        </fieldset>
        <p className="text-xs text-mute tabular-nums">
          {selected.length}件 選択 / 上限{MAX_COPY_COLLECTIONS}件
        </p>
      </div>
      {/* Room enough that the page keeps its place while a list is read. */}
      <div className="flex min-h-92 flex-col">{content()}</div>
    </div>
  );
}

/**
 * The auto margins centre it in the picker's flex column.
 */
const Hint = ({ children }: { children: string }) => (
  <p className="m-auto px-6 text-center text-sm text-balance text-mute">{children}</p>
);

/**
 * The shortcut buttons ask for a fixed parent, while Enter and the fetch button send the typed
 * text as it stands. The summary shows the parent in use, not the text being typed.
 */
function ParentChooser(props: CollectionPickerProps) {
  const { isConnected, parent, parentText, parentError, onParentText, onParent, list } = props;
  // While a list is being read no second request starts from here; the Enter key needs this check
  // too, as the text field stays enabled.
  const isOff = !isConnected || list.loading;
  return (
    <details className="group rounded-lg border border-line px-3">
      <summary className="flex min-h-9 cursor-pointer list-none items-center gap-1.5 text-sm">
        <ChevronRight
          aria-hidden
          className="size-3.5 shrink-0 text-mute transition-transform duration-150 group-open:rotate-90"
        />
        参照する場所 <span className="min-w-0 truncate font-mono text-mute">{parent || 'ルート（最上位）'}</span>
      </summary>
      <div className="flex flex-wrap gap-2 pt-1">
        <Button size="small" disabled={isOff} onClick={() => onParent(MASTER_ROOT)}>
          マスタ配下
        </Button>
        <Button size="small" disabled={isOff} onClick={() => onParent('')}>
          ルート（最上位）
        </Button>
      </div>
      <Field
        label="親ドキュメントのパス"
        hint="空欄にすると最上位のコレクションを表示します。参照する場所を変えると選択を解除します。"
        error={parentError}
        className="py-3"
      >
        <div className="flex gap-2">
          <TextField
            aria-label="親ドキュメントのパス"
            spellCheck={false}
            placeholder={MASTER_ROOT}
            value={parentText}
            onChange={(event) => onParentText(event.target.value)}
            onKeyDown={(event) => {
              // The Enter that confirms a Japanese conversion must not start a listing. The check
              // reads the browser's own event, hence nativeEvent.
              if (event.key === 'Enter' && !isComposing(event.nativeEvent) && !isOff) onParent(parentText);
            }}
            className="font-mono"
          />
          <Button
            icon={<FolderSearch aria-hidden className="size-3.5" />}
            busy={list.loading}
            disabled={!isConnected}
            onClick={() => onParent(parentText)}
          >
            一覧を取得
          </Button>
        </div>
      </Field>
    </details>
  );
}

/**
 * The picker spreads all its props into this component, which declares just the two it uses
 * besides the list and search.
 */
interface CollectionChoiceProps extends Pick<CollectionPickerProps, 'selected' | 'onSelect'> {
  entries: readonly CollectionEntry[];
  search: string;
}

/**
 * Searching only changes what is shown: selected collections that are filtered out stay selected,
 * and the button that clears the selection clears them as well.
 */
function CollectionChoice({ entries, search, selected, onSelect }: CollectionChoiceProps) {
  const wanted = search.toLocaleLowerCase();
  // An empty search is contained in every string, so it shows all entries. The path is searched
  // along with the id, so a match can come from a part that the list shows only as a tooltip.
  const visible = entries.filter(({ id, path }) => `${id} ${path}`.toLocaleLowerCase().includes(wanted));
  // Never below zero: a negative end would make slice count from the back and offer entries
  // although the limit is passed.
  const remaining = Math.max(MAX_COPY_COLLECTIONS - selected.length, 0);
  // What the select-all button adds, in list order and up to the limit. With 3 places left and 5
  // unselected matches, it offers the first 3.
  const selectable = visible.filter(({ path }) => !selected.includes(path)).slice(0, remaining);
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <Button
          size="small"
          disabled={selectable.length === 0}
          onClick={() => onSelect([...selected, ...selectable.map(({ path }) => path)])}
        >
          表示中を選択{selectable.length > 0 && `（${selectable.length}件）`}
        </Button>
        <Button size="small" tone="quiet" disabled={selected.length === 0} onClick={() => onSelect([])}>
          選択をすべて解除
        </Button>
        <p className="ml-auto text-xs text-mute tabular-nums">
          {visible.length} / {entries.length}件を表示
        </p>
      </div>
      {visible.length === 0 ? (
        <p className="px-6 py-10 text-center text-sm wrap-anywhere text-mute">
          「{search}」に一致するコレクションがありません。検索語を変えてください。
        </p>
      ) : (
        <ul className="grid max-h-76 grid-cols-2 gap-x-4 scroll-area rounded-lg border border-line px-3 py-1.5">
          {visible.map(({ id, path }) => {
            // At the limit only unselected boxes are disabled, so people can still make room by
            // unchecking one.
            const isSelected = selected.includes(path);
            return (
              <li key={path} title={path} className="min-w-0">
                <Checkbox
                  checked={isSelected}
                  disabled={!isSelected && remaining === 0}
                  onChange={() =>
                    onSelect(isSelected ? selected.filter((other) => other !== path) : [...selected, path])
                  }
                  className="w-full font-mono wrap-anywhere"
                >
                  {id}
                </Checkbox>
              </li>
            );
          })}
        </ul>
      )}
      {remaining === 0 && (
        <p className="text-xs text-warning">
          上限の{MAX_COPY_COLLECTIONS}件を選択しています。追加するには選択を解除してください。
        </p>
      )}
      {selected.length > MAX_SYNC_COPY_COLLECTIONS && (
        <p className="text-xs text-mute">
          {MAX_SYNC_COPY_COLLECTIONS}件を超えるため、一括で処理します。作成後は履歴から進捗を確認できます。
        </p>
      )}
    </div>
  );
}
