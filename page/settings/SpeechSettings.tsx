import { TicketStatusSpeechSettings } from '../voice';
import type { SettingsForm } from './settingsForm';

export const SpeechSettings = ({ settings, change }: SettingsForm) => (
  <TicketStatusSpeechSettings
    enabled={settings.ticketStatusSpeech}
    rate={settings.speechRate}
    onChange={(ticketStatusSpeech) => change({ ticketStatusSpeech })}
    onRateChange={(speechRate) => change({ speechRate })}
  />
);
