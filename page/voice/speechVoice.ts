import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';
import type { VoicevoxStatus, VoicevoxStyle } from '#shared/voice/voicevox';

/** The voice that speaks, as the service process last told; null while nobody knows. */
export const useTicketSpeechVoice = create<{ status: VoicevoxStatus | null }>()(() => ({ status: null }));

const questions = createLatest();

export async function refreshTicketSpeechVoice(): Promise<void> {
  const isLatest = questions.begin();
  const status = await quillmark.voicevoxStatus().catch(() => null);
  if (isLatest()) useTicketSpeechVoice.setState({ status });
}

/** Takes over what a change has answered. An engine may need seconds to load: who asked before hears of the old one. */
export function takeTicketSpeechVoice(status: VoicevoxStatus): void {
  questions.invalidate();
  useTicketSpeechVoice.setState({ status });
}

/** Who is speaking. The engine's speakers ask to be named. */
export const ticketSpeechCredit = (status: VoicevoxStatus | null): string =>
  status?.ok ? voicevoxCredit(status.styles, status.styleId) : 'OS標準音声';

const voicevoxCredit = (styles: readonly VoicevoxStyle[], styleId: number): string =>
  `VOICEVOX:${styles.find(({ id }) => id === styleId)?.speaker ?? '不明'}`;
