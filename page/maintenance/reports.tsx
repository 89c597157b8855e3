import { useMemo, useState } from 'react';
import { StandingToast, Toast } from '../kit';
import type { StepReport } from './stepReport';

interface Message {
  message: string;
  onDismiss(): void;
}

export interface Reports {
  /** Tells what became of a step, and what went wrong beside it. */
  tell(step: StepReport, warning: string | null): void;
  /** Tells of a failure for a while; the next one gets its full time, also with the same text. */
  fail(message: string): void;
}

/** What becomes of the work that was begun on this page, for as long as people are on it. */
export function useReports() {
  const [notice, setNotice] = useState<Message | null>(null);
  const [error, setError] = useState<Message | null>(null);
  const reports = useMemo<Reports>(() => {
    const fail = (message: string) => setError({ message, onDismiss: () => setError(null) });
    return {
      fail,
      tell({ isFailed, text }, warning) {
        if (isFailed) return fail(text);
        const message = warning === null ? text : `${text}(${warning})`;
        setNotice({ message, onDismiss: () => setNotice(null) });
      },
    };
  }, []);
  const toasts = (
    <>
      {error && <Toast {...error} />}
      {notice && <StandingToast {...notice} />}
    </>
  );
  return { reports, toasts };
}
