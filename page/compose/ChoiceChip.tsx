import clsx from 'clsx';
import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';

interface ChoiceChipProps extends Omit<ComponentProps<'button'>, 'type' | 'color'> {
  chosen: boolean;
  /** A colour from the data, such as a label's own, shown as a dot that carries the check mark. */
  color?: string;
  /** Before the text, 14 px. */
  icon?: ReactNode;
}

/** One of the things that a ticket can have: a label, a person, a priority. Several stand in a `ChoiceGroup`. */
export function ChoiceChip({ chosen, color, icon, className, children, ...rest }: ChoiceChipProps) {
  return (
    <button
      type="button"
      aria-pressed={chosen}
      className={clsx(
        'inline-flex h-7 max-w-full min-w-0 cursor-pointer items-center gap-1.5 rounded-full border px-2.5 text-xs font-medium select-none',
        'border-line bg-surface text-ink enabled:hover:border-accent disabled:cursor-default disabled:opacity-40',
        'aria-pressed:border-accent aria-pressed:bg-accent/12 aria-pressed:inset-ring aria-pressed:inset-ring-accent',
        className,
      )}
      {...rest}
    >
      {color !== undefined && (
        <span className="flex size-3.5 shrink-0 items-center justify-center">
          <span
            style={{ background: color }}
            className={clsx('flex items-center justify-center rounded-full', chosen ? 'size-3.5' : 'size-2')}
          >
            {chosen && <Check aria-hidden className="size-2.5 stroke-4 text-white" />}
          </span>
        </span>
      )}
      {icon}
      <span className="truncate">{children}</span>
    </button>
  );
}

interface ChoiceGroupProps {
  label: ReactNode;
  /** Before the label, 14 px. */
  icon?: ReactNode;
  /** Under the choices. */
  hint?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** Several controls under one caption. A single field has its own in the kit's `Field`. */
export function ChoiceGroup({ label, icon, hint, className, children }: ChoiceGroupProps) {
  return (
    <fieldset className={clsx('min-w-0', className)}>
      <legend className="mb-1.5 flex items-center gap-1.5 text-xs font-semibold text-mute">
        {icon}
        {label}
      </legend>
      <div className="flex flex-wrap items-center gap-1.5">{children}</div>
      {hint && <p className="mt-1.5 text-xs text-mute">{hint}</p>}
    </fieldset>
  );
}
