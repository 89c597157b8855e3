import clsx from 'clsx';
import type { ComponentProps, ReactNode } from 'react';
import { type ButtonSize, type ButtonTone, buttonLook } from './looks';
import { Spinner } from './Spinner';

interface ButtonProps extends ComponentProps<'button'> {
  tone?: ButtonTone;
  size?: ButtonSize;
  /** An icon of 14 px before the label. */
  icon?: ReactNode;
  /** Work is under way: presses do nothing, the focus stays and the width too. */
  busy?: boolean;
}

export function Button({
  tone,
  size,
  icon,
  busy,
  type = 'button',
  className,
  onClick,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type={type}
      aria-busy={busy || undefined}
      aria-disabled={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick}
      className={clsx(buttonLook(tone, size), className)}
      {...rest}
    >
      {busy ? <Spinner className={icon ? 'size-3.5' : 'absolute left-[3px] size-2.5'} /> : icon}
      {children}
    </button>
  );
}
