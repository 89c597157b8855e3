/*
 * Shows the to-dos found in a meeting, lets people choose which become tickets and where they go,
 * and creates them after a confirmation. The preview comes in as a prop, while the selection, the
 * destinations and the progress live in the import store, which the parts here read and change.
 * They are changed card by card or for several at once, and the bar at the bottom works out from
 * them whether creation may start. A running job or an existing result locks the choices.
 */
import { ListChecks, ListX } from 'lucide-react';
import { useState } from 'react';
import type { MeetingPreview } from '#shared/meetings/meetingImport';
import { Badge, Button, Checkbox, ConfirmDialog, EmptyState, Panel, Select } from '../kit';
import { ActionCard } from './ActionCard';
import { CaptionedTitle } from './CaptionedTitle';
import { NO_DESTINATION, selectedActions, useMeetingImportStore } from './importStore';

/** The to-dos that the platform found, of which people choose. */
export function PreviewPanel({ preview }: { preview: MeetingPreview }) {
  // selectedActionIds is a set apart from the preview's actions, so choosing a to-do leaves the
  // preview itself unchanged.
  const { busy, result, selectedActionIds } = useMeetingImportStore();
  const { resetPreview } = useMeetingImportStore.getState();
  const { sourceKind, transcriptCount, skippedActionCount, actions } = preview;
  // A result keeps the choices locked after the work has ended. The button for changing the
  // conditions looks at busy alone, so it still offers a way on from there.
  const locked = busy !== null || result !== null;
  const source = sourceKind === 'document' ? '会議メモ' : '文字起こし';

  return (
    <Panel
      icon={<ListChecks className="size-4" aria-hidden />}
      title={<CaptionedTitle caption="Ticket preview">登録プレビュー</CaptionedTitle>}
      actions={
        <>
          <Badge>{actions.length} tickets</Badge>
          <Badge tone="accent">
            選択中 {selectedActionIds.size} / {actions.length}件
          </Badge>
          <Button size="small" disabled={busy !== null} onClick={resetPreview}>
            条件を変更
          </Button>
        </>
      }
    >
      <p className="text-xs text-mute tabular-nums">
        {source}
        {transcriptCount}件・除外{skippedActionCount}件
      </p>
      {actions.length === 0 ? (
        <EmptyState icon={<ListX />} title="登録対象のToDoは見つかりませんでした">
          明示的な合意がない発言は安全のため除外されます
        </EmptyState>
      ) : (
        <>
          <Selection preview={preview} locked={locked} />
          <ol className="flex flex-col gap-3">
            {actions.map((action, index) => (
              <li key={action.id}>
                <ActionCard
                  action={action}
                  position={index + 1}
                  destinations={preview.availableDestinations}
                  locked={locked}
                />
              </li>
            ))}
          </ol>
          <Creation preview={preview} locked={locked} />
        </>
      )}
    </Panel>
  );
}

function Selection({ preview, locked }: { preview: MeetingPreview; locked: boolean }) {
  // Remembers only what was last picked in this select. Destinations changed on single cards
  // afterwards do not show here.
  const [destination, setDestination] = useState('');
  // Selecting just the size renders this part again when the count changes, not on other changes
  // in the store. The count equals the number of actions when all are chosen; the panel leaves
  // this part out when there are none, so 0 of 0 never shows as checked.
  const selectedCount = useMeetingImportStore((store) => store.selectedActionIds.size);
  const { selectAll, assignAll } = useMeetingImportStore.getState();
  return (
    <div className="my-3 flex flex-wrap items-center justify-between gap-x-6 gap-y-2 border-y border-line py-2">
      <Checkbox
        aria-label="すべての候補を起票対象にする"
        checked={selectedCount === preview.actions.length}
        disabled={locked}
        onChange={selectAll}
      >
        すべて選択
      </Checkbox>
      <span className="flex min-w-0 items-center gap-2 text-xs whitespace-nowrap text-mute">
        選択中の登録先を一括設定
        <Select
          aria-label="全チケットの登録先"
          value={destination}
          disabled={locked}
          onChange={(event) => {
            // The prompt can be picked again too, and then assignAll receives an empty string.
            setDestination(event.target.value);
            assignAll(event.target.value);
          }}
        >
          <option value="">登録先を選択</option>
          {preview.availableDestinations.map(({ key, name }) => (
            <option key={key} value={key}>
              全て {name}
            </option>
          ))}
        </Select>
      </span>
    </div>
  );
}

/** Nothing is created before people have seen where it goes. */
function Creation({ preview, locked }: { preview: MeetingPreview; locked: boolean }) {
  // Opens the dialog only if requestCreation returns true; createIssues is called from nowhere but
  // its confirm button.
  const [asking, setAsking] = useState(false);
  const session = useMeetingImportStore();
  const { busy, uncertain, selectedActionIds, assignments } = session;
  const { requestCreation, createIssues } = useMeetingImportStore.getState();
  const count = selectedActionIds.size;
  // selectedActions gives null when a chosen to-do has no destination, which is the case the red
  // note below explains. With nothing chosen, the button's own text says so instead.
  const isReady = !locked && count > 0 && selectedActions(session) !== null;

  // Returning an empty array drops a destination without to-dos, as flatMap flattens it away. With
  // three chosen, two for A and one for B, the lines are "A: 2件" and "B: 1件", and C is left out.
  const summary = preview.availableDestinations.flatMap(({ key, name }) => {
    // Counts from the chosen ids, so a destination assigned to a to-do that is not chosen does not
    // add to the sum.
    const assigned = [...selectedActionIds].filter((id) => assignments[id] === key).length;
    return assigned > 0 ? `${name}: ${assigned}件` : [];
  });
  // The lines are joined with line breaks, so the empty string sets the warning about possible
  // duplicates apart. It appears only when the store marks the last attempt as uncertain.
  const message = [
    `登録先: ${summary.join('、')}`,
    '全て「課題発生」「会議起票」ラベルで登録します。',
    '担当者と自動実装エージェントは設定されません。',
    ...(uncertain ? ['', '前回の登録で、同じチケットがすでに作成されている可能性があります。'] : []),
  ];

  return (
    <div className="sticky -bottom-px -mx-4 mt-4 -mb-4 flex flex-wrap items-center justify-between gap-3 border-t border-line bg-surface px-4 py-3">
      <p className="text-xs text-mute">登録後は「課題発生」で停止し、自動実装は開始しません</p>
      {/* The to-do without one may stand far above. */}
      {!locked && count > 0 && !isReady && <p className="ml-auto text-xs text-danger">{NO_DESTINATION}</p>}
      <Button
        tone="accent"
        busy={busy !== null}
        disabled={busy === null && !isReady}
        onClick={() => setAsking(requestCreation())}
      >
        {count === 0 ? '起票対象を選択してください' : `選択した${count}件を登録`}
      </Button>
      {asking && (
        <ConfirmDialog
          title={`${count}件の会議ToDoを登録しますか？`}
          message={message.join('\n')}
          confirmLabel="チケットに登録"
          onCancel={() => setAsking(false)}
          onConfirm={() => {
            // Closes the dialog as the work begins; from then on the button in the bar shows the
            // progress through busy.
            setAsking(false);
            createIssues();
          }}
        />
      )}
    </div>
  );
}
