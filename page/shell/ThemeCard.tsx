/*
 * Draws one theme as a compact button: a miniature board with the theme's name and reading below
 * it. The card holds no state. `selected` comes from the parent and sets the border, the tick and
 * `aria-pressed`, while a click hands the parent the point from which to reveal the theme. The
 * parent has to apply the theme and pass the new `selected` back.
 */
import clsx from 'clsx';
import { Check } from 'lucide-react';
import type { Theme } from '#shared/shell/themes';
import { type Point, revealOriginOf, themeVariables } from './theme';

interface ThemeCardProps {
  theme: Theme;
  selected: boolean;
  /** Gets the card's centre, from where the theme is revealed. */
  onSelect(origin: Point): void;
}

/** A theme as a small swatch, drawn in its own colours and shapes. */
export function ThemeCard({ theme, selected, onSelect }: ThemeCardProps) {
  // The theme's variables are set on the swatch and not on the button, so the name and reading
  // below keep the window's own colours. The click measures `currentTarget`, which is the whole
  // button even when the pointer hits a span inside it.
  return (
    <button
      type="button"
      title={theme.description}
      aria-pressed={selected}
      onClick={(event) => onSelect(revealOriginOf(event.currentTarget))}
      className="theme-option block min-w-0 cursor-pointer text-left"
    >
      <span
        style={themeVariables(theme)}
        className={clsx(
          'theme-preview-board relative block h-14 overflow-hidden rounded-(--preview-panel-radius) border',
          selected ? 'border-accent ring-2 ring-accent/45' : 'border-line',
        )}
      >
        <span className="theme-chrome absolute inset-y-0 left-0 w-3" />
        <span className="theme-preview-card absolute top-2 right-2 left-5 flex flex-col gap-1 p-1.5">
          <span className="h-1 w-7 rounded-full bg-accent" />
          <span className="h-[3px] w-11 max-w-full rounded-full bg-ink opacity-75" />
          <span className="h-[3px] w-8 rounded-full bg-mute opacity-60" />
        </span>
        {selected && (
          <span className="absolute right-1 bottom-1 flex size-4 items-center justify-center rounded-full bg-accent text-on-accent">
            <Check aria-hidden className="size-2.5" strokeWidth={3.5} />
          </span>
        )}
      </span>
      {/* A reading that finds no room wraps into a line that nobody sees. */}
      <span className="mt-1 flex h-[1.5em] flex-wrap items-baseline gap-x-1 overflow-clip text-xs whitespace-nowrap">
        <span className={selected ? 'font-bold text-ink' : 'font-medium text-mute'}>{theme.name}</span>
        <span className="text-[9px] text-mute opacity-80">{theme.reading}</span>
      </span>
    </button>
  );
}
