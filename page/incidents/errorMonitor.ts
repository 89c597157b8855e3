import { useCallback, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { CloudRunErrorHours, CloudRunErrorsView } from '#shared/incidents/cloudRunErrors';
import { createLatest } from '#shared/lib/async';
import type { QaEnvironment } from '#shared/voice/environments';
import { orRefusal } from '../shell';

const AUTO_REFRESH_MS = 5 * 60_000;

/** The project's errors for one environment and one period, kept fresh while they are shown. */
export function useErrorMonitor(teamName: string, hours: CloudRunErrorHours) {
  /** Null: the platform chooses. */
  const [environment, setEnvironment] = useState<QaEnvironment | null>(null);
  const [view, setView] = useState<CloudRunErrorsView | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const [latest] = useState(createLatest);

  const load = useCallback(
    async ({ force = false } = {}) => {
      const isLatest = latest.begin();
      setLoading(true);
      setError(null);
      const reply = await orRefusal(
        quillmark.getCloudRunErrors({ teamName, environment, hours, force }),
        'エラー監視を読み込めませんでした',
      );
      if (!isLatest()) return;
      setLoading(false);
      if (reply.ok) setView(reply.view);
      else setError(reply.error);
    },
    [latest, teamName, environment, hours],
  );
  useEffect(() => {
    load();
    const timer = setInterval(load, AUTO_REFRESH_MS);
    return () => {
      clearInterval(timer);
      latest.invalidate();
    };
  }, [load, latest]);

  return {
    view,
    loading,
    error,
    /** The one that was pressed, until its answer says what is shown. */
    environment: (loading && environment) || (view?.environment ?? null),
    chooseEnvironment: (chosen: QaEnvironment) => {
      // One that could not be read is asked for again.
      if (chosen === environment) load();
      else setEnvironment(chosen);
    },
    reload: () => load({ force: true }),
  };
}
