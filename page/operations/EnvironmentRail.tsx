/*
 * Draws the environments as a row of numbered cards with arrows between them, the first being
 * "01", and shows on each the branch set for it or a warning that there is none.
 */
import clsx from 'clsx';
import { ArrowRight } from 'lucide-react';
import { Fragment } from 'react';
import { ENVIRONMENTS, type EnvironmentBranches } from '#shared/operations/deployment';

/**
 * Looked up with each id of ENVIRONMENTS, so an environment added there needs a label here.
 */
const LABELS = { dev: 'Development', test: 'Test', staging: 'Staging', production: 'Production' };

/** The environments in the order of a change's way, each with the branch behind it. */
export const EnvironmentRail = ({ branches }: { branches: EnvironmentBranches | undefined }) => (
  <ol className="flex items-center gap-2">
    {ENVIRONMENTS.map((id, index) => {
      // The whole record may be undefined, or just this entry may be empty; in both cases the card
      // shows the warning text and has no tooltip.
      const branch = branches?.[id];
      // Changes the border, ground and dot of the card. The warning colour of the branch line is
      // independent of it and marks a missing branch in whichever environment it occurs.
      const isProduction = id === 'production';
      return (
        <Fragment key={id}>
          {index > 0 && (
            <li aria-hidden className="shrink-0 text-mute">
              <ArrowRight className="size-4" />
            </li>
          )}
          <li
            className={clsx(
              'relative min-w-0 flex-1 overflow-hidden rounded-lg border px-3 py-2.5',
              isProduction ? 'border-warning/40 bg-warning/8' : 'border-line bg-hover',
            )}
          >
            <span aria-hidden className="absolute top-0 right-2 font-mono text-2xl font-bold text-ink opacity-10">
              {String(index + 1).padStart(2, '0')}
            </span>
            <p className="flex items-center gap-1.5 text-sm font-semibold">
              <span className={clsx('size-2 rounded-full', isProduction ? 'bg-warning' : 'bg-accent')} />
              {id}
            </p>
            <p className="text-[10px] tracking-wider text-mute uppercase">{LABELS[id]}</p>
            <p
              title={branch ?? undefined}
              className={clsx('mt-1 truncate font-mono text-xs', branch ? 'text-ink' : 'text-warning')}
            >
              {branch ?? 'ブランチ未設定'}
            </p>
          </li>
        </Fragment>
      );
    })}
  </ol>
);
