/*
 * Edits the list of Google Cloud project IDs kept in the settings. The rows shown come from the
 * `projectIds` prop, while changes go through `persist` and `changeProjects` to the settings store
 * as functions on the list stored there. The text being typed lives in the drafts store, and a
 * failed save shows up as a notice under the form.
 */
import { Plus, X } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { createChain } from '#shared/lib/async';
import { Button, IconButton, Notice, TextField } from '../kit';
import { managementErrorText, useSettingsStore } from '../shell';
import { useCostDrafts } from './costDrafts';
import { SectionCard } from './parts';

const inOrder = createChain();

/** Each change starts from what the one before has left. */
const changeProjects = (change: (ids: readonly string[]) => string[]) =>
  inOrder(async () => {
    // The list is read when the change gets its turn, not at the click. Removing a and then b from
    // a, b, c leaves c; a list taken at the click would bring a back.
    const { settings, change: save } = useSettingsStore.getState();
    await save({ gcpCostProjects: change(settings?.gcpCostProjects ?? []) });
  });

/** Which Google Cloud projects the next refresh asks about. */
export function GcpProjectsEditor({ projectIds }: { projectIds: readonly string[] }) {
  const typed = useCostDrafts(({ projectId }) => projectId);
  const [error, setError] = useState<string | null>(null);

  // A failed save becomes false and a message rather than a rejection, since the delete buttons do
  // not wait for the promise. The message stays until a later save succeeds.
  async function persist(change: (ids: readonly string[]) => string[]): Promise<boolean> {
    try {
      await changeProjects(change);
      setError(null);
      return true;
    } catch (cause) {
      setError(managementErrorText(cause, '設定を保存できませんでした'));
      return false;
    }
  }

  async function add(event: SubmitEvent) {
    event.preventDefault();
    const id = typed.trim();
    if (!id) return;
    // An ID already listed counts as done: the field is emptied without a save.
    const done = projectIds.includes(id) || (await persist((ids) => [...ids, id]));
    // By now people may have begun the next one.
    if (done) useCostDrafts.setState(({ projectId }) => ({ projectId: projectId === typed ? '' : projectId }));
  }

  return (
    <SectionCard
      title="取得対象のGoogle Cloudプロジェクト"
      description="gcloud CLIでログイン済みのアカウントから、ここに登録したプロジェクトの使用量を取得します"
    >
      <ul className="grid gap-x-8 sm:grid-cols-2">
        {projectIds.map((projectId) => (
          <li key={projectId} className="flex items-center gap-3 border-b border-line py-1">
            <span className="min-w-0 flex-1 truncate font-mono text-xs" title={projectId}>
              {projectId}
            </span>
            <IconButton label="削除" onClick={() => persist((ids) => ids.filter((id) => id !== projectId))}>
              <X className="size-4" />
            </IconButton>
          </li>
        ))}
      </ul>
      <form onSubmit={add} className="mt-3 flex gap-2">
        <TextField
          aria-label="プロジェクトID"
          placeholder="プロジェクトID（例: pelorin-dev）"
          value={typed}
          onChange={(event) => useCostDrafts.setState({ projectId: event.target.value })}
          className="flex-1"
        />
        <Button type="submit" icon={<Plus className="size-3.5" aria-hidden />}>
          追加
        </Button>
      </form>
      {error !== null && (
        <Notice tone="danger" className="mt-3">
          {error}
        </Notice>
      )}
    </SectionCard>
  );
}
