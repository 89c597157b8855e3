/*
 * Edits the list of operations that make up a request, each with its kind, document path and JSON
 * text. The rows belong to the parent, and changes are sent up as functions from the current rows
 * to the next ones. Inside, RowEditor changes or removes its own row by key, and OperationEditor
 * remembers the row removed last so that it can be put back. The JSON stays plain text here: it
 * isn't parsed, and errors arrive from outside.
 */
import { Plus, Trash2, Undo2 } from 'lucide-react';
import { memo, useState } from 'react';
import { OPERATION_LABELS, type OperationKind, operationKindSchema } from '#shared/maintenance/operations';
import { Button, Field, IconButton, Select, TextArea, TextField } from '../kit';
import { newOperationRow, type OperationRow } from './operationRows';

const OPERATION_HINTS: Readonly<Record<OperationKind, string>> = {
  create: '新しいドキュメントを作成します。すでに存在するパスはプレビューで確認します。',
  update: 'fieldsに変更する項目、removeFieldsに削除する項目を指定します。その他の項目は保持します。',
  replace: '指定したJSONでドキュメント全体を置き換えます。残す項目もすべて含めてください。',
  delete: 'このドキュメントを削除します。プレビューで削除対象の内容を確認してください。',
};

/**
 * A delete has no content and so no text field, which is why its kind is excluded. The check op
 * !== 'delete' in RowEditor narrows the type to match.
 */
const PAYLOAD_PLACEHOLDERS: Readonly<Record<Exclude<OperationKind, 'delete'>, string>> = {
  create: `{
  "name": "新しいカテゴリ",
  "status": "active"
}`,
  update: `{
  "fields": { "name": "修正後の名前", "product.quantity": 2 },
  "removeFields": []
}`,
  replace: `{
  "name": "置き換え後のドキュメント全体"
}`,
};

type Rows = readonly OperationRow[];
/** Like React's own setters, so that a row that did not change is not drawn again. */
type ChangeRows = (change: (rows: Rows) => Rows) => void;

interface OperationEditorProps {
  rows: Rows;
  /** By the row's key. */
  errors: Readonly<Record<string, string>>;
  disabled: boolean;
  onChange: ChangeRows;
}

/**
 * Keeps the whole row, key included, with the position it had, so that bringing it back restores
 * both text and place.
 */
interface RemovedRow {
  row: OperationRow;
  index: number;
}

/** The documents that a request changes, each with what happens to it. */
export function OperationEditor({ rows, errors, disabled, onChange }: OperationEditorProps) {
  // Holds a single row: removing a second one replaces the first, which then can't be brought back
  // from here.
  const [removed, setRemoved] = useState<RemovedRow | null>(null);

  // Inserts without removing anything. With A, B, C and B removed at index 1, A, C becomes A, B, C
  // again. If the list has become shorter than the index, toSpliced puts the row at the end.
  function bringBack({ row, index }: RemovedRow) {
    onChange((current) => current.toSpliced(index, 0, row));
    // Takes the undo button away, so the same row can't be inserted twice and leave two rows with
    // one key.
    setRemoved(null);
  }

  return (
    <div className="flex flex-col gap-3">
      {rows.length === 0 && (
        <p className="rounded-card border border-dashed border-line px-4 py-6 text-center text-sm text-mute">
          操作がありません。「操作を追加」か、AIの操作案から取り込んでください
        </p>
      )}
      {rows.map((row, index) => (
        <RowEditor
          key={row.key}
          row={row}
          index={index}
          error={errors[row.key]}
          disabled={disabled}
          onChange={onChange}
          onRemoved={setRemoved}
        />
      ))}
      <div className="flex gap-2">
        <Button
          icon={<Plus aria-hidden className="size-3.5" />}
          disabled={disabled}
          onClick={() => onChange((current) => [...current, newOperationRow()])}
        >
          操作を追加
        </Button>
        {removed && (
          <Button
            tone="quiet"
            icon={<Undo2 aria-hidden className="size-3.5" />}
            disabled={disabled}
            onClick={() => bringBack(removed)}
          >
            削除した操作を元に戻す
          </Button>
        )}
      </div>
    </div>
  );
}

interface RowEditorProps {
  row: OperationRow;
  /**
   * Position from 0, shown to the user from 1. When a row is removed, those after it get a new
   * index and are drawn again.
   */
  index: number;
  /**
   * Looked up by key and not by position, so a message stays with its row when rows before it are
   * removed.
   */
  error?: string;
  disabled: boolean;
  onChange: ChangeRows;
  /** Told what was typed in a row that is gone, or null when nothing was. */
  onRemoved(removed: RemovedRow | null): void;
}

const LEAST_LINES = 4;
const MOST_LINES = 14;
/**
 * One line more than the text has, kept between the two limits. Empty text counts as one line, and
 * 2 is raised to 4; 6 lines give 7; 20 lines would give 21 and are cut to 14, after which the
 * field has to scroll.
 */
const linesFor = (text: string) => Math.min(Math.max(text.split('\n').length + 1, LEAST_LINES), MOST_LINES);

/**
 * The memo pays off only while the props keep their identity: setRemoved is stable by React's
 * rule, change leaves the other row objects as they are, and the parent has to pass a stable
 * onChange.
 */
const RowEditor = memo(function RowEditor({ row, index, error, disabled, onChange, onRemoved }: RowEditorProps) {
  const { key, op, path, payloadText } = row;
  const name = `操作${index + 1}`;

  // Merges the given fields into the row with this key and returns the other rows as the same
  // objects. Since only the named fields are replaced, switching to delete hides the JSON but
  // keeps its text for switching back.
  function change(fields: Partial<OperationRow>) {
    onChange((rows) => rows.map((other) => (other.key === key ? { ...other, ...fields } : other)));
  }
  function remove() {
    onChange((rows) => rows.filter((other) => other.key !== key));
    // A row with neither path nor text has nothing worth restoring, whatever its kind. The null
    // also clears a row removed earlier, so the undo button disappears.
    onRemoved(path === '' && payloadText === '' ? null : { row, index });
  }

  return (
    <fieldset
      className={`min-w-0 rounded-card border bg-raised px-4 pt-2 pb-4 ${error ? 'border-danger' : 'border-line'}`}
    >
      <legend className="-ml-1 px-1 text-xs font-semibold text-mute">操作 {index + 1}</legend>
      <div className="flex items-end gap-3">
        <Field label="操作の種類" className="w-44 shrink-0">
          <Select
            aria-label={`${name}の種別`}
            disabled={disabled}
            value={op}
            onChange={(event) => change({ op: operationKindSchema.parse(event.target.value) })}
          >
            {operationKindSchema.options.map((kind) => (
              <option key={kind} value={kind}>
                {OPERATION_LABELS[kind]} ({kind})
              </option>
            ))}
          </Select>
        </Field>
        <Field label="ドキュメントのパス" className="flex-1">
          <TextField
            aria-label={`${name}のドキュメントパス`}
            spellCheck={false}
            placeholder="tavin-ERP-transaction/v0/categories/abc123"
            disabled={disabled}
            value={path}
            onChange={(event) => change({ path: event.target.value })}
            className="font-mono"
          />
        </Field>
        <IconButton label={`${name}を削除`} size="medium" disabled={disabled} onClick={remove}>
          <Trash2 className="size-4" />
        </IconButton>
      </div>
      <p className={`mt-2 text-xs ${op === 'delete' ? 'text-danger' : 'text-mute'}`}>{OPERATION_HINTS[op]}</p>
      {op !== 'delete' && (
        <Field label={op === 'update' ? '変更する項目（JSON）' : 'ドキュメントの内容（JSON）'} className="mt-3">
          <TextArea
            aria-label={`${name}の内容(JSON)`}
            spellCheck={false}
            placeholder={PAYLOAD_PLACEHOLDERS[op]}
            disabled={disabled}
            rows={linesFor(payloadText)}
            value={payloadText}
            onChange={(event) => change({ payloadText: event.target.value })}
            className="font-mono"
          />
        </Field>
      )}
      {error && (
        <p role="alert" className="mt-2 text-xs wrap-anywhere text-danger">
          {error}
        </p>
      )}
    </fieldset>
  );
});
