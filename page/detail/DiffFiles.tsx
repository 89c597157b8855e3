/*
 * Shows the changed files of a pull request as a searchable list of foldable sections. `DiffFiles`
 * owns the search text, the line wrapping and the set of closed filenames; a section holds no
 * state of its own and reports a press through `onToggle`, which updates that set. Filtering does
 * not touch the set, so a file that leaves the list and comes back is still folded as it was.
 */
import clsx from 'clsx';
import { ChevronRight } from 'lucide-react';
import { memo, useCallback, useState } from 'react';
import type { PrDiffFile } from '#shared/implementation/pullRequest';
import { Badge, Button, Fold, TextField } from '../kit';
import { PatchView } from './PatchView';

/** The files that a pull request changes: to search, fold away and read. */
export function DiffFiles({ files }: { files: readonly PrDiffFile[] }) {
  // Kept as typed, because the field shows it; trimming and lower-casing happen on the derived
  // `words`.
  const [query, setQuery] = useState('');
  const [wrap, setWrap] = useState(true);
  // Holds the closed files rather than the open ones, so files start open, and so does one that
  // arrives in `files` later.
  const [closed, setClosed] = useState<ReadonlySet<string>>(new Set());
  // Despite the name this is one phrase, matched as a whole: "foo bar" does not find "bar/foo". An
  // empty phrase is contained in every string, so an empty search lists all files.
  const words = query.trim().toLowerCase();
  // Old and new path are joined, so a file renamed from "old/a.ts" to "new/b.ts" is found by
  // "a.ts" as well as by "b.ts".
  const visible = files.filter(({ filename, previousFilename }) =>
    `${filename} ${previousFilename ?? ''}`.toLowerCase().includes(words),
  );
  // The length check is needed because `every` is true for an empty list, which would label the
  // disabled button "すべて開く" when nothing matches.
  const areAllClosed = visible.length > 0 && visible.every(({ filename }) => closed.has(filename));
  // Takes the given names out first and puts them back only when closing, so other files keep
  // their state. With {a, b} closed, closing [b, c] gives {a, b, c}, and opening [b, c] gives {a}.
  // Working from `current` leaves the callback without dependencies, so its identity is stable and
  // the memo on the sections can hold.
  const close = useCallback((filenames: readonly string[], isClosed: boolean) => {
    setClosed((current) => {
      const others = [...current].filter((filename) => !filenames.includes(filename));
      return new Set(isClosed ? [...others, ...filenames] : others);
    });
  }, []);

  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <TextField
          type="search"
          aria-label="変更ファイルを検索"
          placeholder="ファイル名で検索…"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          className="max-w-56 min-w-40! flex-1"
        />
        <span className="text-xs text-mute tabular-nums">
          {visible.length} / {files.length} ファイル
        </span>
        <span className="flex-1" />
        <Button size="small" tone={wrap ? 'plain' : 'quiet'} aria-pressed={wrap} onClick={() => setWrap(!wrap)}>
          長い行を折り返す
        </Button>
        <Button
          size="small"
          disabled={visible.length === 0}
          onClick={() =>
            close(
              visible.map(({ filename }) => filename),
              !areAllClosed,
            )
          }
        >
          {areAllClosed ? 'すべて開く' : 'すべて閉じる'}
        </Button>
      </div>
      <p className="flex flex-wrap gap-x-4 text-xs text-mute">
        <span className="text-success">＋ 追加</span>
        <span className="text-danger">− 削除</span>
        <span>左：変更前 ／ 右：変更後</span>
      </p>
      {visible.length === 0 && <p className="py-6 text-center text-sm text-mute">一致するファイルがありません。</p>}
      {visible.map((file) => (
        <FileDiffSection
          key={file.filename}
          file={file}
          wrap={wrap}
          open={!closed.has(file.filename)}
          onToggle={close}
        />
      ))}
    </div>
  );
}

/**
 * Other statuses, a plain modification among them, have no entry and therefore get no badge.
 */
const STATUSES: Readonly<Record<string, string>> = { added: '追加', removed: '削除', renamed: 'リネーム' };

interface FileDiffSectionProps {
  file: PrDiffFile;
  wrap: boolean;
  open: boolean;
  /**
   * `isClosed` is the state wanted, not the present one. A section passes its own `open`: an open
   * one sends true and is closed.
   */
  onToggle(filenames: readonly string[], isClosed: boolean): void;
}

/**
 * Memoized because typing in the search field renders the parent on each key. A section whose file
 * object, `wrap` and `open` are unchanged is skipped, which spares drawing its patch again.
 */
const FileDiffSection = memo(function FileDiffSection({ file, wrap, open, onToggle }: FileDiffSectionProps) {
  const { filename, previousFilename, status, additions, deletions, patch } = file;
  // For "src/a/b.ts" the last slash is at 5, so the name starts at 6 and the folder is "src/a/".
  // Without a slash, -1 + 1 gives 0: the whole string is the name, and the empty folder is shown
  // as "ルート".
  const nameStart = filename.lastIndexOf('/') + 1;
  return (
    <section className="overflow-clip rounded-lg border border-line bg-surface">
      <button
        type="button"
        aria-expanded={open}
        onClick={() => onToggle([filename], open)}
        className="flex w-full cursor-pointer items-center gap-2 px-3 py-2 text-left text-sm hover:bg-hover focus-visible:-outline-offset-2"
      >
        <ChevronRight
          aria-hidden
          className={clsx('size-4 shrink-0 text-mute transition-transform', open && 'rotate-90')}
        />
        <span className="min-w-0 flex-1 wrap-anywhere">
          <strong className="block">{filename.slice(nameStart)}</strong>
          <span className="block text-xs text-mute">
            {filename.slice(0, nameStart) || 'ルート'}
            {previousFilename && ` ← ${previousFilename}`}
          </span>
        </span>
        {STATUSES[status] && <Badge>{STATUSES[status]}</Badge>}
        <LineCounts additions={additions} deletions={deletions} />
      </button>
      {/* What was drawn stays while it is closed, so that it opens at once. */}
      <Fold
        open={open}
        className={clsx('transition-[grid-template-rows] duration-[180ms] ease-out', open && 'border-t border-line')}
      >
        {patch === null ? (
          <p className="px-3 py-4 text-sm text-mute">
            このファイルの差分は取得できません。バイナリや大きな変更はGitHubで確認してください。
          </p>
        ) : (
          <PatchView patch={patch} wrap={wrap} />
        )}
      </Fold>
    </section>
  );
});

export const LineCounts = ({ additions, deletions }: Pick<PrDiffFile, 'additions' | 'deletions'>) => (
  <span className="flex shrink-0 gap-2 text-xs font-semibold tabular-nums">
    <span className="text-success">+{additions}</span>
    <span className="text-danger">−{deletions}</span>
  </span>
);
