/*
 * Lets the writer choose what happens after the test and how the test is described, then shows the
 * fields for that way. Every change is merged into the whole test and handed to the parent, and
 * each render checks the test again to tell the fields what is missing.
 */
import { type TicketTestDraft, ticketTestSchema } from '#shared/compose/ticketTest';
import { firstProblem } from '#shared/lib/schema';
import { Segmented } from '../kit';
import { GoalTestFields } from './GoalTestFields';
import { StepsTestFields } from './StepsTestFields';

/** Replaces some fields of the test and hands the whole on. */
type UpdateTest = (fields: Partial<TicketTestDraft>) => void;

export interface TestFieldsProps {
  test: TicketTestDraft;
  update: UpdateTest;
  /** What is missing first; null when the test is complete. */
  problem: string | null;
}

interface TicketTestBuilderProps {
  test: TicketTestDraft;
  onChange(test: TicketTestDraft): void;
}

/** Writes a ticket test: either what is to be confirmed, or every step. */
export function TicketTestBuilder({ test, onChange }: TicketTestBuilderProps) {
  // Merges into the test of this render, so two calls in one event would lose the first; fields
  // that change together go in one call.
  const update: UpdateTest = (fields) => onChange({ ...test, ...fields });
  // A test without this field is shown as test only, and nothing is written until the writer
  // chooses.
  const execution = test.execution ?? 'test_only';
  const { error } = ticketTestSchema.safeParse(test);
  const Fields = test.mode === 'goal' ? GoalTestFields : StepsTestFields;
  // Switching to steps also fills in an empty role, in the same update. Otherwise the spread gets
  // false or an empty string, which adds nothing.
  return (
    <section className="theme-panel flex flex-col gap-5 p-4">
      <header>
        <h3 className="text-sm">テスト内容</h3>
        <p className="text-xs text-mute">確認したい結果をひとことで。細かい手順はおまかせ。</p>
      </header>
      <div className="flex flex-col items-start gap-1.5">
        <span className="text-xs font-semibold text-mute">実行方法</span>
        <Segmented
          label="テスト後の対応"
          value={execution}
          onChange={(value) => update({ execution: value })}
          options={[
            { value: 'test_only', label: 'テストのみ' },
            { value: 'test_and_fix', label: '修正して再テスト' },
          ]}
        />
        <p className="text-xs text-mute">
          {execution === 'test_and_fix'
            ? 'NGなら修正して同じ条件で再テスト。OKを確認するまで繰り返す方針で登録します。'
            : '結果を確認して終了。コードの修正は行わない方針で登録します。'}
        </p>
      </div>
      <Segmented
        label="テストの指定方法"
        value={test.mode ?? 'steps'}
        onChange={(mode) => update({ mode, ...(mode === 'steps' && !test.role && { role: '一般ユーザー' }) })}
        options={[
          { value: 'goal', label: 'AIにおまかせ' },
          { value: 'steps', label: '手順を指定' },
        ]}
        className="self-start"
      />
      <Fields test={test} update={update} problem={error ? firstProblem(error, '') : null} />
    </section>
  );
}
