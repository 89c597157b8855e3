import { useMemo, useState } from 'react';
import { StandingToast, Toast } from '../kit';

interface Message {
  message: string;
  onDismiss(): void;
}

export interface Reports {
  /** Tells of a success until somebody closes it. */
  succeed(message: string): void;
  /** Tells of a failure for a while; the next one gets its full time, also with the same text. */
  fail(message: string): void;
}

/** What became of the work that was begun on this page, for as long as people are on it. */
export function useReports() {
  const [notice, setNotice] = useState<Message | null>(null);
  const [error, setError] = useState<Message | null>(null);
  const reports = useMemo<Reports>(
    () => ({
      succeed: (message) => setNotice({ message, onDismiss: () => setNotice(null) }),
      fail: (message) => setError({ message, onDismiss: () => setError(null) }),
    }),
    [],
  );
  // Both have their place in the same corner.
  const toasts = error ? <Toast {...error} /> : notice && <StandingToast {...notice} />;
  return { reports, toasts };
}
