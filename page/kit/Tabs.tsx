import clsx from 'clsx';
import { Tabs as Radix } from 'radix-ui';
import type { ReactNode } from 'react';

const tabLook = clsx(
  'relative flex h-10 shrink-0 cursor-pointer items-center gap-1.5 px-3 text-sm font-semibold whitespace-nowrap text-mute',
  'hover:text-ink focus-visible:-outline-offset-2 disabled:cursor-default disabled:opacity-40 data-[state=active]:text-ink',
  'after:absolute after:inset-x-2 after:bottom-0 after:h-0.5 after:rounded-full after:bg-accent after:opacity-0 data-[state=active]:after:opacity-100',
);

interface TabsProps<Value extends string> {
  /** What the tabs divide, for assistive technology. */
  label: string;
  value: Value;
  onChange(value: NoInfer<Value>): void;
  tabs: readonly { value: NoInfer<Value>; label: ReactNode; icon?: ReactNode; badge?: ReactNode; disabled?: boolean }[];
  className?: string;
  /** The chosen tab's content. It fills the height that the tabs are given. */
  children: ReactNode;
}

export function Tabs<Value extends string>({ label, value, onChange, tabs, className, children }: TabsProps<Value>) {
  return (
    <Radix.Root
      value={value}
      onValueChange={(next) => onChange(next as Value)}
      className={clsx('flex min-h-0 min-w-0 flex-col', className)}
    >
      <Radix.List aria-label={label} className="flex shrink-0 overflow-x-auto border-b border-line scrollbar-none">
        {tabs.map((tab) => (
          <Radix.Trigger key={tab.value} value={tab.value} disabled={tab.disabled} className={tabLook}>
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
