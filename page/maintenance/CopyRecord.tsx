/*
 * Edits the copy mode, title, purpose and ticket choice of the draft. The values are read from the
 * copy store and each change is written straight back, so the editor around it submits the same
 * draft without passing callbacks here. The route comes in as props and serves the example title
 * alone.
 */
import { useId } from 'react';
import { COPY_MODE_LABELS } from '#shared/maintenance/copies';
import { PURPOSE_MAX, TITLE_MAX } from '#shared/maintenance/environments';
import { Checkbox, Field, Panel, TextArea, TextField } from '../kit';
import { ChoiceCard } from './ChoiceCard';
import { type Route, routeLabels, SHORT_MODE_LABELS } from './copyLabels';
import { useDataCopyStore } from './copyStore';
import { Marked } from './Marked';
import { StepHeading } from './StepHeading';

/**
 * Replace removes documents that exist only at the target, upsert leaves them, so the texts must
 * keep that difference clear. The accessible name of a card comes from COPY_MODE_LABELS, not from
 * the title here.
 */
const MODES = [
  {
    mode: 'upsert',
    title: '上書き・追加',
    text: '同じIDは更新し、新しいデータは追加します。コピー先だけにあるデータは残します。',
  },
  {
    mode: 'replace',
    title: 'コピー元で置き換え',
    text: 'コピー先をコピー元にそろえます。コピー先だけにあるドキュメントは削除されます。',
  },
] as const;

/** How the copy treats what is there already, and how people will find it again. */
export function CopyRecord(route: Route) {
  // The selector limits rerenders to changes of the draft, so loading collection lists does not
  // touch this form.
  const { mode, scope, title, purpose, createTicket } = useDataCopyStore((store) => store.editor);
  // Taken without subscribing, since the action is merely called and not rendered.
  const { setEditor } = useDataCopyStore.getState();
  // The shared name makes the cards one radio group, and useId keeps it distinct from other groups
  // on the page.
  const name = useId();
  const { from, to } = routeLabels(route);
  // Fills the example title together with the route and mode. It is a placeholder, so the stored
  // title stays empty until someone types.
  const what = scope === 'tree' ? 'マスタ・トランザクションを丸ごと' : 'マスタを';
  return (
    <Panel
      aria-label="依頼の内容"
      title={
        <StepHeading
          number="03"
          title="コピー方法と記録"
          description="コピー先のデータをどう扱うか選び、履歴で見つけやすいタイトルを付けます。"
        />
      }
    >
      <div className="flex flex-col gap-4">
        <div role="radiogroup" aria-label="コピー方法" className="grid grid-cols-2 gap-2">
          {MODES.map((option) => (
            <ChoiceCard
              key={option.mode}
              type="radio"
              name={name}
              aria-label={COPY_MODE_LABELS[option.mode]}
              title={option.title}
              checked={option.mode === mode}
              onChange={() => setEditor({ mode: option.mode })}
            >
              {option.text}
            </ChoiceCard>
          ))}
        </div>
        <Field label={<Marked mark="必須">タイトル</Marked>}>
          <TextField
            aria-label="コピーのタイトル"
            maxLength={TITLE_MAX}
            placeholder={`例: ${from}から${to}へ${what}${SHORT_MODE_LABELS[mode]}`}
            value={title}
            onChange={(event) => setEditor({ title: event.target.value })}
          />
        </Field>
        <Field label={<Marked mark="任意・チケットに記録">目的・背景</Marked>}>
          <TextArea
            aria-label="コピーの目的"
            rows={2}
            maxLength={PURPOSE_MAX}
            placeholder="例: 動作確認に必要なマスタを開発環境へ反映するため"
            value={purpose}
            onChange={(event) => setEditor({ purpose: event.target.value })}
          />
        </Field>
        <Checkbox
          checked={createTicket}
          onChange={(checked) => setEditor({ createTicket: checked })}
          hint="「データ保守」ラベルで記録します。自動実装の対象にはなりません。"
        >
          依頼チケットを作る
        </Checkbox>
      </div>
    </Panel>
  );
}
