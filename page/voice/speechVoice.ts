import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { VoicevoxStatus, VoicevoxStyle } from '#shared/voice/voicevox';

/** The voice that speaks, as the service process last told; null while nobody knows. */
export const useTicketSpeechVoice = create<{ status: VoicevoxStatus | null }>()(() => ({ status: null }));

export async function refreshTicketSpeechVoice(): Promise<void> {
  useTicketSpeechVoice.setState({ status: await quillmark.voicevoxStatus().catch(() => null) });
}

/** Who is speaking. The engine's speakers ask to be named. */
export const ticketSpeechCredit = (status: VoicevoxStatus | null): string =>
  status?.ok ? voicevoxCredit(status.styles, status.styleId) : 'OS標準音声';

export const voicevoxCredit = (styles: readonly VoicevoxStyle[], styleId: number): string =>
  `VOICEVOX:${styles.find(({ id }) => id === styleId)?.speaker ?? '不明'}`;
