/*
 * Offers device pairing, import and export of a shared setup file, and the switch for sharing
 * usage. Import and export report success through one message, while a failed import goes to the
 * page's error. Both reload the settings store afterwards, but only an import also resets the
 * board.
 */
import { Download, FolderGit2, LayoutGrid, Smartphone, Upload } from 'lucide-react';
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import { useBoardStore } from '../board';
import { MobilePairingModal } from '../companion';
import { Button, Chip, Notice, Switch } from '../kit';
import { orRefusal, useSettingsStore } from '../shell';
import { ExportBundleModal } from './ExportBundleModal';
import type { SettingsForm } from './settingsForm';

/** What members hand each other, and what this computer shares with them. */
export function SetupSettings({ settings, change, setPageError }: SettingsForm) {
  const [pairing, setPairing] = useState(false);
  const [exporting, setExporting] = useState(false);
  const [importing, setImporting] = useState(false);
  // Empty means no notice. Import and export share it, so the later result replaces the earlier
  // one.
  const [message, setMessage] = useState('');

  // There are three ways out: a refusal sets the page's error, a cancelled import shows nothing
  // and leaves both stores alone, and a success refreshes them and names the project, or "-" if
  // the reply has no team name.
  async function importSetup() {
    setImporting(true);
    setMessage('');
    setPageError(null);
    const reply = await orRefusal(quillmark.importBundle(), 'セットアップファイルの読み込みに失敗しました');
    if (!reply.ok) setPageError(reply.error);
    else if (!reply.canceled) {
      // Awaited, so the board isn't reset, and success isn't announced, until this load has ended.
      await useSettingsStore.getState().load();
      useBoardStore.getState().reset();
      setMessage(`共通設定を読み込みました（プロジェクト：${reply.teamName ?? '-'}）。認証情報は変更していません。`);
    }
    setImporting(false);
  }

  // Runs when the export dialog calls onExported. The load isn't awaited, so closing the dialog
  // and showing the message don't wait for it.
  function reportExport() {
    setExporting(false);
    setMessage('共通設定ファイルを書き出しました。認証情報は含まれていません。');
    useSettingsStore.getState().load();
  }

  return (
    <div className="flex flex-col items-start gap-4">
      <div className="flex gap-2">
        <Chip icon={<FolderGit2 className="size-3.5" aria-hidden />}>リポジトリ</Chip>
        <Chip icon={<LayoutGrid className="size-3.5" aria-hidden />}>プロジェクト</Chip>
      </div>
      <div className="flex flex-wrap gap-2">
        <Button onClick={() => setPairing(true)} icon={<Smartphone className="size-3.5" aria-hidden />}>
          iPhone・iPadを連携・管理
        </Button>
        <Button busy={importing} onClick={importSetup} icon={<Upload className="size-3.5" aria-hidden />}>
          共通設定ファイルを読み込む
        </Button>
        <Button onClick={() => setExporting(true)} icon={<Download className="size-3.5" aria-hidden />}>
          共通設定ファイルを書き出す
        </Button>
      </div>
      {message && <Notice tone="success">{message}</Notice>}
      <Switch checked={settings.shareUsage} onChange={(shareUsage) => change({ shareUsage })}>
        このMacのClaude使用量をチームに共有する(共有元のMacでON)
      </Switch>
      {pairing && <MobilePairingModal onClose={() => setPairing(false)} />}
      {exporting && (
        <ExportBundleModal settings={settings} onClose={() => setExporting(false)} onExported={reportExport} />
      )}
    </div>
  );
}
