/*
 * Collects a new maintenance request in three steps: the operations, the title and purpose, and
 * the button that asks for a preview. The field values and rows live in the maintenance store,
 * while the error messages are local state. On submit, readForm turns the store's values into
 * either a complete input or a message; the input goes to onSubmit, and the message appears below
 * the button. The line beside the button comes from nextStep and tells people what is still in the
 * way.
 */
import { Eye } from 'lucide-react';
import { useId, useState } from 'react';
import { firstProblem } from '#shared/lib/schema';
import { type DataMaintenanceEnvironment, PURPOSE_MAX, TITLE_MAX } from '#shared/maintenance/environments';
import { type DataOperation, dataOperationsSchema } from '#shared/maintenance/operations';
import { ASSISTANT_ANSWER_MAX, type CreateRequestInput } from '#shared/maintenance/requests';
import { Button, Checkbox, Field, Panel, TextArea, TextField } from '../kit';
import { DraftAssistant } from './DraftAssistant';
import { Marked } from './Marked';
import { useDataMaintenanceStore } from './maintenanceStore';
import { OperationEditor } from './OperationEditor';
import { buildOperation, type OperationRow } from './operationRows';
import { StepHeading } from './StepHeading';
import { PRODUCTION_LOCKED_MESSAGE } from './targets';

interface RequestEditorProps {
  teamName: string;
  /**
   * Null until one is chosen. Until then the assistant and the preview button are disabled, and
   * readForm refuses as well.
   */
  environment: DataMaintenanceEnvironment | null;
  /** Its data may be changed. */
  connected: boolean;
  /**
   * Read only by nextStep, to give the reason why production cannot be used.
   */
  productionLocked?: boolean;
  busy: boolean;
  /**
   * Called only with an input that has passed all the checks in readForm.
   */
  onSubmit(input: CreateRequestInput): void;
}

/** Where people put a request together. Nothing is written before they have seen its preview. */
export function RequestEditor(props: RequestEditorProps) {
  const { teamName, environment, connected, busy, onSubmit } = props;
  // Kept in the store rather than in local state, so what was typed does not depend on this
  // component staying mounted.
  const { title, purpose, createTicket, rows } = useDataMaintenanceStore((store) => store.editor);
  const { setEditor } = useDataMaintenanceStore.getState();
  // Messages by row key. They are replaced as a set when a submit reaches the rows, so a message
  // stays while its row is being corrected.
  const [rowErrors, setRowErrors] = useState<Readonly<Record<string, string>>>({});
  const [formError, setFormError] = useState<string | null>(null);
  const nextStepId = useId();

  /** The input of a new request, or what has to be corrected first. */
  function readForm(): CreateRequestInput | string {
    // A returned string is a message for people, an object is the finished input; submit tells
    // them apart by typeof.
    if (environment === null) return '環境を選んでください';
    const operations: DataOperation[] = [];
    const errors: Record<string, string> = {};
    // Goes on after a faulty row, so that one submit marks every row in need of correction. With
    // three rows and a fault in the second, two operations are built, one error is recorded, and
    // the form is refused.
    for (const row of rows) {
      const built = buildOperation(row);
      if ('error' in built) errors[row.key] = built.error;
      else operations.push(built.operation);
    }
    // Set even when there are no errors, which clears the marks of the previous attempt.
    setRowErrors(errors);
    if (Object.keys(errors).length > 0) return '操作の内容に誤りがあります';
    // Runs after each row has been built without error, and checks the operations as one list. The
    // parsed data goes into the input, not the array built above.
    const checked = dataOperationsSchema.safeParse(operations);
    if (!checked.success) return firstProblem(checked.error, '操作が不正です');
    // Checked after the rows, so a missing title is reported only once the operations are in
    // order. A title of spaces counts as missing.
    if (title.trim() === '') return 'タイトルを入力してください';
    return {
      teamName,
      environment,
      title: title.trim(),
      purpose: purpose.trim(),
      operations: checked.data,
      createTicket,
      assistant: assistantExchange(),
    };
  }

  function submit() {
    const input = readForm();
    // Also clears the message of an earlier attempt once the form is valid.
    setFormError(typeof input === 'string' ? input : null);
    if (typeof input !== 'string') onSubmit(input);
  }

  return (
    <div className="flex flex-col gap-4">
      <Panel
        title={
          <StepHeading
            number="1"
            title="変更するデータ"
            description="操作案をAIで作るか、変更したいドキュメントを直接指定します。"
          />
        }
      >
        <DraftAssistant teamName={teamName} environment={environment} disabled={busy || environment === null} />
        <div className="mt-5 mb-2.5 flex flex-wrap items-baseline gap-x-3">
          <h3 className="text-sm tabular-nums">操作({rows.length}件)</h3>
          <p className="text-xs text-mute">パスはルートからの相対パス（コレクション/ID）</p>
        </div>
        <OperationEditor rows={rows} errors={rowErrors} disabled={busy} onChange={changeRows} />
      </Panel>
      <Panel
        title={
          <StepHeading number="2" title="依頼の記録" description="後から変更内容と目的を確認できるように残します。" />
        }
      >
        <div className="flex flex-col gap-3">
          <Field label={<Marked mark="必須">タイトル</Marked>}>
            <TextField
              aria-label="依頼のタイトル"
              maxLength={TITLE_MAX}
              placeholder="例: 商品カテゴリ「祭壇装飾」を追加"
              disabled={busy}
              value={title}
              onChange={(event) => setEditor({ title: event.target.value })}
            />
          </Field>
          <Field label={<Marked mark="チケットに残ります">目的・背景</Marked>}>
            <TextArea
              aria-label="依頼の目的"
              maxLength={PURPOSE_MAX}
              placeholder="なぜこの変更が必要か、影響範囲、確認した人など"
              disabled={busy}
              value={purpose}
              onChange={(event) => setEditor({ purpose: event.target.value })}
            />
          </Field>
          <Checkbox
            checked={createTicket}
            disabled={busy}
            onChange={(checked) => setEditor({ createTicket: checked })}
            hint="ラベル「データ保守」で記録します。自動実装の対象外です。"
          >
            依頼チケットを作る
          </Checkbox>
        </div>
      </Panel>
      <Panel title={<StepHeading number="3" title="変更前後を確認" />}>
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <p id={nextStepId} aria-live="polite" className="min-w-0 flex-1 basis-80 text-sm text-mute">
            {nextStep(props, rows.length)}
          </p>
          <Button
            tone="accent"
            icon={<Eye aria-hidden className="size-3.5" />}
            aria-describedby={nextStepId}
            busy={busy}
            disabled={!busy && (environment === null || !connected || rows.length === 0)}
            onClick={submit}
          >
            プレビューを作成
          </Button>
        </div>
        {formError !== null && (
          <p ref={bringIntoSight} role="alert" className="mt-2 scroll-mb-8 text-sm text-danger">
            {formError}
          </p>
        )}
      </Panel>
    </div>
  );
}

/**
 * Reads the rows from the store at the moment of the change, not from the last render, so two
 * changes in quick succession build on each other. The result is copied because the change may
 * return a readonly list.
 */
function changeRows(change: (rows: readonly OperationRow[]) => readonly OperationRow[]): void {
  const { editor, setEditor } = useDataMaintenanceStore.getState();
  setEditor({ rows: [...change(editor.rows)] });
}

/** What is wrong appears at the very end of a long page. */
function bringIntoSight(problem: HTMLElement | null) {
  // Used as a ref callback: React calls it with the element when the message appears and with null
  // when it goes, hence the optional call. Being defined outside the component it keeps its
  // identity, so typing in the form does not scroll the page again.
  problem?.scrollIntoView({ block: 'nearest' });
}

/**
 * The first condition that holds wins, so the order is the order of urgency. A locked production
 * environment is named as such even if it is not connected either.
 */
function nextStep({ busy, environment, productionLocked, connected }: RequestEditorProps, rowCount: number): string {
  if (busy) return '処理中です。完了後にプレビューを確認できます。';
  if (environment === null) return '先に対象環境を選んでください。';
  if (productionLocked) return `${PRODUCTION_LOCKED_MESSAGE}。開発・テスト環境を選んでください。`;
  if (!connected) return 'この環境は書き込み鍵が未登録です。接続設定を確認してください。';
  if (rowCount === 0) return '「操作を追加」するか、AIで操作案を作成してください。';
  return 'プレビューではデータを書き換えません。次の画面で差分を確認してから適用します。';
}

/** What was asked of the AI and answered, when the request began with it. */
function assistantExchange(): CreateRequestInput['assistant'] {
  // Read from the store at submit time without subscribing, since nothing on the page shows these
  // values directly.
  const { instruction, answer } = useDataMaintenanceStore.getState().assistant;
  const asked = instruction.trim();
  // Both halves are needed: an answer without an instruction, or an instruction still unanswered,
  // gives null. A long answer is cut to its first ASSISTANT_ANSWER_MAX characters, so its end is
  // lost rather than the request refused.
  return answer === null || asked === '' ? null : { instruction: asked, answer: answer.slice(0, ASSISTANT_ANSWER_MAX) };
}
