/*
 * Lets the user pick a theme, which is applied on screen first and then stored through `change`.
 */
import { applyThemeAnimated, ThemeCollection } from '../shell';
import type { SettingsForm } from './settingsForm';

export function AppearanceSettings({ settings, change }: SettingsForm) {
  return (
    <ThemeCollection
      themeId={settings.themeId}
      onSelect={async (themeId, origin) => {
        await applyThemeAnimated(themeId, origin);
        await change({ themeId });
      }}
    />
  );
}
