/*
 * Edits a test that is described by its wanted result, with the optional details folded away. The
 * test belongs to the caller: each field sends `update` just the property that it changed, and the
 * new value comes back through `test`. The status line at the end depends on `problem` alone, so
 * the checking of the input happens outside this component.
 */
import { Field, TextArea, TextField } from '../kit';
import { EnvironmentField, Foldable, NoCredentials, TestStatus } from './TestParts';
import type { TestFieldsProps } from './TicketTestBuilder';

/** The result alone; the agent finds the way. */
export function GoalTestFields({ test, update, problem }: TestFieldsProps) {
  // A test without a goal gives the text area an empty string, which keeps it controlled from the
  // start. A null `problem` marks the status as ready and shows the standard sentence; otherwise
  // the problem is shown. Either way the full stop is added here, so the text of a problem should
  // come without one.
  return (
    <>
      <Field
        label="確認したいこと（必須）"
        hint="最終的にどうなればOKかを書くだけで登録できます。金額・明細・画面の操作手順は、指定がなければAIに任せます。"
      >
        <TextArea
          value={test.goal ?? ''}
          onChange={(event) => update({ goal: event.target.value })}
          maxLength={2000}
          rows={3}
          grow
          placeholder="例：見積書が作成されることを確認"
          className="text-base!"
        />
      </Field>
      <EnvironmentField test={test} update={update} />
      <div className="rounded-lg border border-line bg-hover px-3 py-2.5 text-xs">
        <p className="mb-1 font-semibold">合否の考え方</p>
        <p>
          見積書の作成なら、このテストで作成した見積書が保存され、実際に確認できればOK。指定していない金額や明細の違いではNGにしません。
        </p>
        <p className="mt-1 text-mute">
          AIが補った入力値・操作と、結果の証跡を残す方針で登録します。最終結果を確認できない場合は未判定とします。
        </p>
      </div>
      <Foldable label="補足や対象画面を指定（任意）">
        <div className="flex flex-col gap-4">
          <Field label="補足・守ってほしい条件">
            <TextArea
              value={test.preconditions}
              onChange={(event) => update({ preconditions: event.target.value })}
              maxLength={2000}
              rows={3}
              grow
              placeholder="例：テスト用顧客を使う。金額は任意。メール送信はしない。"
            />
          </Field>
          <Field label="対象画面のURL（任意）">
            <TextField
              type="url"
              value={test.targetUrl}
              onChange={(event) => update({ targetUrl: event.target.value })}
              maxLength={2000}
              placeholder="未指定ならプロジェクトの対象環境を使用"
            />
          </Field>
          <Field label="利用者・権限（任意）">
            <TextField
              value={test.role}
              onChange={(event) => update({ role: event.target.value })}
              maxLength={100}
              placeholder="未指定なら環境のテスト用ユーザーを使用"
            />
          </Field>
          <NoCredentials />
        </div>
      </Foldable>
      <TestStatus ready={problem === null}>{`${problem ?? 'この内容を合格条件として登録できます'}。`}</TestStatus>
    </>
  );
}
