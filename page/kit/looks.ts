import clsx from 'clsx';

/** What a colour says. A word or a shape always says it too. */
export type Tone = 'neutral' | 'accent' | 'danger' | 'warning' | 'success' | 'info';

/** A tinted ground with ink that reads on it. */
export const toneTint: Record<Tone, string> = {
  neutral: 'border-line bg-hover text-ink',
  accent: 'border-accent/35 bg-accent/10 text-ink',
  danger: 'border-danger/35 bg-danger/10 text-danger',
  warning: 'border-warning/35 bg-warning/10 text-warning',
  success: 'border-success/35 bg-success/10 text-success',
  info: 'border-info/35 bg-info/10 text-info',
};

export const toneFill: Record<Tone, string> = {
  neutral: 'bg-mute',
  accent: 'bg-accent',
  danger: 'bg-danger',
  warning: 'bg-warning',
  success: 'bg-success',
  info: 'bg-info',
};

const pressable =
  'cursor-pointer select-none transition-[scale,opacity] duration-150 ease-out not-aria-disabled:active:scale-[0.97] ' +
  'disabled:cursor-default disabled:opacity-40 aria-disabled:cursor-default';

const buttonTones = {
  /** The usual button. */
  plain:
    'rounded-control border-line bg-surface text-ink shadow-control enabled:hover:border-accent enabled:hover:text-accent',
  /** The one thing that a screen is for. */
  accent:
    'rounded-accent border-transparent bg-accent text-on-accent shadow-accent enabled:hover:bg-accent-strong enabled:hover:text-on-accent',
  /** A choice that should not draw the eye. */
  quiet: 'rounded-control border-transparent text-mute enabled:hover:bg-hover enabled:hover:text-ink',
  /** What reaches real customers. */
  warning: 'rounded-accent border-transparent bg-warning-fill text-white shadow-accent enabled:hover:brightness-110',
  /** What cannot be taken back. */
  danger: 'rounded-accent border-transparent bg-danger-fill text-white shadow-accent enabled:hover:brightness-110',
};
export type ButtonTone = keyof typeof buttonTones;

const buttonSizes = { small: 'h-7 px-3.5 text-xs', medium: 'h-8 px-4 text-sm' };
export type ButtonSize = keyof typeof buttonSizes;

export const buttonLook = (tone: ButtonTone = 'plain', size: ButtonSize = 'medium') =>
  clsx(
    'relative inline-flex shrink-0 items-center justify-center gap-1.5 border font-semibold whitespace-nowrap',
    pressable,
    buttonTones[tone],
    buttonSizes[size],
  );

export const iconButtonLook = clsx(
  'inline-flex shrink-0 items-center justify-center rounded-lg text-mute',
  'enabled:hover:bg-hover enabled:hover:text-ink aria-expanded:bg-hover aria-expanded:text-ink',
  'aria-pressed:bg-accent/12 aria-pressed:text-accent',
  pressable,
);

export const fieldLook = clsx(
  'kit-field min-w-0 rounded-field border border-line bg-field px-3 text-sm text-ink outline-none placeholder:text-mute',
  'focus:border-accent focus:ring-3 focus:ring-glow disabled:opacity-40',
  'aria-invalid:border-danger aria-invalid:focus:ring-danger/20',
);

/** Menus, popovers and dialogs. */
export const floatingLook = 'floating border-line bg-surface text-ink outline-none';
