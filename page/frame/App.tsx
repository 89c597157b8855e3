import { lazy, Suspense, useEffect, useLayoutEffect } from 'react';
import {
  applyTheme,
  DEFAULT_THEME_ID,
  readStorage,
  useConnectionStore,
  useSettingsStore,
  writeStorage,
} from '../shell';
import { KeySetupScreen } from './KeySetupScreen';

// The login shows without them.
const loadLayout = () => import('./MainLayout');
const loadWizard = () => import('./Onboarding');
const loadRest = () => Promise.all([loadLayout(), loadWizard()]);
const MainLayout = lazy(async () => ({ default: (await loadLayout()).MainLayout }));
const Onboarding = lazy(async () => ({ default: (await loadWizard()).Onboarding }));

const LOGIN_CHECK_MS = 60_000;
const LAST_THEME_KEY = 'last-theme-id';

/** Decides which of four screens fills the window: nothing yet, the login, the first-run wizard, the console. */
export function App() {
  const { status, settings } = useSettingsStore();
  const keySaved = useConnectionStore((store) => store.keySaved);
  // Until the settings are read, the window looks as it did the last time: a dark one must not flash white.
  const themeId = settings?.themeId ?? ((status === 'loading' && readStorage(LAST_THEME_KEY)) || DEFAULT_THEME_ID);

  // Before the first, empty picture: what the real first one needs is asked for a frame sooner.
  useLayoutEffect(keepLoginFresh, []);
  useEffect(() => {
    // Who has been here before is most likely still logged in: the rest loads while the server answers.
    if (settings?.onboardingCompleted) loadRest();
    else if (keySaved === false) requestIdleCallback(loadRest);
  }, [settings?.onboardingCompleted, keySaved]);
  useLayoutEffect(() => applyTheme(themeId), [themeId]);
  useEffect(() => {
    if (status === 'ready') writeStorage(LAST_THEME_KEY, themeId);
  }, [status, themeId]);

  const nothingYet = <div className="h-full bg-bg" />;
  if (status === 'loading' || keySaved === null) return nothingYet;
  if (!keySaved) return <KeySetupScreen />;
  return (
    <Suspense fallback={nothingYet}>
      {settings?.onboardingCompleted ? <MainLayout settings={settings} /> : <Onboarding />}
    </Suspense>
  );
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
