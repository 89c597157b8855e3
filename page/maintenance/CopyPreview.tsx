/*
 * Renders the stored preview of a copy: problems and notes first, then totals, a table per
 * collection and example documents. Nothing is computed about the data itself; the figures come
 * from the preview in the copy record. One list of count definitions drives both the total tiles
 * and the table columns, so they share order, labels and colours. Scope passes down to the table
 * and the examples, where it changes wording and styling rather than figures.
 */
import type { ReactNode } from 'react';
import type { DataCopy } from '#shared/maintenance/copies';
import { environmentLabel } from '#shared/maintenance/environments';
import { Notice, Panel } from '../kit';
import { AuthCopySummary } from './AuthCopySummary';
import { CHANGE_LABELS, CHANGE_TEXT, copyTargetLabel } from './copyLabels';
import { exactTime } from './exactTime';
import { StepHeading } from './StepHeading';

/** What a copy will change at its target, in numbers and examples. */
export function CopyPreview({ copy }: { copy: DataCopy }) {
  // Auth data has a summary of its own, outside the counting switch, so it is shown even while the
  // collections are still being counted.
  const { scope, preview, status, includeAuth, sourceEnvironment, targetEnvironment } = copy;
  // Problems and notes are independent of the figures and can appear before there are any.
  const { problems, notes, collections, generatedAt } = preview;
  // The first preview comes back empty while the platform is still counting.
  const isCounting = status === 'previewing' && collections.length === 0;
  // Both conditions matter. While previewing with collections already present, the figures stay
  // visible; once the status has moved on, an empty list gives an empty table instead of the
  // waiting text. The examples need no check of their own here, since without collections they
  // render nothing.
  return (
    <Panel
      aria-label="コピーのプレビュー"
      title={
        <StepHeading
          number="1"
          title="コピーの変更内容を確認"
          description={`${environmentLabel(sourceEnvironment)}のデータを、${environmentLabel(targetEnvironment)}へコピーします。件数と変更の例を確認してください。`}
        />
      }
    >
      <div className="flex flex-col gap-4">
        {problems.length > 0 && (
          <Notice tone="danger">
            <p className="font-semibold">このままでは適用できません</p>
            <TextList texts={problems} />
          </Notice>
        )}
        {notes.length > 0 && (
          <div className="text-xs text-mute">
            <TextList texts={notes} />
          </div>
        )}
        {isCounting ? (
          <p className="py-6 text-center text-sm text-mute">プレビューの計算中です</p>
        ) : (
          <>
            <p className="text-xs text-mute tabular-nums">プレビュー作成: {exactTime(generatedAt)}</p>
            <Totals totals={preview.totals} />
            <CollectionTable scope={scope} collections={collections} />
          </>
        )}
        {includeAuth && <AuthCopySummary copy={copy} />}
        <Samples scope={scope} collections={collections} />
      </div>
    </Panel>
  );
}

/**
 * Each text is also its React key, so the texts within one list have to differ from each other.
 */
const TextList = ({ texts }: { texts: readonly string[] }) => (
  <ul className="list-disc pl-5 wrap-anywhere">
    {texts.map((text) => (
      <li key={text}>{text}</li>
    ))}
  </ul>
);

/**
 * The names index both the totals and each collection's counts, and as const keeps them literal so
 * that this type checks. The order here is the order on screen. A new entry adds a tile and a
 * column, but the tiles sit in a grid of four, so a fifth would wrap. The tiles use the colour
 * regardless of the number, whereas the table mutes a count of zero.
 */
const COUNTS = [
  { name: 'toCreate', label: '作成', className: CHANGE_TEXT.create },
  { name: 'toUpdate', label: '更新', className: CHANGE_TEXT.update },
  { name: 'toDelete', label: '削除', className: CHANGE_TEXT.delete },
  { name: 'unchanged', label: '変更なし', className: 'text-mute' },
] as const;

/**
 * Totals are grouped the Japanese way, so 12345 reads 12,345. The table cells print their numbers
 * without grouping.
 */
const Totals = ({ totals }: Pick<DataCopy['preview'], 'totals'>) => (
  <dl className="grid grid-cols-4 gap-2">
    {COUNTS.map(({ name, label, className }) => (
      <div key={name} className="rounded-lg border border-line bg-well px-3 py-2">
        <dt className="text-xs text-mute">{label}</dt>
        <dd className={`text-xl font-bold tabular-nums ${className}`}>{totals[name].toLocaleString('ja-JP')}</dd>
      </div>
    ))}
  </dl>
);

/**
 * The scope travels with the collections because the same path is labelled differently for a tree,
 * where one row stands for everything beneath it.
 */
type CollectionsProps = Pick<DataCopy, 'scope'> & Pick<DataCopy['preview'], 'collections'>;

/** Both lists keep their height, so that the way to what is done next stays short. */
const CollectionTable = ({ scope, collections }: CollectionsProps) => (
  <div className="relative max-h-100 overflow-auto rounded-lg border border-line scrollbar-thin">
    <table className="w-full min-w-160 text-sm tabular-nums">
      <caption className="sr-only">コレクションごとのコピー対象と変更件数</caption>
      <thead className="sticky top-0 bg-well text-xs text-mute">
        <tr>
          <th scope="col" className="px-3 py-1.5 text-left">
            {scope === 'tree' ? '対象(配下すべて)' : 'コレクション'}
          </th>
          <NumberHead>コピー元</NumberHead>
          <NumberHead>コピー先</NumberHead>
          {COUNTS.map(({ name, label }) => (
            <NumberHead key={name}>{label}</NumberHead>
          ))}
        </tr>
      </thead>
      <tbody className="divide-y divide-line">
        {collections.map((collection) => (
          <tr key={collection.path}>
            <th
              scope="row"
              className={`px-3 py-1.5 text-left font-normal wrap-anywhere ${scope === 'tree' ? '' : 'font-mono'}`}
            >
              {copyTargetLabel(scope, collection.path)}
            </th>
            <td className="px-3 text-right">{collection.sourceCount}</td>
            <td className="px-3 text-right">{collection.targetCount}</td>
            {COUNTS.map(({ name, className }) => (
              <td key={name} className={`px-3 text-right ${collection[name] > 0 ? className : 'text-mute'}`}>
                {collection[name]}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
);

/**
 * The right alignment matches the number cells, and nowrap keeps short Japanese labels from
 * breaking when the table is narrow.
 */
const NumberHead = ({ children }: { children: ReactNode }) => (
  <th scope="col" className="px-3 py-1.5 text-right whitespace-nowrap">
    {children}
  </th>
);

/** The platform picks the examples. */
function Samples({ scope, collections }: CollectionsProps) {
  // Flattens the examples of all collections into one list and gives each its path. Two
  // collections with 3 and 2 examples make 5 rows, in the order of the collections. The path is
  // needed later for the key as well, since the same document ID may occur in more than one
  // collection.
  const samples = collections.flatMap(({ path, samples: own }) => own.map((sample) => ({ path, ...sample })));
  // With no examples the whole section goes, heading included. This covers an empty preview as
  // well as collections without changes to show.
  if (samples.length === 0) return null;
  return (
    <section className="rounded-lg border border-line px-3 py-2.5">
      <h3 className="font-sans text-xs text-mute">
        変更の例({scope === 'tree' ? '各対象' : '各コレクション'}最大10件)
      </h3>
      <ul className="mt-1 max-h-60 scroll-area text-sm">
        {samples.map(({ path, id, kind, changedFields }) => (
          <li key={`${path}/${id}`} className="flex gap-2 py-0.5">
            <span className={`shrink-0 font-semibold ${CHANGE_TEXT[kind]}`}>{CHANGE_LABELS[kind]}</span>
            <span className="min-w-0 wrap-anywhere">
              <span className="font-mono">
                {path}/{id}
              </span>
              {changedFields.length > 0 && <span className="text-mute">({changedFields.join(', ')})</span>}
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}
