/*
 * Draws the form for a ticket test written step by step: kind of test, target and preparation, the
 * steps, a status line and a folded preview. It keeps no draft of its own. Each field shows a
 * value from `test` and sends its change through `update` as a partial test, so that the next
 * render carries the new text to the fields, the step count and the preview alike. Within the
 * steps, a row reports just its changed field, and the list builds the new array around it.
 */
import { Check, Plus, Trash2 } from 'lucide-react';
import { type ReactNode, useId, useRef } from 'react';
import { flushSync } from 'react-dom';
import { TEST_ENVIRONMENTS, TEST_KINDS, type TicketTestDraft } from '#shared/compose/ticketTest';
import { Button, Field, IconButton, TextArea, TextField } from '../kit';
import { ChoiceChip, ChoiceGroup } from './ChoiceChip';
import { EnvironmentField, Foldable, NoCredentials, TestStatus } from './TestParts';
import type { TestFieldsProps } from './TicketTestBuilder';
import { guidance } from './testGuidance';

/**
 * Bounds the button that adds a step; steps already in the test are all shown, however many there
 * are.
 */
const MAX_STEPS = 15;
/**
 * Suggestions for the role field, which takes other text as well.
 */
const ROLES = ['一般ユーザー', '管理者', '閲覧のみ', 'ログインなし'];

type Step = TicketTestDraft['steps'][number];
/**
 * Both halves are needed, and spaces alone count as empty: an action with an expected result of "
 * " is not filled.
 */
const isFilled = ({ action, expected }: Step) => Boolean(action.trim() && expected.trim());

/** Every step with what has to come of it. */
export function StepsTestFields({ test, update, problem }: TestFieldsProps) {
  // Follows from the check made by the builder, not from the number of filled steps in the heading
  // below, which is there to show progress.
  const ready = problem === null;
  return (
    <>
      <ChoiceGroup label="1. 何を確認しますか？" hint={guidance[test.kind].hint}>
        {(Object.keys(TEST_KINDS) as TicketTestDraft['kind'][]).map((kind) => (
          <ChoiceChip
            key={kind}
            chosen={kind === test.kind}
            icon={kind === test.kind && <Check aria-hidden className="size-3.5 shrink-0 text-accent" />}
            onClick={() => update({ kind })}
          >
            {TEST_KINDS[kind]}
          </ChoiceChip>
        ))}
      </ChoiceGroup>
      <Section title="2. 対象と準備">
        <Target test={test} update={update} />
      </Section>
      <Section title={`3. 操作と期待結果 ${test.steps.filter(isFilled).length} / ${test.steps.length} 手順を入力済み`}>
        <Steps test={test} update={update} />
      </Section>
      <TestStatus ready={ready}>
        {ready
          ? '登録に必要な項目が揃いました。起票時に本文へ反映します。'
          : '必須項目を入力すると、起票時にテスト内容を本文へ反映します。'}
      </TestStatus>
      <Foldable label="登録内容を確認">
        <Preview test={test} />
      </Foldable>
    </>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="flex flex-col gap-3">
    <h4 className="text-xs text-mute tabular-nums">{title}</h4>
    {children}
  </section>
);

function Target({ test, update }: Pick<TestFieldsProps, 'test' | 'update'>) {
  // Ties the text field to its datalist. A generated id keeps the two together even if the form
  // stands on the page more than once.
  const roles = useId();
  return (
    <>
      <div className="grid grid-cols-2 gap-4">
        <EnvironmentField test={test} update={update} />
        <Field label="利用者・権限（必須）">
          <TextField
            list={roles}
            value={test.role}
            onChange={(event) => update({ role: event.target.value })}
            maxLength={100}
          />
        </Field>
        <datalist id={roles}>
          {ROLES.map((role) => (
            <option key={role} value={role} />
          ))}
        </datalist>
      </div>
      <Field label="対象画面のURL（必須）">
        <TextField
          type="url"
          value={test.targetUrl}
          onChange={(event) => update({ targetUrl: event.target.value })}
          maxLength={2000}
          placeholder="https://test.example.com/customers"
        />
      </Field>
      <div className="relative">
        <Field label="事前条件・使用するデータ（必須）">
          <TextArea
            value={test.preconditions}
            onChange={(event) => update({ preconditions: event.target.value })}
            maxLength={2000}
            rows={2}
            grow
            placeholder="例：テスト用顧客「確認用A」が登録済み。対象の権限でログイン済み。"
          />
        </Field>
        <Button
          tone="quiet"
          size="small"
          onClick={() => update({ preconditions: 'なし' })}
          className="absolute! -top-1.5 right-0"
        >
          事前条件なし
        </Button>
      </div>
      <NoCredentials />
    </>
  );
}

function Steps({ test: { steps, kind }, update }: Pick<TestFieldsProps, 'test' | 'update'>) {
  // Copies the array and the one step at `index`, and leaves the other steps as they are. With
  // index 1 and { expected: 'OK' }, the second step keeps its action and gets the new result.
  const change = (index: number, fields: Partial<Step>) =>
    update({ steps: steps.map((step, place) => (place === index ? { ...step, ...fields } : step)) });
  const list = useRef<HTMLOListElement>(null);

  /** The writing goes on in the new step. */
  function add() {
    // The new row has to be in the page before it can take the focus, hence the flush. Its action
    // starts with the guidance text of the chosen kind, which may be empty; the expected result is
    // left for the writer.
    flushSync(() => update({ steps: [...steps, { action: guidance[kind].action, expected: '' }] }));
    // The first textarea of the last row is its action field.
    list.current?.lastElementChild?.querySelector('textarea')?.focus();
  }

  // Rows are keyed by position. That works because the fields take their text from the step passed
  // in: when step 2 of 3 is deleted, the second row shows what was step 3. With a single step left
  // no onRemove is passed, so a test cannot lose its last step here.
  return (
    <>
      <ol ref={list} className="flex flex-col gap-3">
        {steps.map((step, index) => (
          <StepFields
            key={index}
            number={index + 1}
            step={step}
            kind={kind}
            onChange={(fields) => change(index, fields)}
            onRemove={steps.length > 1 ? () => update({ steps: steps.toSpliced(index, 1) }) : undefined}
          />
        ))}
      </ol>
      <div className="flex items-center gap-2.5">
        <Button size="small" icon={<Plus className="size-3.5" />} disabled={steps.length >= MAX_STEPS} onClick={add}>
          手順を追加
        </Button>
        <span className="text-xs text-mute">最大{MAX_STEPS}件・期待結果は具体的に記入</span>
      </div>
    </>
  );
}

interface StepFieldsProps {
  /**
   * Counts from 1 and serves the labels; the position in the array is already bound into the
   * callbacks.
   */
  number: number;
  step: Step;
  kind: TicketTestDraft['kind'];
  onChange(fields: Partial<Step>): void;
  /** Absent: the test needs this step. */
  onRemove?: () => void;
}

/**
 * Each field sends just its own key, and the list merges it into the step. The action placeholder
 * falls back with `||` because the guidance for a kind can be an empty string, which `??` would
 * let through.
 */
function StepFields({ number, step, kind, onChange, onRemove }: StepFieldsProps) {
  return (
    <li className="flex flex-col gap-3 rounded-lg border border-line p-3">
      <div className="flex items-center gap-2">
        <span className="flex size-5 items-center justify-center rounded-full bg-accent text-xs leading-none font-bold text-on-accent tabular-nums">
          {number}
        </span>
        <span className="flex-1 text-sm font-semibold">手順 {number}</span>
        <IconButton label={`手順${number}を削除`} disabled={!onRemove} onClick={onRemove}>
          <Trash2 className="size-4" />
        </IconButton>
      </div>
      <Field label={`操作 ${number}（必須）`}>
        <TextArea
          value={step.action}
          onChange={(event) => onChange({ action: event.target.value })}
          maxLength={1000}
          rows={2}
          grow
          placeholder={guidance[kind].action || 'どの画面で、何を入力・クリックするか'}
        />
      </Field>
      <Field label={`期待結果 ${number}（必須）`}>
        <TextArea
          value={step.expected}
          onChange={(event) => onChange({ expected: event.target.value })}
          maxLength={1000}
          rows={2}
          grow
          placeholder={guidance[kind].expected}
        />
      </Field>
    </li>
  );
}

/**
 * Shows the draft as it stands, finished or not: an empty string is replaced by wording that says
 * it is not filled in. Line breaks typed into the text areas are kept, and a long URL may break at
 * any character.
 */
function Preview({ test }: { test: TicketTestDraft }) {
  return (
    <div className="flex flex-col gap-1.5 rounded-lg border border-line bg-hover px-3 py-2.5 text-xs wrap-anywhere whitespace-pre-line">
      <p className="font-semibold">
        {TEST_KINDS[test.kind]} · {TEST_ENVIRONMENTS[test.environment]}
      </p>
      <p>{test.targetUrl || '対象URL：未入力'}</p>
      <p>利用者・権限：{test.role || '未入力'}</p>
      <p>事前条件：{test.preconditions || '未入力'}</p>
      <ol className="flex list-decimal flex-col gap-1.5 pl-5">
        {test.steps.map((step, index) => (
          <li key={index}>
            {step.action || '操作：未入力'}
            <br />
            期待結果：{step.expected || '未入力'}
          </li>
        ))}
      </ol>
    </div>
  );
}
