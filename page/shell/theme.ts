import { createLatest } from '#shared/lib/async';
import { getTheme, THEMES, type Theme } from '#shared/shell/themes';
import { THEME_ARTWORK, THEME_DESIGNS } from './themeDesigns';

export { DEFAULT_THEME_ID, getTheme } from '#shared/shell/themes';
export const STANDARD_THEMES = THEMES.filter((theme) => !theme.artwork);
export const DESIGN_THEMES = THEMES.filter((theme) => theme.artwork);

/** A point in window pixels. */
export interface Point {
  x: number;
  y: number;
}

/** A miniature is drawn at about a third of the real size; its corners keep their shape. */
const PREVIEW_SCALE = 0.3;
const previewRadius = (radius: string): string =>
  radius
    .split(' ')
    .map((length) => `${Number((Number.parseFloat(length) * PREVIEW_SCALE).toFixed(2))}px`)
    .join(' ');

/** Every theme gives all of them, so applying one leaves nothing of the theme before. */
export function themeVariables(theme: Theme): Record<`--${string}`, string> {
  const { tokens, artwork } = theme;
  const design = THEME_DESIGNS[theme.id];
  return {
    '--bg': tokens.bg,
    '--bg-deep': tokens.bgDeep,
    '--surface': tokens.surface,
    '--surface-raised': tokens.surfaceRaised,
    '--border': tokens.border,
    '--text': tokens.text,
    '--text-muted': tokens.textMuted,
    '--accent': tokens.accent,
    '--accent-text': tokens.accentText,
    '--glow': tokens.glow,
    '--canvas-image': artwork ? `url("${THEME_ARTWORK[artwork]}")` : design.canvasImage,
    '--canvas-size': artwork ? 'cover' : design.canvasSize,
    '--canvas-position': artwork ? 'center top' : '0% 0%',
    '--canvas-repeat': artwork ? 'no-repeat' : 'repeat',
    '--card-image': design.cardImage,
    '--card-radius': design.cardRadius,
    '--panel-radius': design.panelRadius,
    '--card-shadow': design.cardShadow,
    '--panel-shadow': design.panelShadow,
    '--chrome-image': design.chromeImage,
    '--preview-card-radius': previewRadius(design.cardRadius),
    '--preview-panel-radius': previewRadius(design.panelRadius),
    '--theme-border-width': design.borderWidth ?? '1px',
    '--theme-heading-font': design.headingFont ?? "'Hiragino Sans', 'BIZ UDPGothic', 'Yu Gothic UI', sans-serif",
    '--theme-heading-weight': design.headingWeight ?? '700',
    '--theme-heading-tracking': design.headingTracking ?? 'normal',
    '--theme-heading-image':
      design.headingImage ??
      'linear-gradient(color-mix(in srgb, var(--surface-raised) 75%, var(--bg-deep)), color-mix(in srgb, var(--surface-raised) 75%, var(--bg-deep)))',
    '--theme-button-radius': design.buttonRadius ?? '8px',
    '--theme-card-padding': design.cardPadding ?? '14px',
    '--theme-title-size': design.titleSize ?? '13px',
    '--theme-button-shadow': design.buttonShadow ?? 'none',
    '--theme-column-surface': design.columnSurface ?? 'color-mix(in srgb, var(--bg-deep) 85%, transparent)',
  };
}

const pageRoot = () => document.documentElement;

export function applyTheme(id: string): void {
  const theme = getTheme(id);
  const root = pageRoot();
  for (const [name, value] of Object.entries(themeVariables(theme))) root.style.setProperty(name, value);
  root.dataset.theme = theme.id;
  if (theme.artwork) root.dataset.designTheme = theme.artwork;
  else delete root.dataset.designTheme;
  root.style.colorScheme = theme.tokens.scheme;
}

const prefersReducedMotion = (): boolean =>
  typeof window.matchMedia === 'function' && window.matchMedia('(prefers-reduced-motion: reduce)').matches;

export function revealOriginOf(element: Element): Point {
  const box = element.getBoundingClientRect();
  return { x: box.left + box.width / 2, y: box.top + box.height / 2 };
}

/** From the point to the farthest corner of the window. */
function revealRadius({ x, y }: Point): number {
  return Math.ceil(Math.hypot(Math.max(x, window.innerWidth - x), Math.max(y, window.innerHeight - y)));
}

function setRevealOrigin(origin: Point): void {
  const { style } = pageRoot();
  style.setProperty('--theme-reveal-x', `${origin.x}px`);
  style.setProperty('--theme-reveal-y', `${origin.y}px`);
  style.setProperty('--theme-reveal-r', `${revealRadius(origin)}px`);
}

/** The style sheet draws the growing circle while the root carries this marker. */
const THEME_REVEAL_TRANSITION = 'reveal';
const reveals = createLatest();

/**
 * While the circle grows, the browser gives every press to the page's root in place of what lies under the pointer.
 * So a press ends the reveal, and its click goes where it was meant.
 */
function passPresses(reveal: ViewTransition): () => void {
  const listening = new AbortController();
  const passClick = (click: MouseEvent) => {
    if (click.target !== pageRoot()) return;
    click.stopImmediatePropagation();
    document.elementFromPoint(click.clientX, click.clientY)?.dispatchEvent(new MouseEvent('click', click));
  };
  const endEarly = (press: Event) => {
    press.preventDefault();
    press.stopImmediatePropagation();
    reveal.skipTransition();
    window.addEventListener('click', passClick, { capture: true, once: true });
  };
  window.addEventListener('pointerdown', endEarly, { capture: true, signal: listening.signal });
  return () => listening.abort();
}

/** Shows the theme in a circle that grows from the given point. Completes when the theme is in force. */
export async function applyThemeAnimated(id: string, origin?: Point): Promise<void> {
  const theme = getTheme(id);
  const root = pageRoot();
  if (root.dataset.theme === theme.id) return;
  if (typeof document.startViewTransition !== 'function' || prefersReducedMotion()) {
    applyTheme(theme.id);
    return;
  }
  setRevealOrigin(origin ?? { x: window.innerWidth / 2, y: window.innerHeight / 2 });
  root.dataset.themeTransition = THEME_REVEAL_TRANSITION;
  // A second choice cuts the first reveal short; the marker then belongs to the second.
  const isLatest = reveals.begin();
  let stopPassing = () => {};
  const endReveal = () => {
    stopPassing();
    if (isLatest()) delete root.dataset.themeTransition;
  };
  try {
    const transition = document.startViewTransition(() => applyTheme(theme.id));
    stopPassing = passPresses(transition);
    transition.finished.then(endReveal, endReveal);
    transition.ready.catch(() => {});
    await transition.updateCallbackDone;
  } catch {
    endReveal();
    applyTheme(theme.id);
  }
}
