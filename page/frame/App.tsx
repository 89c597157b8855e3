import { useEffect } from 'react';
import { applyTheme, DEFAULT_THEME_ID, useConnectionStore, useSettingsStore } from '../shell';
import { KeySetupScreen } from './KeySetupScreen';
import { MainLayout } from './MainLayout';
import { Onboarding } from './Onboarding';

const LOGIN_CHECK_MS = 60_000;

/** Decides which of four screens fills the window: nothing yet, the login, the first-run wizard, the console. */
export function App() {
  const { status, settings } = useSettingsStore();
  const keySaved = useConnectionStore((store) => store.keySaved);
  const themeId = settings?.themeId ?? DEFAULT_THEME_ID;

  useEffect(keepLoginFresh, []);
  useEffect(() => applyTheme(themeId), [themeId]);

  if (status === 'loading' || keySaved === null) return <div className="h-full bg-bg" />;
  if (!keySaved) return <KeySetupScreen />;
  if (!settings?.onboardingCompleted) return <Onboarding />;
  return <MainLayout settings={settings} />;
}

function keepLoginFresh() {
  const { check } = useConnectionStore.getState();
  useSettingsStore.getState().load();
  check();
  const timer = setInterval(check, LOGIN_CHECK_MS);
  window.addEventListener('focus', check);
  return () => {
    clearInterval(timer);
    window.removeEventListener('focus', check);
  };
}
