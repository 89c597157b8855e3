import clsx from 'clsx';
import { Tabs as Radix } from 'radix-ui';
import type { ReactNode } from 'react';

const tabLook = clsx(
  'relative flex h-10 shrink-0 cursor-pointer items-center gap-1.5 px-3 text-sm font-semibold whitespace-nowrap text-mute',
  'hover:text-ink focus-visible:-outline-offset-2 disabled:cursor-default disabled:opacity-40 data-[state=active]:text-ink',
  'after:absolute after:inset-x-2 after:bottom-0 after:h-0.5 after:rounded-full after:bg-accent after:opacity-0 data-[state=active]:after:opacity-100',
);

/** For the tabs of a whole page: they stay in sight, and lie on a surface of their own above the theme's picture. */
const pageTabLook = clsx(
  'flex h-9 flex-1 cursor-pointer items-center justify-center gap-2 rounded-control px-3 text-sm font-semibold whitespace-nowrap text-mute',
  'hover:text-ink disabled:cursor-default disabled:opacity-40 data-[state=active]:bg-accent/12 data-[state=active]:text-accent',
);

interface TabsProps<Value extends string> {
  /** What the tabs divide, for assistive technology. */
  label: string;
  value: Value;
  onChange(value: NoInfer<Value>): void;
  tabs: readonly { value: NoInfer<Value>; label: ReactNode; icon?: ReactNode; badge?: ReactNode; disabled?: boolean }[];
  /** They divide a whole page, and not a part of one. */
  ofPage?: boolean;
  className?: string;
  /** The chosen tab's content. It fills the height that the tabs are given. */
  children: ReactNode;
}

export function Tabs<Value extends string>(props: TabsProps<Value>) {
  const { label, value, onChange, tabs, ofPage, className, children } = props;
  return (
    <Radix.Root
      value={value}
      onValueChange={(next) => onChange(next as Value)}
      className={clsx('flex min-w-0 flex-col', ofPage ? 'shrink-0 gap-4' : 'min-h-0', className)}
    >
      <Radix.List
        aria-label={label}
        className={clsx(
          'flex shrink-0 border-line',
          ofPage
            ? 'sticky top-0 z-10 gap-1 rounded-panel border bg-surface p-1 shadow-control'
            : 'overflow-x-auto border-b scrollbar-none',
        )}
      >
        {tabs.map((tab) => (
          <Radix.Trigger
            key={tab.value}
            value={tab.value}
            disabled={tab.disabled}
            className={ofPage ? pageTabLook : tabLook}
          >
            {tab.icon}
            {tab.label}
            {tab.badge}
          </Radix.Trigger>
        ))}
      </Radix.List>
      <Radix.Content value={value} tabIndex={-1} className="min-h-0 flex-1 outline-none">
        {children}
      </Radix.Content>
    </Radix.Root>
  );
}
