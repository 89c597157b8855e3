/*
 * Shows a request's preview: first the problems that prevent applying it, then a card for each
 * document with its state before and after. Each card gives both versions to Side, which has
 * documentLines split one into lines and mark those that differ from the other. useFirstChange
 * then scrolls each box to its first marked line. Nothing here changes data or starts a request.
 */
import clsx from 'clsx';
import { useLayoutEffect, useRef } from 'react';
import type { DocumentData } from '#shared/maintenance/documents';
import type { PreviewEntry, RequestPreview } from '#shared/maintenance/requests';
import { Notice } from '../kit';
import { OperationBadge } from './badges';
import { documentLines } from './documentLines';
import { exactTime } from './exactTime';

/** What a request will do, document by document. */
export const PreviewDiff = ({ preview }: { preview: RequestPreview }) => (
  <div className="flex flex-col gap-3">
    {preview.problems.length > 0 && (
      <Notice tone="danger">
        <p className="font-semibold">このままでは適用できません</p>
        <ul className="list-disc pl-5 whitespace-normal">
          {preview.problems.map((problem, index) => (
            <li key={index}>{problem}</li>
          ))}
        </ul>
      </Notice>
    )}
    <p className="text-xs text-mute tabular-nums">
      プレビュー作成: {exactTime(preview.generatedAt)} / 対象 {preview.entries.length} ドキュメント
    </p>
    {preview.entries.length === 0 && <p className="text-sm">プレビューの対象ドキュメントはありません。</p>}
    {preview.entries.map((entry) => (
      <EntryCard key={entry.path} entry={entry} />
    ))}
  </div>
);

/**
 * Each Side gets the opposite version as other, so the left one marks what goes and the right one
 * what comes. A delete shows a fixed text in place of the right side, as there is no later version
 * to draw.
 */
function EntryCard({ entry: { path, op, before, after, changedFields } }: { entry: PreviewEntry }) {
  return (
    <article className="@container rounded-card border border-line bg-raised p-3.5">
      <div className="flex flex-wrap items-start gap-x-2 gap-y-1">
        <OperationBadge op={op} />
        <h3 className="min-w-0 flex-1 basis-60 font-mono text-sm wrap-anywhere">{path}</h3>
        <span className="text-xs text-mute">
          {before.exists ? `現在: 存在(更新 ${before.updateTime ?? '-'})` : '現在: 存在しない'}
        </span>
      </div>
      {changedFields.length > 0 && (
        <p className="mt-1 text-xs wrap-anywhere text-mute">変わる項目: {changedFields.join(', ')}</p>
      )}
      <div className="mt-2.5 grid gap-2.5 @2xl:grid-cols-2">
        <Side label="変更前" data={before.data} other={after} changed="bg-danger/12" />
        {op === 'delete' ? (
          <figure className="flex min-w-0 flex-col gap-1">
            <figcaption className="text-xs font-semibold text-mute">変更後</figcaption>
            <p className="flex-1 rounded-lg border border-danger/35 bg-danger/10 px-3 py-2 text-sm text-danger">
              (削除される)
            </p>
          </figure>
        ) : (
          <Side label="変更後" data={after} other={before.data} changed="bg-success/12" />
        )}
      </div>
    </article>
  );
}

interface SideProps {
  label: string;
  /**
   * Null when the document doesn't exist on this side. The box then says so instead of listing
   * lines.
   */
  data: DocumentData | null;
  /**
   * Null when there is nothing to compare with, as on the after side of a document that is new.
   * Lines are then drawn without marks, since marking the whole text would point at nothing.
   */
  other: DocumentData | null;
  /** The ground of lines that the other side does not have. */
  changed: string;
}

/** Where a document is longer than its box, the first change is what people are here to see. */
function useFirstChange() {
  const box = useRef<HTMLPreElement>(null);
  // With no dependencies this runs once, when the box is mounted and before the paint, so later
  // renders leave the reader's own scrolling alone.
  useLayoutEffect(() => {
    const change = box.current?.querySelector<HTMLElement>('[data-changed]');
    // Without a marked line there is nowhere to go, and the box stays at its top.
    if (!box.current || !change) return;
    const { clientHeight } = box.current;
    // Scrolls only if the change lies below the middle of the box, and leaves a third of the
    // height above it as context. In a box 300 high, a change at 600 gives 500, and one at 100
    // gives 0. offsetTop counts from the box only because the pre is positioned with the class
    // relative.
    box.current.scrollTop = change.offsetTop > clientHeight / 2 ? change.offsetTop - clientHeight / 3 : 0;
  }, []);
  return box;
}

/**
 * Draws one version as a scrolling box of lines. data-changed is left undefined and not false on
 * unmarked lines, because React would write false out as an attribute, and the selector in
 * useFirstChange would then match the very first line.
 */
function Side({ label, data, other, changed }: SideProps) {
  const box = useFirstChange();
  return (
    <figure className="flex min-w-0 flex-col gap-1">
      <figcaption className="text-xs font-semibold text-mute">{label}</figcaption>
      <pre
        ref={box}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: people who scroll by keyboard must get in.
        tabIndex={0}
        className="relative max-h-96 flex-1 overflow-auto rounded-lg border border-line bg-well py-2 font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap scrollbar-thin"
      >
        {data === null ? (
          <span className="px-3 text-mute">(なし)</span>
        ) : (
          documentLines(data, other ?? undefined).map(({ text, changed: isChanged }, index) => (
            <span
              key={index}
              data-changed={(isChanged && other !== null) || undefined}
              className={clsx('block px-3', isChanged && other && changed)}
            >
              {text}
            </span>
          ))
        )}
      </pre>
    </figure>
  );
}
