/*
 * Offers the themes in a popover opened from a button that names the current one. A click on a
 * card goes through `choose`, which applies the theme to the window and then stores it in the
 * settings. The pressed card and the button's label follow the `settings` prop, not the click, so
 * they change when the parent passes new settings.
 */
import { Palette } from 'lucide-react';
import type { AppSettings } from '#shared/core/settings';
import type { Theme } from '#shared/shell/themes';
import { Popover } from '../kit';
import { useSettingsStore } from './settingsStore';
import { ThemeCard } from './ThemeCard';
import { applyThemeAnimated, getTheme, type Point } from './theme';
import { GROUPS } from './themeGroups';

/** Shows the theme at once and then saves it. A failed save is not worth a message: the look stands. */
async function choose(themeId: Theme['id'], origin: Point): Promise<void> {
  // Saving waits for this promise. Were it to reject, the error would leave `choose` and nothing
  // would be saved.
  await applyThemeAnimated(themeId, origin);
  // The catch covers the save alone and keeps a failure from becoming an unhandled rejection,
  // since the card's click handler does not wait for the promise.
  await useSettingsStore
    .getState()
    .change({ themeId })
    .catch(() => {});
}

/** The status bar's switch between the themes. It stays open, to try one after the other. */
export function ThemePicker({ settings }: { settings: Pick<AppSettings, 'themeId'> }) {
  const current = getTheme(settings.themeId);
  // `firstFocus` relies on the `aria-pressed` that `ThemeCard` sets, so that the keyboard starts
  // at the current theme. The popover is placed by a fixed, empty span in the window's corner and
  // not by the button, whose width varies with the theme's name.
  return (
    <Popover
      label="テーマを選択"
      side="top"
      align="end"
      anchor={<span className="fixed right-2 bottom-9" />}
      firstFocus="[aria-pressed='true']"
      className="max-h-[min(620px,calc(var(--radix-popover-content-available-height)-8px))] w-81 max-w-[calc(100vw-16px)]"
      trigger={
        <button
          type="button"
          title="テーマを変更"
          aria-label={`テーマを変更：${current.name}`}
          className="flex h-full cursor-pointer items-center gap-1.5 px-2 text-xs text-mute -outline-offset-2 hover:text-ink aria-expanded:bg-raised aria-expanded:text-ink"
        >
          <Palette aria-hidden className="size-3.5" />
          {current.name}
        </button>
      }
    >
      <div className="mb-1.5 flex items-center gap-2">
        <Palette aria-hidden className="size-4 text-accent" />
        <h2 className="text-sm">テーマ</h2>
        <span className="ml-auto text-xs text-mute">クリックで即反映</span>
      </div>
      {GROUPS.map(({ label, icon: Icon, themes }) => (
        <section key={label} className="mb-2 last:mb-0">
          <h3 className="mb-1.5 flex items-center gap-1.5 text-xs text-mute">
            <Icon aria-hidden className="size-3" />
            {label}
          </h3>
          <div className="grid grid-cols-3 gap-x-2.5 gap-y-2">
            {themes.map((theme) => (
              <ThemeCard
                key={theme.id}
                theme={theme}
                selected={theme.id === settings.themeId}
                onSelect={(origin) => choose(theme.id, origin)}
              />
            ))}
          </div>
        </section>
      ))}
    </Popover>
  );
}
