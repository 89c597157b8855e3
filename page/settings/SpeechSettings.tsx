import { Switch } from '../kit';
import { TicketStatusSpeechSettings } from '../voice';
import type { SettingsForm } from './settingsForm';

export const SpeechSettings = ({ settings, change }: SettingsForm) => (
  <div className="flex flex-col items-start gap-4">
    <Switch
      checked={settings.deploymentSpeech}
      onChange={(deploymentSpeech) => change({ deploymentSpeech })}
      hint="アプリ起動中は、画面やプロジェクトを切り替えても完了・失敗を報告します。一括反映は最後の環境まで完了したときに報告します。声と速度は下の設定を使います。"
    >
      自分が開始したデプロイの結果を音声で報告する
    </Switch>
    <TicketStatusSpeechSettings
      enabled={settings.ticketStatusSpeech}
      rate={settings.speechRate}
      onChange={(ticketStatusSpeech) => change({ ticketStatusSpeech })}
      onRateChange={(speechRate) => change({ speechRate })}
    />
  </div>
);
