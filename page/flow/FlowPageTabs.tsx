/*
 * Draws a two-part switch with a coloured marker that slides under the chosen tab. The chosen
 * value comes from outside and serves the looks only, while clicks and keys go through Radix to
 * the root around it. Both must therefore hold the same value.
 */
import clsx from 'clsx';
import { FlaskConical, GitBranch, type LucideIcon } from 'lucide-react';
import { Tabs } from 'radix-ui';

/**
 * The literal types give FlowView its values. The marker is half the width and moves only for
 * 'test', and FlowPage treats all but 'delivery' as the test view, so a third entry needs changes
 * in both.
 */
const TABS = [
  { value: 'delivery', label: 'デリバリーフロー', caption: 'チケットと実装', icon: GitBranch },
  { value: 'test', label: 'テストフロー', caption: 'EnforceとSandbox', icon: FlaskConical },
] as const;

export type FlowView = (typeof TABS)[number]['value'];

/** The switch between the page's two halves. Stands inside the `Tabs.Root` that holds their content. */
export const FlowPageTabs = ({ value }: { value: FlowView }) => (
  <Tabs.List
    aria-label="フロー表示"
    className="relative col-span-2 grid w-80 grid-cols-2 justify-self-center @min-[1136px]:col-span-1 @min-[1136px]:col-start-2 rounded-panel border border-line bg-surface p-1 shadow-control"
  >
    <span
      aria-hidden
      className={clsx(
        'absolute inset-y-1 left-1 w-[calc(50%-4px)] rounded-control bg-accent transition-transform duration-500 ease-[cubic-bezier(0.22,1,0.36,1)]',
        value === 'test' && 'translate-x-full',
      )}
    />
    {TABS.map((tab) => (
      <FlowPageTab key={tab.value} {...tab} selected={tab.value === value} />
    ))}
  </Tabs.List>
);

interface FlowPageTabProps {
  value: FlowView;
  icon: LucideIcon;
  label: string;
  caption: string;
  selected: boolean;
}

/**
 * The aria-label keeps the caption out of the tab's accessible name. Being positioned and later in
 * the document, the tab is painted above the marker, which would otherwise cover its text.
 */
const FlowPageTab = ({ value, icon: Icon, label, caption, selected }: FlowPageTabProps) => (
  <Tabs.Trigger
    value={value}
    aria-label={label}
    className={clsx(
      'relative flex h-11 min-w-0 cursor-pointer items-center gap-2 rounded-control px-2 text-left transition-colors duration-200',
      selected ? 'text-on-accent' : 'text-ink hover:bg-hover',
    )}
  >
    <span
      className={clsx(
        'flex size-6 shrink-0 items-center justify-center rounded-lg',
        selected ? 'bg-on-accent/15' : 'bg-well text-mute',
      )}
    >
      <Icon aria-hidden className="size-4" />
    </span>
    <span className="min-w-0 leading-tight">
      <span className="block truncate text-sm leading-tight font-bold">{label}</span>
      <span className={clsx('block truncate text-xs leading-tight', !selected && 'text-mute')}>{caption}</span>
    </span>
  </Tabs.Trigger>
);
