import clsx from 'clsx';
import { memo, useEffect, useMemo, useRef, useState } from 'react';
import { type PatchLine, parsePatch, splitPatch } from './patch';

interface PatchViewProps {
  patch: string;
  wrap: boolean;
}

/** A line's height where nothing wraps. */
const LINE_HEIGHT = 18.5;

/**
 * A large pull request has more lines than a browser draws at once, so each file's are drawn when they come near the
 * part that people see. A blank of about the right height stands for them until then.
 */
export function PatchView(props: PatchViewProps) {
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (isNear || !place.current) return;
    const observer = new IntersectionObserver((entries) => setNear(entries.some((entry) => entry.isIntersecting)), {
      root: place.current.closest('.scroll-area'),
      rootMargin: '100% 0px',
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [isNear]);
  if (isNear) return <PatchTable {...props} />;
  return <div ref={place} style={{ height: props.patch.split('\n').length * LINE_HEIGHT }} />;
}

/** The old text on the left, the new one on the right. */
const PatchTable = memo(function PatchTable({ patch, wrap }: PatchViewProps) {
  const lines = useMemo(() => splitPatch(parsePatch(patch)), [patch]);
  return (
    <section
      aria-label="コードの差分：左が変更前、右が変更後"
      className="overflow-x-auto focus-visible:-outline-offset-2 scrollbar-thin"
    >
      <table
        className={clsx(
          'w-full border-collapse font-mono text-xs [tab-size:2]',
          wrap ? 'table-fixed break-all whitespace-pre-wrap' : 'whitespace-pre',
        )}
      >
        <colgroup>
          <col className="w-11" />
          <col />
          <col className="w-11" />
          <col />
        </colgroup>
        <thead className="text-left text-mute">
          <tr>
            <th colSpan={2} className="px-2 py-1 font-semibold">
              変更前
            </th>
            <th colSpan={2} className="border-l border-line px-2 py-1 font-semibold">
              変更後
            </th>
          </tr>
        </thead>
        <tbody>
          {lines.map((line, index) => (
            <tr key={index} className="align-top">
              {'heading' in line ? (
                <td colSpan={4} className="bg-hover px-2 py-1 text-mute">
                  {line.heading}
                </td>
              ) : (
                <>
                  <SplitCell line={line.before} side="before" />
                  <SplitCell line={line.after} side="after" />
                </>
              )}
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
});

const SIGNS: Partial<Record<PatchLine['kind'], string>> = { add: '+', remove: '−' };

/** Neither the number nor the sign is part of what can be selected and copied. */
function SplitCell({ line, side }: { line: PatchLine | null; side: 'before' | 'after' }) {
  const number = line?.[side];
  const ground = clsx(
    !line && 'bg-hover',
    line?.kind === 'add' && 'bg-success/12',
    line?.kind === 'remove' && 'bg-danger/12',
    side === 'after' && 'border-l border-line',
  );
  return (
    <>
      <td
        aria-label={number ? `${side === 'before' ? '変更前' : '変更後'} ${number}行` : undefined}
        className={clsx('px-2 text-right text-mute tabular-nums select-none', ground)}
      >
        {number}
      </td>
      <td
        data-sign={line ? SIGNS[line.kind] : undefined}
        className={clsx(
          'relative py-px pr-2 pl-4 before:absolute before:left-1 before:content-[attr(data-sign)]',
          ground.replace('border-l border-line', ''),
          line?.kind === 'add' && 'before:text-success',
          line?.kind === 'remove' && 'before:text-danger',
        )}
      >
        {line?.text || ' '}
      </td>
    </>
  );
}
