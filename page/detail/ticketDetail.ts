import { useCallback, useEffect, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { IssueDetail } from '#shared/board/issue';
import { createLatest } from '#shared/lib/async';
import { isSameJson } from '#shared/lib/json';
import { POLL_INTERVAL_VISIBLE_MS } from '../shell';

/**
 * A ticket with its texts and comments, read anew for as long as somebody has it open. A reading that brings
 * nothing new draws nothing; one that fails leaves what is shown.
 */
export function useTicketDetail(issueId: string) {
  const [detail, setDetail] = useState<IssueDetail | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [reads] = useState(createLatest);
  const isReading = useRef(false);

  const read = useCallback(async () => {
    const isLatest = reads.begin();
    isReading.current = true;
    const reply = await quillmark
      .fetchIssueDetail(issueId)
      .catch(() => ({ ok: false as const, error: '詳細の取得に失敗しました' }));
    if (!isLatest()) return;
    isReading.current = false;
    setError(reply.ok ? null : reply.error);
    if (reply.ok) setDetail((shown) => (isSameJson(shown, reply.detail) ? shown : reply.detail));
  }, [issueId, reads]);

  useEffect(() => {
    read();
    // An answer that takes longer than the interval is waited for: the next question would make it late.
    const timer = setInterval(() => isReading.current || read(), POLL_INTERVAL_VISIBLE_MS);
    return () => {
      clearInterval(timer);
      reads.invalidate();
    };
  }, [read, reads]);

  /**
   * Shows at once what the server has just taken. The ticket's new version comes with the next reading, and the next
   * edit waits for that: one of the old version would be refused.
   */
  function showSaved(changes: Partial<IssueDetail>): void {
    setDetail((shown) => shown && { ...shown, ...changes, version: undefined });
    read();
  }

  return { detail, error, read, showSaved };
}
