import clsx from 'clsx';
import type { ComponentProps, ReactNode } from 'react';

/** One thing among several of its kind. */
export function Card({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={clsx('theme-card theme-card-idle p-[var(--theme-card-padding,14px)]', className)} {...rest} />;
}

interface PanelProps extends Omit<ComponentProps<'section'>, 'title'> {
  title: ReactNode;
  icon?: ReactNode;
  /** Beside the title, at the right. */
  actions?: ReactNode;
  /** False: the content reaches the panel's edges, as lists and tables do. */
  padded?: boolean;
}

/** A part of a page, under a heading of its own. */
export function Panel({ title, icon, actions, padded = true, className, children, ...rest }: PanelProps) {
  return (
    <section className={clsx('theme-panel flex min-w-0 flex-col overflow-clip', className)} {...rest}>
      <header className="theme-panel-heading flex min-h-11 shrink-0 items-center gap-2 border-b border-line px-4 py-1.5">
        {icon && <span className="shrink-0 text-accent">{icon}</span>}
        <h2 className="min-w-0 flex-1 text-sm">{title}</h2>
        {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
      </header>
      <div className={clsx('min-h-0 flex-1', padded && 'p-4')}>{children}</div>
    </section>
  );
}
