import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { COMPLETED_VISIBLE_DAYS } from '#shared/board/board';
import { type AppSettings, appSettingsSchema } from '#shared/core/settings';
import { createChain } from '#shared/lib/async';

interface SettingsStore {
  status: 'loading' | 'ready';
  /** Null while none is loaded, and for a user who has not finished the first-run wizard. */
  settings: AppSettings | null;
  /** Reads the record again, after the service process has written it itself. */
  load(): Promise<void>;
  /**
   * Changes fields of the newest record. Nobody saves a copy of the whole: an old one would undo what
   * others changed meanwhile. The first record needs every field that has no default.
   */
  change(fields: Partial<AppSettings>): Promise<AppSettings>;
}

const inOrder = createChain();

export const useSettingsStore = create<SettingsStore>()((set) => ({
  status: 'loading',
  settings: null,
  load: async () => {
    const settings = await quillmark.getSettings().catch(() => null);
    set({ status: 'ready', settings });
  },
  change: (fields) =>
    inOrder(async () => {
      const newest = await quillmark.getSettings();
      const settings = await quillmark.saveSettings(appSettingsSchema.parse({ ...newest, ...fields }));
      set({ settings });
      return settings;
    }),
}));

/** The chosen project, as the settings name it. */
export const currentTeamName = (): string | null => useSettingsStore.getState().settings?.teamName ?? null;

export const useCompletedVisibleDays = (): number =>
  useSettingsStore((store) => store.settings?.completedVisibleDays ?? COMPLETED_VISIBLE_DAYS);
