/*
 * Shows the sign-in users' part of a data copy: the previewed differences with sample users, then
 * what was applied and what was rolled back. It holds no state and reads everything from the copy
 * it is given. The later two lines appear only once the copy carries their numbers.
 */
import type { DataCopy } from '#shared/maintenance/copies';
import { CHANGE_LABELS, CHANGE_TEXT } from './copyLabels';

/** What a copy does to the people who sign in. */
export function AuthCopySummary({ copy }: { copy: DataCopy }) {
  // The result and the rollback are tested apart from the preview, so their counts show even when
  // the preview has none for these users.
  const { preview, status, result, rollback } = copy;
  // Without it, the status decides the text: previewing means that the numbers are still being
  // worked out, and any other status is told as a failed calculation.
  const { auth } = preview;
  return (
    <section
      aria-label="ログインユーザー(Auth)の差分"
      className="rounded-lg border border-line px-3 py-2.5 text-sm tabular-nums"
    >
      <h3 className="font-sans text-xs text-mute">ログインユーザー(Auth)</h3>
      {!auth ? (
        <p className="mt-1">
          {status === 'previewing'
            ? 'プレビューの計算中です'
            : 'Auth の差分を計算できませんでした。上の問題を確認してください'}
        </p>
      ) : (
        <>
          <p className="mt-1">
            コピー元 {auth.sourceCount}人 / コピー先 {auth.targetCount}人 ・ 作成{' '}
            <span className={CHANGE_TEXT.create}>{auth.toCreate}</span> ・ 更新{' '}
            <span className={CHANGE_TEXT.update}>{auth.toUpdate}</span> ・ 削除{' '}
            <span className={CHANGE_TEXT.delete}>{auth.toDelete}</span> ・ 変更なし {auth.unchanged}
          </p>
          <ul className="mt-1 text-xs empty:hidden">
            {auth.samples.map(({ id, kind }) => (
              <li key={id} className="wrap-anywhere">
                <span className={CHANGE_TEXT[kind]}>{CHANGE_LABELS[kind]}</span> <span className="font-mono">{id}</span>
              </li>
            ))}
          </ul>
        </>
      )}
      {result?.auth && (
        <p className="mt-1">
          適用: 作成 {result.auth.created} / 更新 {result.auth.updated} / 削除 {result.auth.deleted}
        </p>
      )}
      {rollback?.auth && (
        <p className="mt-1">
          取り消し: 復元 {rollback.auth.restored} / 削除 {rollback.auth.deleted}
        </p>
      )}
    </section>
  );
}
