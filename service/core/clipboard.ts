/*
 * Writes text to the clipboard on request and answers `ok: false` instead of rejecting when the
 * input is no string or writing fails.
 */
import { handle } from '#bridge/service';
import { desktop } from '#desktop';

async function writeText(text: unknown): Promise<{ ok: boolean }> {
  if (typeof text !== 'string') return { ok: false };
  try {
    await desktop.clipboard.writeText(text);
    return { ok: true };
  } catch (error) {
    console.error(error);
    return { ok: false };
  }
}

export const registerClipboardHandler = () => handle('clipboard:writeText', writeText);
