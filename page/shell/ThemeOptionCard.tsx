/*
 * Draws a theme as a large button with a preview on top and its name, reading, description and
 * kind below. A theme with artwork shows that picture under a sample panel, and one without shows
 * a miniature board. The theme's variables sit on the button itself, so the previews and the text
 * inherit them. Selection is the parent's: the card displays `selected` and reports clicks with
 * the theme's id.
 */
import clsx from 'clsx';
import { Check } from 'lucide-react';
import type { Theme } from '#shared/shell/themes';
import { type Point, revealOriginOf, themeVariables } from './theme';
import { THEME_ARTWORK } from './themeDesigns';

interface ThemeOptionCardProps {
  theme: Theme;
  selected: boolean;
  /** Also gets the card's centre, from where the theme is revealed. */
  onSelect(themeId: Theme['id'], origin: Point): void;
}

/** A theme to choose, drawn in that theme whatever the window has. */
export function ThemeOptionCard({ theme, selected, onSelect }: ThemeOptionCardProps) {
  // Artwork takes precedence over the scheme: a `dark` theme reads `DARK`, but `DESIGN` once it
  // has artwork.
  const kind = theme.artwork ? 'DESIGN' : theme.tokens.scheme.toUpperCase();
  // The inner span clips the preview to the rounded corners. The tick has to stay outside that
  // span, because it hangs over the button's edge and would be cut off. `colorScheme` comes after
  // the spread, so it wins over a value of the same name there.
  return (
    <button
      type="button"
      aria-pressed={selected}
      style={{ ...themeVariables(theme), colorScheme: theme.tokens.scheme }}
      onClick={(event) => onSelect(theme.id, revealOriginOf(event.currentTarget))}
      className={clsx(
        'theme-option theme-preview relative flex w-full cursor-pointer flex-col border-2 text-left',
        selected ? 'border-accent shadow-[0_0_22px_var(--glow)]' : 'border-line motion-safe:hover:-translate-y-0.5',
      )}
    >
      <span className="block overflow-hidden rounded-[inherit]">
        {theme.artwork ? <ArtworkPreview picture={THEME_ARTWORK[theme.artwork]} /> : <BoardPreview />}
        <span className="flex items-start gap-2 px-3.5 py-3">
          <span className="min-w-0 flex-1">
            <span className="flex items-baseline gap-2">
              <span className="shrink-0 text-sm font-bold">{theme.name}</span>
              <span className="truncate text-xs text-mute">{theme.reading}</span>
            </span>
            <span className="mt-0.5 block text-xs text-mute">{theme.description}</span>
          </span>
          <span className={clsx('pt-0.5 text-xs font-bold tracking-wider', selected ? 'text-accent' : 'text-mute')}>
            {kind}
          </span>
        </span>
      </span>
      {selected && (
        <span className="absolute -top-2 -right-2 flex size-6 items-center justify-center rounded-full bg-accent text-on-accent">
          <Check aria-hidden className="size-3.5" strokeWidth={3} />
        </span>
      )}
    </button>
  );
}

/**
 * The picture fills a fixed height and is cropped from the bottom, as it is anchored to the top.
 * It is hidden from screen readers together with the sample text, so neither becomes part of the
 * button's name.
 */
function ArtworkPreview({ picture }: { picture: string }) {
  return (
    <span aria-hidden className="relative block h-[154px]">
      <img src={picture} alt="" loading="lazy" className="size-full object-cover object-top" />
      <span className="theme-art-sample absolute inset-x-4 bottom-3 flex items-center gap-3 px-3.5 py-2">
        <span className="min-w-0 flex-1">
          <span className="theme-art-sample-title block truncate text-xs">今日のアイデア</span>
          <span className="mt-1.5 block h-1 w-16 rounded-full bg-mute opacity-50" />
        </span>
        <span className="theme-preview-action px-3 py-1 text-xs">はじめる</span>
      </span>
    </span>
  );
}

/** How many cards each column of the miniature board has. */
const COLUMNS = [2, 3, 2];

/**
 * Each number in `COLUMNS` becomes one column with that many cards, so `[2, 3, 2]` draws seven.
 * The indexes can serve as keys because the list is constant.
 */
function BoardPreview() {
  return (
    <span aria-hidden className="theme-preview-board grid h-[104px] grid-cols-3 gap-2 border-b border-line p-3">
      {COLUMNS.map((cards, column) => {
        // The middle column gets the accent bar, and its first card an accent edge, so that the
        // preview shows the theme's accent in use.
        const isMiddle = column === 1;
        return (
          <span key={column} className="flex flex-col gap-1.5">
            <span className={clsx('h-1 w-8 rounded-full', isMiddle ? 'bg-accent' : 'bg-mute opacity-50')} />
            {Array.from({ length: cards }, (_, card) => (
              <span
                key={card}
                className={clsx('theme-preview-card h-4.5', isMiddle && card === 0 && 'border-l-2! border-l-accent!')}
              />
            ))}
          </span>
        );
      })}
    </span>
  );
}
