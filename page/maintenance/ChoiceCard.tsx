import type { ComponentProps, ReactNode } from 'react';

interface ChoiceCardProps extends Omit<ComponentProps<'input'>, 'title'> {
  title: ReactNode;
  icon?: ReactNode;
  children: ReactNode;
}

/** A choice that takes a sentence to explain: of one among several, or for itself. */
export const ChoiceCard = ({ title, icon, children, ...input }: ChoiceCardProps) => (
  <label className="flex cursor-pointer items-start gap-2.5 rounded-card border border-line bg-surface px-3 py-2.5 text-sm hover:border-accent has-checked:border-accent has-checked:bg-accent/10 has-focus-visible:outline-2 has-focus-visible:outline-accent has-disabled:cursor-default has-disabled:opacity-40">
    <input className="mt-1 outline-none" {...input} />
    <span className="min-w-0">
      <span className="flex items-center gap-1.5 font-semibold">
        {icon}
        {title}
      </span>
      <span className="block text-xs wrap-anywhere text-mute">{children}</span>
    </span>
  </label>
);
