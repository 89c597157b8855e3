/*
 * Draws a warning mark for a project whose team the profiles store reports as in production. The
 * store's answer decides whether anything is rendered, and `variant` then picks the form. Each
 * form sits in the same tooltip, which names the project and urges care.
 */
import clsx from 'clsx';
import { Rocket } from 'lucide-react';
import { normalizedProjectName } from '#shared/core/registry';
import { Badge, Tooltip } from '../kit';
import { useTeamProfilesStore } from './teamProfilesStore';

interface ProductionBadgeProps {
  teamName: string;
  /**
   * `chip` carries the full wording, `label` a shorter one, and `dot` just the rocket, so the dot
   * needs its own `aria-label`.
   */
  variant?: 'chip' | 'label' | 'dot';
  className?: string;
}

/** Marks a project that real customers use. Nothing for the others. */
export function ProductionBadge({ teamName, variant = 'chip', className }: ProductionBadgeProps) {
  // The selector returns the answer for this team alone, so a store change that leaves it the same
  // does not render the badge again.
  const inProduction = useTeamProfilesStore((store) => store.isInProduction(teamName));
  if (!inProduction) return null;
  return (
    <Tooltip text={`${normalizedProjectName(teamName)} は本番運用中です。本番反映やデータ操作は慎重に`}>
      {variant === 'dot' ? (
        <span
          role="img"
          aria-label="本番運用中"
          className={clsx(
            'flex size-4 items-center justify-center rounded-full border-2 border-white bg-danger-fill text-white',
            className,
          )}
        >
          <Rocket className="size-2" aria-hidden />
        </span>
      ) : (
        <span className={clsx('inline-flex', className)}>
          <Badge tone="danger" icon={<Rocket className="size-3" aria-hidden />}>
            {variant === 'label' ? '本番' : '本番運用中'}
          </Badge>
        </span>
      )}
    </Tooltip>
  );
}
