/*
 * Builds two lookup tables: one with the style values that shape each theme, and one with the
 * addresses of the illustrations that some themes have. Small helpers put together CSS colour
 * mixes and gradients as plain strings, so no colour is worked out here and the browser resolves
 * the variables where a value is applied. Two base designs, the second built on the first, are
 * spread into the entries, and each entry then overrides what differs. The spread has to stay
 * first in an entry, because a later key wins.
 */
import type { ThemeArtwork, ThemeId } from '#shared/shell/themes';

/**
 * How a theme shapes things, beside its colours. All are style values; `var(--accent)` and the like
 * mean the theme in force where they are drawn, so a miniature shows its own theme's design.
 */
interface ThemeDesign {
  /** Drawn over the background colour. A theme with an illustration shows that instead. */
  canvasImage: string;
  /**
   * One size for each layer of `canvasImage`, in the same order. In mint, "22px 22px, auto" tiles
   * the dots and leaves the gradient under them at its full extent.
   */
  canvasSize: string;
  cardImage: string;
  /** One length, or one for each corner. */
  cardRadius: string;
  /**
   * Takes the same forms as `cardRadius` and is nowhere smaller than it in the table below.
   */
  panelRadius: string;
  /**
   * A list of shadows, the first one drawn on top. A theme without any gives NO_SHADOW, so that
   * the value can still be joined with others.
   */
  cardShadow: string;
  panelShadow: string;
  chromeImage: string;
  /**
   * From here on the fields are optional and neither base design sets them. Where a theme leaves
   * one out it is undefined, and whoever applies the design has to supply the usual value.
   */
  borderWidth?: string;
  headingFont?: string;
  headingWeight?: string;
  /**
   * Given in em, so the spacing grows with the heading's font size. A negative value draws the
   * letters together.
   */
  headingTracking?: string;
  headingImage?: string;
  buttonRadius?: string;
  buttonShadow?: string;
  /**
   * A colour, not an image. The themes that set it keep it slightly see-through, from 78% opaque
   * in aurora to 94% in bauhaus.
   */
  columnSurface?: string;
  cardPadding?: string;
  titleSize?: string;
}

/**
 * `percent` is the share of `color`, and `rest` fills what remains. With the default rest the
 * result is the same colour made fainter: a percentage of 6 gives the colour at 6% opacity. With
 * another colour as rest it is a blend, such as 60% raised surface and 40% surface in `soft`.
 */
const mix = (color: string, percent: number, rest = 'transparent') =>
  `color-mix(in srgb, ${color} ${percent}%, ${rest})`;
/**
 * Follows the theme's text colour, so one percentage serves themes with dark text and themes with
 * light text.
 */
const text = (percent: number) => mix('var(--text)', percent);
const accent = (percent: number) => mix('var(--accent)', percent);
/**
 * A linear gradient without a direction runs from top to bottom.
 */
const down = (from: string, to: string) => `linear-gradient(${from}, ${to})`;
/**
 * The arguments go in unchanged, so each may carry a stop after its colour: "var(--surface) 60%"
 * as the end finishes the blend at 60% of the way and leaves the remainder plain surface.
 */
const diagonal = (from: string, to: string) => `linear-gradient(135deg, ${from}, ${to})`;
/**
 * A gradient between two equal colours. CSS does not accept a bare colour where an image is
 * expected, so this is how an image field gets an even fill.
 */
const plain = (color: string) => down(color, color);
/**
 * One line along the top edge of a tile and one along its left edge. It becomes a grid only when
 * the tile is small and repeats, so it needs a `canvasSize` such as "32px 32px", which then
 * applies to both layers. With "auto" there would be just two lines at the edges of the canvas.
 */
const grid = (color: string) =>
  `linear-gradient(${color} 1px, transparent 1px), linear-gradient(90deg, ${color} 1px, transparent 1px)`;
/**
 * The accent is strongest at `place` and gone at `reach`, which is measured towards the farthest
 * corner. With '100% 0%', 10 and '45%' it starts at 10% in the top right corner and ends 45% of
 * the way.
 */
const glowAt = (place: string, percent: number, reach: string) =>
  `radial-gradient(circle at ${place}, ${accent(percent)}, transparent ${reach})`;

/**
 * Fills its whole area, so in a list of images it belongs last: earlier layers are drawn on top,
 * and a layer listed after it would be covered.
 */
const BACKGROUND = diagonal('var(--bg)', 'var(--bg-deep)');
/** A shadow without colour can stand in a list of shadows, where "none" cannot. */
const NO_SHADOW = '0 0 transparent';

/**
 * Sets every required field, so an entry that spreads it needs to name only its differences. A
 * change here also reaches `soft`, but only through `canvasSize`, the one field that `soft` does
 * not override.
 */
const flat: ThemeDesign = {
  canvasImage: 'none',
  canvasSize: 'auto',
  cardImage: 'none',
  cardRadius: '10px',
  panelRadius: '14px',
  cardShadow: `0 1px 3px ${text(6)}`,
  panelShadow: `0 6px 24px ${text(5)}`,
  chromeImage: 'none',
};

/**
 * The shadows are tinted with the accent, and the inset white line lights the card's upper edge.
 */
const soft: ThemeDesign = {
  ...flat,
  canvasImage: `${glowAt('100% 0%', 10, '45%')}, ${BACKGROUND}`,
  cardImage: diagonal(mix('var(--surface-raised)', 60, 'var(--surface)'), 'var(--surface) 60%'),
  cardRadius: '18px',
  panelRadius: '24px',
  cardShadow: `0 4px 14px ${accent(10)}, inset 0 1px 0 rgba(255, 255, 255, 0.12)`,
  panelShadow: `0 10px 34px ${accent(9)}`,
  chromeImage: down('var(--surface)', 'var(--bg-deep)'),
};

/**
 * The themes with an illustration leave `canvasImage` to their base, since the illustration takes
 * its place. The order inside a shadow list matters: in ivory the first shadow is 1px smaller on
 * each side and lies on top of the second, so the border colour shows only as a thin outline, like
 * a sheet lying underneath.
 */
export const THEME_DESIGNS: Readonly<Record<ThemeId, ThemeDesign>> = {
  light: {
    ...flat,
    canvasImage: BACKGROUND,
    cardRadius: '14px',
    panelRadius: '18px',
    chromeImage: down('var(--surface)', 'var(--bg)'),
  },
  gray: {
    ...flat,
    canvasImage: grid(text(4)),
    canvasSize: '32px 32px',
    cardRadius: '6px',
    panelRadius: '8px',
    cardShadow: '0 2px 0 var(--border)',
    panelShadow: '0 3px 0 var(--border)',
  },
  ivory: {
    ...flat,
    canvasImage: `repeating-linear-gradient(transparent 0 5px, ${accent(4)} 5px 6px)`,
    cardImage: diagonal('var(--surface) 40%', 'var(--surface-raised)'),
    cardRadius: '5px',
    panelRadius: '8px',
    cardShadow: '3px 3px 0 -1px var(--bg-deep), 3px 3px 0 0 var(--border)',
    panelShadow: '5px 5px 0 -1px var(--bg-deep), 5px 5px 0 0 var(--border)',
    chromeImage: 'linear-gradient(90deg, var(--bg-deep), var(--surface))',
  },
  rose: {
    ...soft,
    canvasImage: `${glowAt('0% 0%', 12, '42%')}, ${glowAt('100% 100%', 10, '42%')}`,
    cardRadius: '20px',
    panelRadius: '26px',
  },
  mint: {
    ...soft,
    canvasImage: `radial-gradient(circle at center, ${accent(22)} 1px, transparent 1.5px), ${BACKGROUND}`,
    canvasSize: '22px 22px, auto',
    cardRadius: '12px',
    panelRadius: '18px',
  },
  lavender: {
    ...soft,
    canvasImage: `${diagonal(accent(12), 'transparent 50%')}, ${down('var(--bg-deep)', 'var(--bg)')}`,
    cardRadius: '16px',
    panelRadius: '22px',
  },
  dark: {
    ...flat,
    canvasImage: BACKGROUND,
    cardImage: down('var(--surface-raised)', 'var(--surface)'),
    cardShadow: 'inset 0 1px 0 rgba(255, 255, 255, 0.06), 0 3px 10px rgba(0, 0, 0, 0.22)',
    panelShadow: '0 10px 30px rgba(0, 0, 0, 0.2)',
  },
  midnight: {
    ...flat,
    cardRadius: '4px',
    panelRadius: '6px',
    cardShadow: NO_SHADOW,
    panelShadow: NO_SHADOW,
  },
  slate: {
    ...flat,
    canvasImage: grid(accent(5)),
    canvasSize: '40px 40px',
    cardImage: diagonal('var(--surface-raised)', 'var(--surface) 70%'),
    cardRadius: '8px',
    panelRadius: '12px',
    cardShadow: '0 2px 0 var(--bg-deep)',
    panelShadow: '0 3px 0 var(--bg-deep)',
    chromeImage: down('var(--surface)', 'var(--bg-deep)'),
  },
  ocean: {
    ...soft,
    canvasImage: [
      glowAt('100% 0%', 16, '40%'),
      `repeating-radial-gradient(circle at 100% -20%, transparent 0 88px, ${accent(7)} 89px 90px)`,
      down('var(--bg)', 'var(--bg-deep)'),
    ].join(', '),
    cardImage: diagonal(accent(9), `${accent(2)} 65%`),
    cardShadow: `inset 0 1px 0 ${accent(26)}, 0 4px 16px rgba(0, 0, 0, 0.25)`,
    panelShadow: `inset 0 1px 0 ${accent(18)}, 0 12px 36px rgba(0, 0, 0, 0.28)`,
  },
  forest: {
    ...soft,
    canvasImage: `${glowAt('0% 0%', 14, '45%')}, ${BACKGROUND}`,
    cardRadius: '14px',
    panelRadius: '20px',
    cardShadow: `inset 0 1px 0 ${accent(20)}, 0 4px 14px rgba(0, 0, 0, 0.2)`,
    panelShadow: '0 12px 34px rgba(0, 0, 0, 0.24)',
  },
  mocha: {
    ...flat,
    canvasImage: `repeating-linear-gradient(90deg, transparent 0 7px, ${accent(3)} 7px 8px), ${BACKGROUND}`,
    cardImage: down('var(--surface-raised)', 'var(--surface)'),
    cardRadius: '10px',
    panelRadius: '14px',
    cardShadow: `inset 0 1px 0 ${accent(22)}, 0 2px 0 var(--bg-deep)`,
    panelShadow: `inset 0 1px 0 ${accent(16)}, 0 3px 0 var(--bg-deep)`,
    chromeImage: down('var(--surface)', 'var(--bg-deep)'),
  },
  pop: {
    ...flat,
    cardRadius: '12px',
    panelRadius: '16px',
    borderWidth: '2px',
    cardShadow: '4px 4px 0 var(--border)',
    panelShadow: '6px 6px 0 var(--border)',
    headingWeight: '900',
    headingTracking: '-0.025em',
    headingImage: 'linear-gradient(100deg, #ffe08a, #fff0bf)',
    chromeImage: 'linear-gradient(100deg, #ffdf85, #fff0bf)',
    buttonRadius: '8px',
    buttonShadow: '3px 3px 0 var(--border)',
    columnSurface: mix('var(--bg-deep)', 90),
  },
  editorial: {
    ...flat,
    cardRadius: '0px',
    panelRadius: '0px',
    cardShadow: '0 1px 0 var(--border)',
    panelShadow: '0 1px 0 var(--border)',
    headingFont: "'Hiragino Mincho ProN', 'Yu Mincho', 'BIZ UDPMincho', 'Noto Serif CJK JP', serif",
    headingWeight: '600',
    headingTracking: '0.045em',
    headingImage: plain('var(--surface)'),
    buttonRadius: '0px',
    buttonShadow: 'none',
    chromeImage: plain('var(--surface)'),
    cardPadding: '18px',
    titleSize: '14px',
  },
  bauhaus: {
    ...flat,
    cardRadius: '0px 28px 0px 0px',
    panelRadius: '0px 36px 0px 0px',
    borderWidth: '2px',
    cardImage: plain('var(--surface)'),
    cardShadow: '5px 5px 0 var(--border)',
    panelShadow: '7px 7px 0 var(--border)',
    headingWeight: '900',
    headingTracking: '-0.025em',
    headingImage: 'linear-gradient(90deg, #ffd166, #ffe09c)',
    buttonRadius: '0px 14px 0px 0px',
    buttonShadow: '3px 3px 0 var(--text)',
    chromeImage: 'linear-gradient(90deg, #ffe09c, #fff3d6)',
    cardPadding: '16px',
    titleSize: '14px',
    columnSurface: mix('var(--bg)', 94),
  },
  clay: {
    ...soft,
    cardRadius: '24px',
    panelRadius: '32px',
    cardImage: 'linear-gradient(145deg, #fbfdfe, #ebf1f4)',
    cardShadow: 'inset 0 1px 0 #ffffff, 5px 6px 14px rgba(70, 96, 112, 0.2), -4px -4px 10px rgba(255, 255, 255, 0.75)',
    panelShadow: 'inset 0 1px 0 #ffffff, 9px 12px 28px rgba(70, 96, 112, 0.2), -7px -7px 18px rgba(255, 255, 255, 0.7)',
    headingFont:
      "'Hiragino Maru Gothic ProN', 'Zen Maru Gothic', 'M PLUS Rounded 1c', 'BIZ UDPGothic', 'Yu Gothic UI', sans-serif",
    headingTracking: '0.015em',
    headingImage: 'linear-gradient(145deg, #f4f8fa, #e3ebef)',
    buttonRadius: '999px',
    buttonShadow: 'inset 0 1px 0 rgba(255, 255, 255, 0.35), 3px 4px 9px rgba(70, 96, 112, 0.28)',
    chromeImage: 'linear-gradient(#f1f6f8, #dfe8ed)',
    cardPadding: '17px',
    titleSize: '13px',
  },
  noir: {
    ...flat,
    cardRadius: '8px',
    panelRadius: '12px',
    cardImage: 'linear-gradient(145deg, #222529, #17191c)',
    cardShadow: 'inset 0 1px 0 rgba(255, 255, 255, 0.06), 0 4px 14px rgba(0, 0, 0, 0.4)',
    panelShadow: 'inset 0 1px 0 rgba(255, 255, 255, 0.05), 0 14px 38px rgba(0, 0, 0, 0.45)',
    headingFont: "'Helvetica Neue', 'Hiragino Sans', 'BIZ UDPGothic', 'Yu Gothic UI', 'Noto Sans CJK JP', sans-serif",
    headingWeight: '600',
    headingTracking: '-0.015em',
    headingImage: 'linear-gradient(#1d2023, #15171a)',
    chromeImage: 'linear-gradient(#141619, #0c0d0f)',
    buttonRadius: '6px',
    buttonShadow: 'none',
    columnSurface: 'rgba(9, 10, 12, 0.92)',
    cardPadding: '14px',
    titleSize: '13px',
  },
  aurora: {
    ...soft,
    cardRadius: '16px',
    panelRadius: '22px',
    cardImage: 'linear-gradient(140deg, #1b525a, #103b43 65%)',
    cardShadow:
      'inset 0 1px 0 rgba(214, 255, 247, 0.22), inset 1px 0 0 rgba(214, 255, 247, 0.1), 0 6px 18px rgba(1, 18, 25, 0.4)',
    panelShadow:
      'inset 0 1px 0 rgba(214, 255, 247, 0.18), inset 1px 0 0 rgba(214, 255, 247, 0.08), 0 16px 44px rgba(1, 18, 25, 0.45)',
    headingFont:
      "'Avenir Next', 'Century Gothic', 'Hiragino Sans', 'BIZ UDPGothic', 'Yu Gothic UI', 'Noto Sans CJK JP', sans-serif",
    headingWeight: '600',
    headingTracking: '0.02em',
    headingImage: 'linear-gradient(100deg, #1d565e, #123f48)',
    chromeImage: 'linear-gradient(100deg, #0b3039, #11424b)',
    buttonRadius: '10px',
    buttonShadow: '0 3px 16px var(--glow)',
    columnSurface: 'rgba(5, 33, 42, 0.78)',
    cardPadding: '16px',
    titleSize: '13px',
  },
};

/**
 * Each path is resolved against this module, not against the page. Bundlers recognise an asset by
 * this form with a literal path, so the paths are written out and not put together from the keys.
 */
export const THEME_ARTWORK: Readonly<Record<ThemeArtwork, string>> = {
  pop: new URL('../../assets/pop.png', import.meta.url).href,
  editorial: new URL('../../assets/editorial.png', import.meta.url).href,
  bauhaus: new URL('../../assets/bauhaus.png', import.meta.url).href,
  clay: new URL('../../assets/clay.png', import.meta.url).href,
  noir: new URL('../../assets/noir.png', import.meta.url).href,
  aurora: new URL('../../assets/aurora.png', import.meta.url).href,
};
