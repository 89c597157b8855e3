import type { CSSProperties } from 'react';

/**
 * A colour of its own for a part of a diagram: `--tone`, with a shade in which words can be read on every theme
 * (`--tone-ink`), and one that holds white words (`--tone-fill`).
 */
export const toned = (color: string) =>
  ({
    '--tone': color,
    '--tone-ink': `light-dark(oklch(from ${color} min(l, 0.5) c h), oklch(from ${color} max(l, 0.8) c h))`,
    '--tone-fill': `oklch(from ${color} min(l, 0.58) c h)`,
  }) as CSSProperties;
