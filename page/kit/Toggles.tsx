/*
 * Draws on/off inputs and a row of exclusive choices on top of native checkboxes and radios, so
 * the browser supplies keyboard handling and form behaviour. Switch and Checkbox differ only in
 * the role and look they hand to Toggle. All are controlled: a press only reports the wanted
 * value, and the caller's next props decide what is shown.
 */
import clsx from 'clsx';
import { type ComponentProps, type ReactNode, useId } from 'react';

interface ToggleProps extends Omit<ComponentProps<'input'>, 'type' | 'onChange' | 'children'> {
  checked: boolean;
  /**
   * Gets the new state itself, not the DOM event.
   */
  onChange(checked: boolean): void;
  /** Without a visible label, give an `aria-label`. */
  children?: ReactNode;
  /** A second, muted line under the label. */
  hint?: ReactNode;
}

/** For what takes effect at once. */
export const Switch = (props: ToggleProps) => <Toggle role="switch" look="kit-switch" {...props} />;

/** For a choice that a later button confirms, and for picking from a list. */
export const Checkbox = (props: ToggleProps) => <Toggle look="kit-checkbox" {...props} />;

/**
 * The className goes to the label around the input, while the remaining props, such as disabled or
 * aria-label, go to the input. onChange is taken out first, so the spread cannot overwrite the
 * handler that turns the event into a boolean.
 */
function Toggle({ look, onChange, children, hint, className, ...input }: ToggleProps & { look: string }) {
  return (
    <label
      className={clsx(
        'inline-flex min-h-7 min-w-0 cursor-pointer items-start gap-2 py-1 text-sm has-disabled:cursor-default has-disabled:opacity-40',
        className,
      )}
    >
      <input type="checkbox" className={look} onChange={(event) => onChange(event.target.checked)} {...input} />
      {(children || hint) && (
        <span className="min-w-0">
          {children}
          {hint && <span className="block text-xs text-mute">{hint}</span>}
        </span>
      )}
    </label>
  );
}

/**
 * The radio itself is visually hidden, so the label draws its checked, disabled and focused states
 * through the has- variants.
 */
const segmentLook = clsx(
  'relative flex min-h-7 min-w-0 cursor-pointer items-center justify-center gap-1.5 rounded-[inherit] border border-transparent px-3',
  'text-center text-xs font-semibold text-mute hover:text-ink has-disabled:cursor-default has-disabled:opacity-40',
  'has-checked:border-line has-checked:bg-surface has-checked:text-ink has-checked:shadow-sm',
  'has-focus-visible:outline-2 has-focus-visible:outline-accent',
);

interface SegmentedProps<Value extends string> {
  /** What is chosen here, for assistive technology. */
  label: string;
  value: Value;
  /**
   * NoInfer leaves value alone to fix the type, so an option outside it is a type error instead of
   * widening it.
   */
  onChange(value: NoInfer<Value>): void;
  options: readonly { value: NoInfer<Value>; label: ReactNode; disabled?: boolean }[];
  disabled?: boolean;
  className?: string;
}

/** One of a few choices that all stay in sight. */
export function Segmented<Value extends string>(props: SegmentedProps<Value>) {
  const { label, value, onChange, options, disabled, className } = props;
  // Radios that share a name form one group for the browser. A generated name keeps two of these
  // controls on one page from unchecking each other.
  const name = useId();
  return (
    <div
      role="radiogroup"
      aria-label={label}
      className={clsx('inline-flex max-w-full rounded-field border border-line bg-well p-0.5', className)}
    >
      {options.map((option) => (
        <label key={option.value} className={segmentLook}>
          <input
            type="radio"
            name={name}
            className="sr-only"
            checked={option.value === value}
            disabled={disabled || option.disabled}
            onChange={() => onChange(option.value)}
          />
          {option.label}
        </label>
      ))}
    </div>
  );
}
