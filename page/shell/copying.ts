/*
 * Gives a component a copy function and a `copied` flag that falls back to false after two
 * seconds.
 */
import { useEffect, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';

const COPIED_FEEDBACK_MS = 2000;

/** Copies a text, and knows for a moment that it did. */
export function useCopying() {
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a pending timer when the component goes away.
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy(text: string): Promise<void> {
    const { ok } = await quillmark.copyText(text).catch(() => ({ ok: false }));
    if (!ok) return;
    // Without this, the timer of an earlier copy would end the feedback of a newer one too soon.
    clearTimeout(timer.current);
    setCopied(true);
    timer.current = setTimeout(() => setCopied(false), COPIED_FEEDBACK_MS);
  }
  return { copied, copy };
}
