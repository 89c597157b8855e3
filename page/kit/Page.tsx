import clsx from 'clsx';
import type { ComponentProps, ReactNode } from 'react';

/** A page that scrolls as a whole. All begin at the same place, so nothing shifts for people who change pages. */
export const Page = ({ className, children, ...rest }: ComponentProps<'section'>) => (
  <section className={clsx('scroll-area h-full', className)} {...rest}>
    <div className="mx-auto flex max-w-6xl flex-col gap-4 px-6 py-6">{children}</div>
  </section>
);

/** The line of small capitals above a heading, or within one. */
export const Eyebrow = ({ className, ...rest }: ComponentProps<'p'>) => (
  <p
    className={clsx('font-sans text-[10px] font-semibold tracking-[0.18em] text-accent uppercase', className)}
    {...rest}
  />
);

interface PageHeadingProps {
  eyebrow: ReactNode;
  icon: ReactNode;
  title: ReactNode;
  /** Beside the title: what state the page's subject is in. */
  marks?: ReactNode;
  /** What the page is for. */
  children?: ReactNode;
  /** At the right: what concerns the whole page. */
  actions?: ReactNode;
}

export function PageHeading({ eyebrow, icon, title, marks, children, actions }: PageHeadingProps) {
  return (
    <header className={clsx('theme-page-heading flex flex-wrap items-end gap-x-4 gap-y-3', actions && 'w-full')}>
      <div className="min-w-0 flex-1 basis-80">
        <Eyebrow>{eyebrow}</Eyebrow>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h1 className="flex min-w-0 items-center gap-2 text-2xl">
            <span aria-hidden className="flex shrink-0 text-accent [&>svg]:size-5">
              {icon}
            </span>
            <span className="min-w-0 wrap-anywhere">{title}</span>
          </h1>
          {marks}
        </div>
        {children && <p className="mt-1 text-sm text-pretty text-mute">{children}</p>}
      </div>
      {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
    </header>
  );
}

interface PaneHeadingProps extends Omit<ComponentProps<'div'>, 'title'> {
  eyebrow: ReactNode;
  icon: ReactNode;
  title: ReactNode;
}

/** The heading of a page whose room belongs to its content, and of a pane at its side. */
export const PaneHeading = ({ eyebrow, icon, title, className, ...rest }: PaneHeadingProps) => (
  <div className={clsx('flex items-center gap-3', className)} {...rest}>
    <span
      aria-hidden
      className="flex size-9 shrink-0 items-center justify-center rounded-xl bg-accent/12 text-accent [&>svg]:size-4.5"
    >
      {icon}
    </span>
    <div className="min-w-0">
      <Eyebrow>{eyebrow}</Eyebrow>
      <h1 className="flex items-center gap-2 text-lg leading-tight">{title}</h1>
    </div>
  </div>
);
