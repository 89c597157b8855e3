/*
 * Edits the branch names that one project uses for its environments and saves them in the app
 * settings. The form starts from the stored overrides, and blank fields leave an environment to
 * automatic detection. On submit the input is trimmed, checked against the shared schema and
 * merged into the overrides of the other projects. A successful save tells the parent first and
 * then closes the dialog, while a failure keeps it open with a message.
 */
import { Check } from 'lucide-react';
import { type SubmitEvent, useId, useState } from 'react';
import { deployBranchOverridesSchema } from '#shared/core/settings';
import { ownEntry } from '#shared/lib/lookup';
import { firstProblem } from '#shared/lib/schema';
import { ENVIRONMENTS, type EnvironmentBranches } from '#shared/operations/deployment';
import { Button, Dialog, TextField } from '../kit';
import { useSettingsStore } from '../shell';

interface DeployBranchEditorProps {
  teamName: string;
  /** The branches that are in force now. */
  detected: EnvironmentBranches | undefined;
  onClose(): void;
  onSaved(): void;
}

/** Names the branch behind each environment, where the repository's names do not tell. */
export function DeployBranchEditor({ teamName, detected, onClose, onSaved }: DeployBranchEditorProps) {
  const settings = useSettingsStore((store) => store.settings);
  // Every environment gets a string, an empty one where nothing is stored, so the text fields are
  // controlled from the first render.
  const [values, setValues] = useState<Record<string, string>>(() => {
    const stored = ownEntry(settings?.deployBranches ?? {}, teamName);
    return Object.fromEntries(ENVIRONMENTS.map((id) => [id, stored?.[id] ?? '']));
  });
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // The save button sits in the dialog's footer, outside the form element. This id ties the two
  // together, so the button and the Enter key take the same path through submit.
  const formId = useId();

  async function submit(event: SubmitEvent) {
    event.preventDefault();
    // Enter can submit without the button, so the two conditions that block the button are checked
    // here again.
    if (!settings || busy) return;
    // Blank input turns into null, which stands for no override: " develop " is stored as
    // "develop", and three spaces as null.
    const typed = Object.fromEntries(ENVIRONMENTS.map((id) => [id, values[id]?.trim() || null]));
    const overrides = deployBranchOverridesSchema.safeParse(typed);
    if (!overrides.success) {
      setError(firstProblem(overrides.error, 'ブランチ名を確認してください'));
      return;
    }
    // Takes this project's old entry out of the map without changing the settings object. The new
    // entry is added back below if there is one.
    const { [teamName]: _, ...others } = settings.deployBranches;
    // With every field blank the project loses its entry altogether, rather than keeping one that
    // is full of nulls.
    const isSet = Object.values(overrides.data).some((branch) => branch !== null);
    setBusy(true);
    setError(null);
    try {
      const deployBranches = isSet ? { ...others, [teamName]: overrides.data } : others;
      // The whole map is sent, not just this project's part, which is why the entries of the
      // others are carried along.
      await useSettingsStore.getState().change({ deployBranches });
      onSaved();
      onClose();
    } catch {
      setError('設定を保存できませんでした');
    }
    setBusy(false);
  }

  return (
    <Dialog
      title="環境ブランチの設定"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>キャンセル</Button>
          <Button
            type="submit"
            form={formId}
            tone="accent"
            busy={busy}
            disabled={!settings}
            icon={<Check className="size-3.5" aria-hidden />}
          >
            保存
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit} className="flex flex-col gap-3">
        <p className="text-sm leading-relaxed text-mute">
          {teamName}の各環境に対応するブランチです。空欄の環境はリポジトリのブランチ名 (dev / test / staging /
          production など)から自動で見つけます。
        </p>
        {ENVIRONMENTS.map((id) => (
          <div key={id} className="flex items-center gap-3">
            <span className="w-20 shrink-0 font-mono text-xs">{id}</span>
            <TextField
              aria-label={`${id}のブランチ`}
              autoComplete="off"
              spellCheck={false}
              placeholder={detected?.[id] ? `自動: ${detected[id]}` : '自動検出'}
              value={values[id]}
              onChange={(event) => setValues({ ...values, [id]: event.target.value })}
              className="font-mono"
            />
          </div>
        ))}
        {error !== null && (
          <p role="alert" className="text-sm text-danger">
            {error}
          </p>
        )}
      </form>
    </Dialog>
  );
}
