/*
 * Lays out the theme groups as titled sections with a grid of large cards in each. It keeps no
 * selection of its own: `themeId` marks the chosen card, and a card's click goes straight to the
 * caller's `onSelect`.
 */
import type { Theme } from '#shared/shell/themes';
import { ThemeOptionCard } from './ThemeOptionCard';
import type { Point } from './theme';
import { GROUPS } from './themeGroups';

interface ThemeCollectionProps {
  /**
   * Compared with each theme's id; an id that no group contains leaves every card unpressed.
   */
  themeId: Theme['id'];
  onSelect(themeId: Theme['id'], origin: Point): void;
}

/** All themes as large cards, for the first-run wizard and the settings page. */
export function ThemeCollection({ themeId, onSelect }: ThemeCollectionProps) {
  return (
    <div className="grid gap-6">
      {GROUPS.map(({ label, icon: Icon, themes }) => (
        <section key={label} aria-label={`${label}テーマ`}>
          <div className="mb-3 flex items-center gap-2 text-sm">
            <Icon aria-hidden className="size-4 text-accent" />
            <h3>{label}</h3>
            <span className="ml-auto font-mono text-xs text-mute">06</span>
          </div>
          <div className="grid grid-cols-2 gap-4 xl:grid-cols-3">
            {themes.map((theme) => (
              <ThemeOptionCard key={theme.id} theme={theme} selected={theme.id === themeId} onSelect={onSelect} />
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
