/*
 * Lets people choose which roots are copied whole and whether the sign-in users go with them. It
 * holds no state: each change is reported to the caller, who passes the new values back as props.
 * A blocked target only adds a notice here; the choices stay usable.
 */
import { TREE_COPY_PRODUCTION_MESSAGE, TREE_COPY_ROOT_LABELS, TREE_COPY_ROOTS } from '#shared/maintenance/copies';
import { Checkbox, Notice } from '../kit';
import { ChoiceCard } from './ChoiceCard';

interface TreeCopyPanelProps {
  roots: readonly string[];
  /**
   * Receives the whole new selection, not just the root that changed.
   */
  onRoots(roots: string[]): void;
  /** Also the people who sign in. */
  includeAuth: boolean;
  onIncludeAuth(includeAuth: boolean): void;
  /** The target does not take whole trees. */
  isBlocked: boolean;
}

/** What is copied with everything beneath it. */
export function TreeCopyPanel({ roots, onRoots, includeAuth, onIncludeAuth, isBlocked }: TreeCopyPanelProps) {
  // Filters the full list instead of editing the selection, so the result keeps the list's order
  // and holds no duplicates. If A, B and C are on offer and C is chosen, ticking A gives A, C, and
  // unticking C then gives A.
  const withRoot = (changed: string, isWanted: boolean) =>
    TREE_COPY_ROOTS.filter((root) => (root === changed ? isWanted : roots.includes(root)));
  return (
    <div className="flex flex-col gap-3">
      <div className="grid grid-cols-2 gap-2">
        {TREE_COPY_ROOTS.map((root) => (
          <ChoiceCard
            key={root}
            type="checkbox"
            aria-label={TREE_COPY_ROOT_LABELS[root]}
            title={TREE_COPY_ROOT_LABELS[root]}
            checked={roots.includes(root)}
            onChange={(event) => onRoots(withRoot(root, event.target.checked))}
          >
            <span className="font-mono">{root}</span>
          </ChoiceCard>
        ))}
      </div>
      <Checkbox
        checked={includeAuth}
        onChange={onIncludeAuth}
        hint="Firebase Authentication のユーザーを、UID・メールアドレス・パスワードごとコピー先へ移します。コピー元と同じアカウントでログインでき、データ中の担当者などとも結びつきます。取り消しで元のユーザーに戻せます。"
      >
        ログインユーザー(Auth)もコピーする
      </Checkbox>
      <p className="text-xs text-pretty text-mute">
        選んだ場所の配下にあるドキュメントを、サブコレクションを含めてすべてコピーします。件数が多いため一括で処理し、作成後は履歴から進捗を確認できます。
      </p>
      {isBlocked && (
        <Notice tone="danger">
          {TREE_COPY_PRODUCTION_MESSAGE}。コピー先には開発・テスト・ステージングを選んでください。
        </Notice>
      )}
    </div>
  );
}
