/*
 * Draws a card for one deployment action, with its route and a button that reports the press to
 * the parent. The card holds no state: whether it is blocked or starting is decided outside and
 * passed in. Each step of the action becomes a source and target pair, with the environments
 * turned into branch names first.
 */
import clsx from 'clsx';
import { ArrowRight, GitBranch, Layers, Rocket } from 'lucide-react';
import type { DeploymentAction, EnvironmentBranches } from '#shared/operations/deployment';
import { Badge, Button } from '../kit';
import { branchFor } from './deployView';

interface DeployActionCardProps {
  action: DeploymentAction;
  /**
   * Undefined until the deployment status is there. It goes to branchFor as it is, which has to
   * give a name in that case too.
   */
  branches: EnvironmentBranches | undefined;
  disabled: boolean;
  /**
   * Wins over disabled: the card whose own action is starting shows the busy look, while the other
   * cards that are blocked by it are greyed out.
   */
  starting: boolean;
  onSelect(): void;
}

/** One way to bring changes on. Pressing it only asks: the confirmation starts it. */
export function DeployActionCard({ action, branches, disabled, starting, onSelect }: DeployActionCardProps) {
  // A step list of dev to test and test to staging gives two pairs with a slash between them. The
  // target serves as the React key, so no two steps of one action may share a target.
  const { label, title, description, steps, includesProduction, mode } = action;
  const Icon = mode === 'batch' ? Layers : GitBranch;
  return (
    <section
      aria-label={title}
      className={clsx(
        'flex min-w-0 flex-col rounded-lg border p-3',
        includesProduction ? 'border-warning/40 bg-warning/8' : 'border-line bg-hover',
      )}
    >
      <div className="flex items-center justify-between gap-2">
        <Icon className={clsx('size-4', includesProduction ? 'text-warning' : 'text-accent')} aria-hidden />
        <Badge tone={includesProduction ? 'warning' : 'neutral'}>{label ?? 'workflow_dispatch'}</Badge>
      </div>
      <h3 className="mt-2 text-sm">{title}</h3>
      <p className="mt-0.5 text-xs leading-relaxed text-mute">{description}</p>
      <p className="mt-2 mb-3 flex flex-wrap items-center gap-1 font-mono text-[10px] text-mute">
        {steps.map(({ source, target }, index) => (
          <span key={target} className="contents">
            {index > 0 && '/'}
            <span className="inline-flex max-w-full items-center gap-1 rounded-sm border border-line bg-surface px-1.5 py-0.5 text-ink">
              <Branch name={branchFor(source, branches)} />
              <ArrowRight className="size-2.5 shrink-0" aria-label="から" />
              <Branch name={branchFor(target, branches)} />
            </span>
          </span>
        ))}
      </p>
      <Button
        tone={includesProduction ? 'warning' : 'plain'}
        aria-label={title}
        icon={<Rocket className="size-3.5" aria-hidden />}
        busy={starting}
        disabled={disabled && !starting}
        onClick={onSelect}
        className="mt-auto w-full"
      >
        {starting ? '開始中' : '反映する'}
      </Button>
    </section>
  );
}

/**
 * Long names are cut off by the layout, so the title keeps the exact spelling. The visible text is
 * upper case: "develop" reads as DEVELOP.
 */
const Branch = ({ name }: { name: string }) => (
  <span title={name} className="truncate">
    {name.toUpperCase()}
  </span>
);
