import { type AppSettings, appSettingsSchema } from '#shared/core/settings';

type Answer = (argument: unknown) => unknown;

/**
 * A service process for tests of background work: each channel answers as told, anything else is refused.
 * Load what talks to it after this call.
 */
export function installService() {
  const answers = new Map<string, Answer>();
  const calls: string[] = [];
  const request = async (channel: string, argument?: unknown) => {
    calls.push(`${channel} ${typeof argument === 'string' ? argument : nameIn(argument)}`.trim());
    return answers.get(channel)?.(argument) ?? { ok: false, error: '使えません' };
  };
  Object.assign(globalThis, { desktopBridge: { request, listen: () => () => {} } });
  return {
    answer: (channel: string, answer: Answer) => void answers.set(channel, answer),
    /** The calls since the last look, with the project that each was about. */
    takeCalls: (part = '') => calls.splice(0).filter((call) => call.includes(part)),
  };
}

const nameIn = (argument: unknown) => (argument as { teamName?: string } | undefined)?.teamName ?? '';

/** The ticket server's projects: key to name. */
export const teamsList = (teams: Readonly<Record<string, string>>) => ({
  ok: true,
  teams: Object.entries(teams).map(([id, name]) => ({ id, name })),
});

export const settingsWith = (fields: Partial<AppSettings> = {}): AppSettings => ({
  ...appSettingsSchema.parse({ version: 1, userName: '佐倉', themeId: 'light', onboardingCompleted: true }),
  ...fields,
});
