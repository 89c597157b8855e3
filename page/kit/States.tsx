import clsx from 'clsx';
import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { toneTint } from './looks';
import { Spinner } from './Spinner';

interface EmptyStateProps {
  icon?: ReactNode;
  title: ReactNode;
  /** What to do about it. */
  children?: ReactNode;
  action?: ReactNode;
  className?: string;
}

/** In the place of content that is not there, or could not be read. */
export function EmptyState({ icon, title, children, action, className }: EmptyStateProps) {
  return (
    <div className={clsx('flex flex-col items-center justify-center gap-2 px-6 py-10 text-center', className)}>
      {icon && <div className="mb-1 text-mute [&>svg]:size-7 [&>svg]:stroke-[1.5]">{icon}</div>}
      <p className="text-sm font-semibold text-balance">{title}</p>
      {children && <div className="max-w-96 text-xs leading-relaxed text-balance text-mute">{children}</div>}
      {action && <div className="mt-2">{action}</div>}
    </div>
  );
}

/** In the place of content that is on its way. It shows after a moment, so quick answers do not flicker. */
export function Loading({ label = '読み込み中…', className }: { label?: string; className?: string }) {
  return (
    <div
      role="status"
      className={clsx(
        'flex animate-appear-late items-center justify-center gap-2 px-6 py-10 text-sm text-mute',
        className,
      )}
    >
      <Spinner />
      {label}
    </div>
  );
}

const noticeIcons = { info: Info, success: CircleCheck, warning: TriangleAlert, danger: CircleAlert };

interface NoticeProps {
  tone?: keyof typeof noticeIcons;
  action?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A message in the place that it concerns. Failures are read out at once. */
export function Notice({ tone = 'info', action, className, children }: NoticeProps) {
  const Icon = noticeIcons[tone];
  return (
    <div role={tone === 'danger' ? 'alert' : 'status'} className={clsx('rounded-lg bg-surface', className)}>
      <div className={clsx('flex items-start gap-2 rounded-lg border px-3 py-2 text-sm', toneTint[tone])}>
        <Icon aria-hidden className="mt-0.5 size-4 shrink-0" />
        <div className="min-w-0 flex-1 wrap-anywhere whitespace-pre-line">{children}</div>
        {action}
      </div>
    </div>
  );
}
