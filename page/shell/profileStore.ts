import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { Profile, profileResultSchema } from '#shared/core/profile';
import { createLatest } from '#shared/lib/async';
import type { z } from '#shared/lib/schema';
import { managementErrorText } from './errorText';
import { useSettingsStore } from './settingsStore';

type Reply = z.infer<typeof profileResultSchema>;

interface ProfileStore {
  profile: Profile | null;
  /** A change (name or picture) is under way. */
  busy: boolean;
  error: string;
  load(): Promise<void>;
  /** True when the new name stands, on the server and in the settings. */
  rename(displayName: string): Promise<boolean>;
  choose(): Promise<void>;
  remove(): Promise<void>;
  reset(): void;
}

const latest = createLatest();

/** Tickets are written and assignments matched under the server's name, so the settings follow it. */
async function mirrorName(displayName: string): Promise<void> {
  const { settings, change } = useSettingsStore.getState();
  if (settings && settings.userName !== displayName) await change({ userName: displayName });
}

export const useProfileStore = create<ProfileStore>()((set, get) => {
  async function accept(request: Promise<Reply>, isLatest: () => boolean): Promise<boolean> {
    const reply = await request;
    if (!isLatest()) return false;
    if (!reply.ok) throw new Error(reply.error);
    set({ profile: reply.data, error: '' });
    await mirrorName(reply.data.displayName);
    return true;
  }

  async function mutate(call: () => Promise<Reply>): Promise<boolean> {
    if (get().busy) return false;
    const isLatest = latest.begin();
    set({ busy: true, error: '' });
    try {
      return await accept(call(), isLatest);
    } catch (error) {
      if (isLatest()) set({ error: managementErrorText(error, 'プロフィールを保存できませんでした') });
      return false;
    } finally {
      if (isLatest()) set({ busy: false });
    }
  }

  return {
    profile: null,
    busy: false,
    error: '',
    load: async () => {
      if (get().busy) return;
      const isLatest = latest.begin();
      try {
        await accept(quillmark.getProfile(), isLatest);
      } catch (error) {
        // The profile stays: a passing fault of a periodic read must not look like a logout.
        if (isLatest()) set({ error: managementErrorText(error, 'プロフィールを読み込めませんでした') });
      }
    },
    rename: (displayName) => mutate(() => quillmark.setProfileName({ displayName })),
    choose: async () => {
      await mutate(quillmark.chooseProfileAvatar);
    },
    remove: async () => {
      await mutate(quillmark.removeProfileAvatar);
    },
    reset: () => {
      latest.invalidate();
      set({ profile: null, busy: false, error: '' });
    },
  };
});
