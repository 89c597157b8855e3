import { useMemo, useState } from 'react';
import { StandingToast, Toast } from '../kit';

interface Message {
  message: string;
  onDismiss(): void;
}

type Outcome = { ok: true; warning: string | null } | { ok: false; error: string };

export interface Reports {
  /** Tells what became of an action, and whether it went well. */
  tell<Given extends Outcome>(outcome: Given, success: string): outcome is Extract<Given, { ok: true }>;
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
      tell(outcome, success): outcome is Extract<typeof outcome, { ok: true }> {
        if (!outcome.ok) {
          fail(outcome.error);
          return false;
        }
        const message = outcome.warning === null ? success : `${success}(${outcome.warning})`;
        setNotice({ message, onDismiss: () => setNotice(null) });
        return true;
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
