/*
 * Draws a button that shows only an icon, with one label serving as both its accessible name and,
 * unless a separate text is given, its tooltip.
 */
import clsx from 'clsx';
import type { ComponentProps, ReactElement } from 'react';
import { iconButtonLook } from './looks';
import { Spinner } from './Spinner';
import { Tooltip } from './Tooltip';

/**
 * Both are left out because the remaining props are spread last: an `aria-label` among them would
 * replace `label`.
 */
interface IconButtonProps extends Omit<ComponentProps<'button'>, 'aria-label' | 'title'> {
  /** The accessible name, shown as the tooltip. */
  label: string;
  /** More than the name for the tooltip, such as a key. */
  tooltip?: string;
  tooltipSide?: 'top' | 'right' | 'bottom' | 'left';
  size?: 'small' | 'medium';
  /**
   * Swaps the icon for a spinner and drops `onClick`, but sets `aria-disabled` rather than
   * `disabled`, so the button can keep the focus.
   */
  busy?: boolean;
  /** The icon, 16 px. */
  children: ReactElement;
}

export function IconButton({
  label,
  tooltip = label,
  tooltipSide,
  size = 'small',
  busy,
  type = 'button',
  className,
  onClick,
  children,
  ...rest
}: IconButtonProps) {
  return (
    <Tooltip text={tooltip} side={tooltipSide}>
      <button
        type={type}
        aria-label={label}
        aria-busy={busy || undefined}
        aria-disabled={busy || undefined}
        onClick={busy ? undefined : onClick}
        className={clsx(iconButtonLook, size === 'small' ? 'size-7' : 'size-8', className)}
        {...rest}
      >
        {busy ? <Spinner /> : children}
      </button>
    </Tooltip>
  );
}
