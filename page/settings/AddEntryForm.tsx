/*
 * Renders the inline forms that add a status or a label to a project. Both wrap one shared form,
 * which keeps the name and the colour, checks them on each render and passes up an entry with a
 * trimmed name. The status form adds a type and a description to that entry on its way to the
 * caller. Saving is left to the parent, which also supplies `busy` and the names already taken.
 */
import { Plus, X } from 'lucide-react';
import { type ReactNode, type SubmitEvent, useEffect, useRef, useState } from 'react';
import { CREATABLE_STATE_TYPES } from '#shared/accounts/standardWorkflow';
import { isValidColor, NAME_LENGTH_MAX, STATE_DESCRIPTION_MAX } from '#shared/accounts/teamConfig';
import { Button, Field, Segmented, TextArea, TextField } from '../kit';
import { ColorField } from './ColorField';
import type { NewLabel, NewState } from './teamActions';

interface AddFormProps<Entry> {
  /** The names that the project has already. */
  existingNames: readonly string[];
  /**
   * While true, neither submit nor cancel goes through.
   */
  busy: boolean;
  onSubmit(entry: Entry): void;
  onCancel(): void;
}

const STATE_TYPES = CREATABLE_STATE_TYPES.map(({ type, label, hint }) => ({
  value: type,
  label: <span title={hint}>{label}</span>,
}));

/**
 * `onSubmit` is taken out of the props so that spreading the rest cannot replace the wrapper that
 * adds the type and description.
 */
export function AddStateForm({ onSubmit, ...form }: AddFormProps<NewState>) {
  const [type, setType] = useState<(typeof CREATABLE_STATE_TYPES)[number]['type']>('started');
  const [description, setDescription] = useState('');
  return (
    <AddEntryForm
      kind="ステータス"
      example="顧客確認中"
      initialColor="#4ea7fc"
      onSubmit={(entry) => onSubmit({ ...entry, type, description: description.trim() })}
      {...form}
    >
      <div className="flex flex-col items-start gap-1.5">
        <span className="text-xs font-semibold text-mute">種別</span>
        <Segmented label="種別" value={type} onChange={setType} options={STATE_TYPES} />
      </div>
      <Field
        label="説明(任意)"
        hint="実行基盤は標準ステータスの名前で動くため、追加した列は人間の運用用になります"
        className="col-span-full"
      >
        <TextArea
          maxLength={STATE_DESCRIPTION_MAX}
          placeholder="この列に入る条件など"
          value={description}
          onChange={(event) => setDescription(event.target.value)}
        />
      </Field>
    </AddEntryForm>
  );
}

/** Who is in charge of a ticket is chosen among the users, not written on a label. */
const namesPerson = (name: string) =>
  /^担当\s*[:：]/u.test(name) ? '担当者は登録済みのユーザーから選んでください' : null;

export const AddLabelForm = (form: AddFormProps<NewLabel>) => (
  <AddEntryForm
    kind="ラベル"
    example="顧客要望"
    hint="「要対応:」「判定:」のように接頭辞を付けると、同じ系統のラベルとして並びます"
    initialColor="#5e6ad2"
    refuse={namesPerson}
    {...form}
  />
);

interface AddEntryFormProps extends AddFormProps<{ name: string; color: string }> {
  kind: string;
  example: string;
  hint?: string;
  initialColor: string;
  /**
   * Gets the trimmed name and returns the message to show, or null to let the other checks run.
   */
  refuse?(name: string): string | null;
  /** More fields than the name and the colour. */
  children?: ReactNode;
}

function AddEntryForm(props: AddEntryFormProps) {
  const { kind, example, hint, initialColor, refuse, existingNames, busy, onSubmit, onCancel, children } = props;
  const [name, setName] = useState('');
  const [color, setColor] = useState(initialColor);
  const nameField = useRef<HTMLInputElement>(null);
  useEffect(() => nameField.current?.focus(), []);

  const wanted = name.trim();
  // A refusal wins over the other checks. With an empty name `problemOf` is skipped, so an
  // untouched form shows no alert, and a bad colour is reported only once a name is there.
  const problem = refuse?.(wanted) ?? (wanted && problemOf());
  const canSubmit = wanted !== '' && !problem && !busy;

  function problemOf(): string | null {
    // Spaces around either name are ignored but case counts: `Bug ` clashes with `Bug`, while
    // `bug` does not.
    if (existingNames.some((existing) => existing.trim() === wanted)) return `同じ名前の${kind}がすでにあります`;
    if (wanted.length > NAME_LENGTH_MAX) return `${kind}名は80文字以内で入力してください`;
    return isValidColor(color) ? null : '色は #RRGGBB の形式で入力してください';
  }

  function submit(event: SubmitEvent) {
    event.preventDefault();
    // The submit button is not given `disabled` while busy, so this check keeps a second submit
    // from reaching the parent.
    if (canSubmit) onSubmit({ name: wanted, color });
  }

  return (
    <form
      aria-label={`${kind}を追加`}
      onSubmit={submit}
      className="mb-4 grid gap-4 rounded-card border border-line bg-well p-4 min-[1000px]:grid-cols-2"
    >
      <Field label={`${kind}名`} hint={hint}>
        <TextField
          ref={nameField}
          placeholder={`例: ${example}`}
          maxLength={NAME_LENGTH_MAX}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </Field>
      <ColorField value={color} onChange={setColor} />
      {children}
      <div className="col-span-full flex items-center justify-end gap-2">
        {problem && (
          <p role="alert" className="min-w-0 flex-1 text-sm text-danger">
            {problem}
          </p>
        )}
        <Button disabled={busy} onClick={onCancel} icon={<X className="size-3.5" aria-hidden />}>
          やめる
        </Button>
        <Button
          type="submit"
          tone="accent"
          busy={busy}
          disabled={!canSubmit && !busy}
          icon={<Plus className="size-3.5" aria-hidden />}
        >
          追加する
        </Button>
      </div>
    </form>
  );
}
