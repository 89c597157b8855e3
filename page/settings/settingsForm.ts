import { useState } from 'react';
import type { AppSettings } from '#shared/core/settings';
import { useSettingsStore } from '../shell';

/** What every section of the page gets: the settings, the way to change them, and the page's error line. */
export interface SettingsForm {
  settings: AppSettings;
  /** Acts at once. A refused change leaves the stored value, and says so at the top of the page. */
  change(fields: Partial<AppSettings>): Promise<void>;
  setPageError(error: string | null): void;
}

export function useSettingsForm(settings: AppSettings): SettingsForm & { pageError: string | null } {
  const [pageError, setPageError] = useState<string | null>(null);
  return {
    settings,
    pageError,
    setPageError,
    change: async (fields) => {
      setPageError(null);
      try {
        await useSettingsStore.getState().change(fields);
      } catch {
        setPageError('設定の保存に失敗しました');
      }
    },
  };
}
