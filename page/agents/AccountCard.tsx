import clsx from 'clsx';
import { Workflow } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, Card, Tooltip } from '../kit';
import { relativeTime } from '../shell';

interface AccountCardProps {
  icon: ReactNode;
  name: string;
  /** Its place in the order of use, from 1. */
  priority: number | null;
  /** Whose account it is. */
  accountLabel: string | null;
  capturedAt: string | null;
  /** At the top right. */
  trailing?: ReactNode;
  /** What is left; absent when nothing was measured. */
  usage: ReactNode;
  /** At the bottom. */
  actions?: ReactNode;
}

/** The frame of every account. */
export function AccountCard(props: AccountCardProps) {
  const { icon, name, priority, accountLabel, capturedAt, trailing, usage, actions } = props;
  return (
    <Card className="flex h-full flex-col gap-3">
      <header className="flex items-start gap-2">
        <span className="mt-0.5 shrink-0 text-mute">{icon}</span>
        <div className="min-w-0 flex-1">
          <h4 className="flex items-center gap-2 text-sm">
            {name}
            {priority !== null && <Badge tone={priority === 1 ? 'accent' : 'neutral'}>{priority}番目</Badge>}
          </h4>
          <Tooltip text={accountLabel}>
            <p className="h-[1.5em] truncate text-xs text-mute">{accountLabel}</p>
          </Tooltip>
          <p className="flex items-center gap-1 text-xs text-mute">
            <Workflow className="size-3 shrink-0" aria-hidden />
            Cloudflareで個別計測
          </p>
        </div>
        {trailing}
      </header>
      <div className="flex flex-1 flex-col gap-3">
        {usage ?? (
          <p className="rounded-lg bg-hover px-3 py-2 text-xs text-mute">
            未取得です。「Cloudflareで再計測」で計測します。
          </p>
        )}
      </div>
      {capturedAt && <p className="text-right text-xs text-mute">{relativeTime(capturedAt)}取得</p>}
      {actions}
    </Card>
  );
}

/** Cards side by side, as many as there is room for. `wide` ones hold buttons and change places, so they are of one size. */
export const AccountCards = ({ wide, children }: { wide?: boolean; children: ReactNode }) => (
  <ul
    className={clsx(
      'grid gap-3',
      wide
        ? 'auto-rows-fr grid-cols-[repeat(auto-fill,minmax(275px,1fr))]'
        : 'grid-cols-[repeat(auto-fill,minmax(240px,1fr))]',
    )}
  >
    {children}
  </ul>
);
