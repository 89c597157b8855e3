import clsx from 'clsx';
import {
  type ComponentProps,
  createContext,
  type FocusEvent,
  type ReactNode,
  use,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import { fieldLook } from './looks';

interface FieldContext {
  id: string;
  'aria-describedby'?: string;
  'aria-invalid'?: true;
}
/** Ties the control inside a `Field` to its label, hint and error. */
const FieldContext = createContext<FieldContext | undefined>(undefined);

interface FieldProps {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  className?: string;
  /** One `TextField`, `TextArea` or `Select`. */
  children: ReactNode;
}

export function Field({ label, hint, error, className, children }: FieldProps) {
  const id = useId();
  const note = error || hint;
  return (
    <div className={clsx('flex min-w-0 flex-col gap-1.5', className)}>
      <label htmlFor={id} className="text-xs font-semibold text-mute">
        {label}
      </label>
      <FieldContext
        value={{ id, 'aria-describedby': note ? `${id}-note` : undefined, 'aria-invalid': error ? true : undefined }}
      >
        {children}
      </FieldContext>
      {note && (
        <p
          id={`${id}-note`}
          role={error ? 'alert' : undefined}
          className={clsx('text-xs', error ? 'text-danger' : 'text-mute')}
        >
          {note}
        </p>
      )}
    </div>
  );
}

/** The controls of a form, out of reach while it works. The browser takes the focus from them, so they give it back. */
export function Fields({ busy, ...rest }: ComponentProps<'fieldset'> & { busy: boolean }) {
  const focused = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (!busy && document.activeElement === document.body) focused.current?.focus();
  }, [busy]);
  // Some browsers take the focus as soon as the controls are out of reach: too early to ask who had it.
  const remember = ({ target }: FocusEvent<HTMLElement>) => {
    focused.current = target;
  };
  return <fieldset disabled={busy} onFocus={remember} {...rest} />;
}

export function TextField({ className, ...rest }: ComponentProps<'input'>) {
  return <input type="text" {...use(FieldContext)} className={clsx(fieldLook, className)} {...rest} />;
}

interface TextAreaProps extends ComponentProps<'textarea'> {
  /** Grows with its text, from `rows` lines on. */
  grow?: boolean;
}

export function TextArea({ grow, rows = 3, className, ...rest }: TextAreaProps) {
  return (
    <textarea
      {...use(FieldContext)}
      rows={rows}
      // Growing fields take their height from the text alone, down to a single line.
      style={grow ? { fieldSizing: 'content', minHeight: `calc(${rows}lh + 18px)` } : undefined}
      className={clsx(fieldLook, 'block resize-y rounded-text-area py-2 leading-relaxed', className)}
      {...rest}
    />
  );
}

/** Takes `<option>`s, like the element that it is. */
export function Select({ className, ...rest }: ComponentProps<'select'>) {
  return <select {...use(FieldContext)} className={clsx(fieldLook, 'kit-select', className)} {...rest} />;
}
