/*
 * Draws a row of tabs that keeps no state: the caller passes the chosen value in and gets each
 * press back through `onChange`, even a press on the tab that is already chosen.
 */
import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';

interface TabRowProps<Value extends string> {
  label: string;
  /** Null: none is chosen. */
  value: Value | null;
  /**
   * `NoInfer` leaves `value` as the only source for the type. A tab with a misspelt value is then
   * a type error instead of quietly widening the union.
   */
  onChange(value: NoInfer<Value>): void;
  /**
   * `isDanger` changes the ink of a tab only while it is chosen.
   */
  tabs: readonly { value: NoInfer<Value>; label: string; icon?: LucideIcon; isDanger?: boolean }[];
}

/** Tabs whose content lies elsewhere on the page. */
export function TabRow<Value extends string>({ label, value, onChange, tabs }: TabRowProps<Value>) {
  return (
    <div role="tablist" aria-label={label} className="flex rounded-field border border-line bg-well p-0.5">
      {tabs.map((tab) => (
        <button
          key={tab.value}
          type="button"
          role="tab"
          aria-selected={tab.value === value}
          onClick={() => onChange(tab.value)}
          className={clsx(
            'flex h-7 min-w-0 flex-1 cursor-pointer items-center justify-center gap-1.5 rounded-[inherit] border px-2 text-xs font-semibold',
            tab.value === value
              ? ['border-line bg-surface shadow-sm', tab.isDanger ? 'text-danger' : 'text-accent']
              : 'border-transparent text-mute hover:text-ink',
          )}
        >
          {tab.icon && <tab.icon aria-hidden className="size-3.5" />}
          {tab.label}
        </button>
      ))}
    </div>
  );
}
