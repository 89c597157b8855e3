/*
 * Shows the settings for spoken reports: two boxed switches, then the block for ticket status
 * speech. No state is held here; each control shows a value from settings and passes change an
 * object with its own key alone, so the other settings aren't sent along.
 */
import type { ReactNode } from 'react';
import { Switch } from '../kit';
import { TicketStatusSpeechSettings } from '../voice';
import type { SettingsForm } from './settingsForm';

/**
 * The last block edits two settings, so it has two callbacks: one sends ticketStatusSpeech and the
 * other speechRate. Changing the speed therefore doesn't touch whether tickets are spoken.
 */
export const SpeechSettings = ({ settings, change }: SettingsForm) => (
  <div className="flex flex-col gap-4">
    <Box>
      <Switch
        checked={settings.productionErrorSpeech}
        onChange={(productionErrorSpeech) => change({ productionErrorSpeech })}
        hint="アプリ起動中は、参加プロジェクトの本番ログを5分ごとに確認します。初回の過去ログは読み上げず、その後に検出した新しいエラーを報告します。画面やプロジェクトを切り替えても動作し、声と速度は下の設定を使います。"
      >
        本番環境の新しいエラーを音声で報告する
      </Switch>
    </Box>
    <Box>
      <Switch
        checked={settings.deploymentSpeech}
        onChange={(deploymentSpeech) => change({ deploymentSpeech })}
        hint="アプリ起動中は、画面やプロジェクトを切り替えても完了・失敗を報告します。一括反映は最後の環境まで完了したときに報告します。声と速度は下の設定を使います。"
      >
        自分が開始したデプロイの結果を音声で報告する
      </Switch>
    </Box>
    <TicketStatusSpeechSettings
      enabled={settings.ticketStatusSpeech}
      rate={settings.speechRate}
      onChange={(ticketStatusSpeech) => change({ ticketStatusSpeech })}
      onRateChange={(speechRate) => change({ speechRate })}
    />
  </div>
);

const Box = ({ children }: { children: ReactNode }) => (
  <div className="rounded-card border border-line bg-surface px-4 py-3">{children}</div>
);
