/*
 * Shows the app's version, the state of its updates and its release notes, and offers either a new
 * check or a restart into a downloaded update. The status comes from a hook and picks both the
 * label and the button, while version and notes are asked for through the bridge once, on mount. A
 * check started by hand keeps its own busy and failure state, so its error appears below the
 * status and doesn't replace it.
 */
import { Download, ExternalLink, RefreshCw, RotateCcw, ScrollText, Sparkles } from 'lucide-react';
import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { UpdateStatus } from '#shared/core/updates';
import { site } from '#shared/site';
import appIcon from '../../assets/icon-64.png';
import { Button, buttonLook } from '../kit';
import { Markdown, useUpdateStatus } from '../shell';

function statusLabel(status: UpdateStatus): string {
  switch (status.state) {
    case 'checking':
      return '更新を確認しています…';
    case 'available':
      return `新しいバージョン v${status.version} をダウンロード中…`;
    // The percentage is printed as it comes, without rounding: a `percent` of 42 ends the text in
    // "42%".
    case 'downloading':
      return `新しいバージョンをダウンロード中… ${status.percent}%`;
    case 'downloaded':
      return `v${status.version} の準備ができました`;
    case 'none':
      return 'お使いのバージョンは最新です';
    case 'error':
      return `更新の確認に失敗しました: ${status.message}`;
    // A state without a case of its own ends here, so the status box shows a dash and not a blank
    // line.
    default:
      return '-';
  }
}

/** The console's version, its updates and what is new in them. */
export function AboutPopover() {
  const status = useUpdateStatus();
  const [version, setVersion] = useState('');
  const [notes, setNotes] = useState<{ version: string; notes: string } | null>(null);
  const [checking, setChecking] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  useEffect(() => {
    // A failed read is swallowed on purpose: the version line simply keeps its dash.
    quillmark.getAppVersion().then(setVersion, () => {});
    // Notes are kept only from a good reply that holds more than blanks. Otherwise `notes` stays
    // null and the whole section is left out.
    quillmark.getReleaseNotes().then(
      (reply) => reply.ok && reply.notes.trim() && setNotes(reply),
      () => {},
    );
  }, []);

  async function check() {
    if (checking) return;
    setChecking(true);
    setFailure(null);
    // A rejected call becomes null, so the lines below run either way. Without the catch,
    // `checking` would stay true and the guard above would block each later attempt.
    const reply = await quillmark.checkForUpdate().catch(() => null);
    // A null reply and a failed one without a message both get the general text.
    if (!reply?.ok) setFailure(reply?.error || '更新を確認できませんでした');
    setChecking(false);
  }

  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-3">
        <img src={appIcon} alt="tavin-dev-ops" className="size-10" draggable={false} />
        <div>
          <p className="text-lg leading-tight font-bold">
            tavin-<span className="text-accent">dev-ops</span>
          </p>
          <p className="font-mono text-xs text-mute">{version ? `v${version}` : '-'}</p>
        </div>
      </div>
      <p className="flex items-start gap-2 rounded-lg bg-hover px-3 py-2 text-sm">
        <Sparkles className="mt-0.5 size-4 shrink-0 text-accent" aria-hidden />
        {statusLabel(status)}
      </p>
      {failure && (
        <p role="alert" className="text-sm text-danger">
          {failure}
        </p>
      )}
      {notes && (
        <section className="rounded-lg border border-line">
          <h2 className="flex items-center gap-1.5 border-b border-line px-3 py-2 text-xs font-semibold">
            <ScrollText className="size-3.5" aria-hidden />v{notes.version} の更新内容
          </h2>
          <div className="scroll-area max-h-40 px-3 py-2">
            <Markdown>{notes.notes}</Markdown>
          </div>
        </section>
      )}
      <div className="flex flex-wrap gap-2">
        {status.state === 'downloaded' ? (
          <Button
            tone="accent"
            size="small"
            icon={<RotateCcw className="size-3.5" aria-hidden />}
            onClick={() => quillmark.installUpdate().catch(() => {})}
          >
            再起動して更新
          </Button>
        ) : (
          <Button size="small" busy={checking} icon={<RefreshCw className="size-3.5" aria-hidden />} onClick={check}>
            更新を確認
          </Button>
        )}
        <a href={site.RELEASES_URL} target="_blank" rel="noreferrer" className={buttonLook('plain', 'small')}>
          <Download className="size-3.5" aria-hidden />
          最新版を入手
          <ExternalLink className="size-3" aria-hidden />
        </a>
      </div>
    </div>
  );
}
