import { Plus, Trash2, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { OPERATION_LABELS, type OperationKind, operationKindSchema } from '#shared/maintenance/operations';
import { Button, Field, IconButton, Select, TextArea, TextField } from '../kit';
import { newOperationRow, type OperationRow } from './operationRows';

const OPERATION_HINTS: Readonly<Record<OperationKind, string>> = {
  create: '新しいドキュメントを作成します。すでに存在するパスはプレビューで確認します。',
  update: 'fieldsに変更する項目、removeFieldsに削除する項目を指定します。その他の項目は保持します。',
  replace: '指定したJSONでドキュメント全体を置き換えます。残す項目もすべて含めてください。',
  delete: 'このドキュメントを削除します。プレビューで削除対象の内容を確認してください。',
};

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

interface OperationEditorProps {
  rows: readonly OperationRow[];
  /** By the row's key. */
  errors: Readonly<Record<string, string>>;
  disabled: boolean;
  onChange(rows: OperationRow[]): void;
}

/** The documents that a request changes, each with what happens to it. */
export function OperationEditor({ rows, errors, disabled, onChange }: OperationEditorProps) {
  const [removed, setRemoved] = useState<{ row: OperationRow; index: number } | null>(null);

  function remove(row: OperationRow, index: number) {
    onChange(rows.filter((other) => other !== row));
    setRemoved(row.path === '' && row.payloadText === '' ? null : { row, index });
  }
  function bringBack({ row, index }: { row: OperationRow; index: number }) {
    onChange(rows.toSpliced(index, 0, row));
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
          position={index + 1}
          error={errors[row.key]}
          disabled={disabled}
          onChange={(fields) => onChange(rows.map((other) => (other === row ? { ...row, ...fields } : other)))}
          onRemove={() => remove(row, index)}
        />
      ))}
      <div className="flex gap-2">
        <Button
          icon={<Plus aria-hidden className="size-3.5" />}
          disabled={disabled}
          onClick={() => onChange([...rows, newOperationRow()])}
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
  position: number;
  error?: string;
  disabled: boolean;
  onChange(fields: Partial<OperationRow>): void;
  onRemove(): void;
}

const LEAST_LINES = 4;
const MOST_LINES = 14;
const linesFor = (text: string) => Math.min(Math.max(text.split('\n').length + 1, LEAST_LINES), MOST_LINES);

function RowEditor({ row: { op, path, payloadText }, position, error, disabled, onChange, onRemove }: RowEditorProps) {
  const name = `操作${position}`;
  return (
    <fieldset
      className={`min-w-0 rounded-card border bg-raised px-4 pt-2 pb-4 ${error ? 'border-danger' : 'border-line'}`}
    >
      <legend className="-ml-1 px-1 text-xs font-semibold text-mute">操作 {position}</legend>
      <div className="flex items-end gap-3">
        <Field label="操作の種類" className="w-44 shrink-0">
          <Select
            aria-label={`${name}の種別`}
            disabled={disabled}
            value={op}
            onChange={(event) => onChange({ op: operationKindSchema.parse(event.target.value) })}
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
            onChange={(event) => onChange({ path: event.target.value })}
            className="font-mono"
          />
        </Field>
        <IconButton label={`${name}を削除`} size="medium" disabled={disabled} onClick={onRemove}>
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
            onChange={(event) => onChange({ payloadText: event.target.value })}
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
}
