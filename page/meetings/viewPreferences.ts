import { create } from 'zustand';
import { z } from '#shared/lib/schema';
import { meetingIssueFiltersSchema } from '#shared/meetings/meetingIssues';
import { readStoredRecord, writeStorage } from '../shell';

const MEETING_VIEW_STORAGE_KEY = 'quillmark.meeting-view.v1';

/** How the page was last shown. What cannot be read falls back by itself and leaves the rest alone. */
const preferencesSchema = z.object({
  tab: z.enum(['create', 'tickets']).catch('create'),
  /** Empty: all projects. */
  projectName: z.string().max(50).catch(''),
  filters: meetingIssueFiltersSchema.catch({ status: 'active' }),
  mode: z.enum(['cards', 'list']).catch('cards'),
  /** Days are closed unless `overrides` says otherwise, by project and day. */
  collapsed: z.boolean().catch(false),
  overrides: z.record(z.string(), z.boolean()).catch({}),
});
type Preferences = z.infer<typeof preferencesSchema>;

export const readMeetingViewPreferences = (): Preferences =>
  readStoredRecord(MEETING_VIEW_STORAGE_KEY, preferencesSchema) ?? preferencesSchema.parse({});

const usePreferences = create<Preferences>()(readMeetingViewPreferences);
usePreferences.subscribe((preferences) => writeStorage(MEETING_VIEW_STORAGE_KEY, JSON.stringify(preferences)));

/** One field and its setter, which also takes a function of the current value. */
export function useMeetingViewPreference<Name extends keyof Preferences>(name: Name) {
  type Value = Preferences[Name];
  const value = usePreferences((preferences) => preferences[name]);
  const change = (next: Value | ((current: Value) => Value)) =>
    usePreferences.setState((preferences) => ({
      ...preferences,
      [name]: typeof next === 'function' ? next(preferences[name]) : next,
    }));
  return [value, change] as const;
}
