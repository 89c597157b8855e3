/*
 * Fetches the log of a run on demand, or at once if told to, and shows it in a foldable panel with
 * copy and reload. LogPanel owns the reading and moves between button, loading, error and log;
 * LoadedLog only displays a log that has arrived and asks the panel for a new reading. Overlapping
 * readings are settled by a counter-like guard, so a superseded reply changes nothing.
 */
import clsx from 'clsx';
import { Check, ChevronRight, Copy, RotateCw, ScrollText } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { RunLog } from '#shared/implementation/run';
import { createLatest } from '#shared/lib/async';
import { Button, Loading, Notice } from '../kit';
import { orRefusal } from '../shell';

interface RunLogViewerProps {
  /**
   * Also serves as the React key of the panel, so a different address discards the old log, error
   * and loading state.
   */
  runUrl: string;
  /** The run ended without success. */
  failed: boolean;
  /** Reads the log at once, without being asked. */
  autoLoad?: boolean;
}

/** The end of a run's log, once somebody wants to see it. Another run starts afresh. */
export const RunLogViewer = (props: RunLogViewerProps) => <LogPanel key={props.runUrl} {...props} />;

/**
 * The order of the returns matters: first loading without a log, then an error, then the log, and
 * the button only when none of these applies.
 */
function LogPanel({ runUrl, failed, autoLoad = false }: RunLogViewerProps) {
  const [log, setLog] = useState<RunLog | null>(null);
  // Starts as true for an automatic reading, so the first render shows the loading text and not
  // the button.
  const [loading, setLoading] = useState(autoLoad);
  const [error, setError] = useState<string | null>(null);
  // Passed as an initialiser, so one guard is created per panel and survives its renders.
  const [reads] = useState(createLatest);

  // Serves the first reading, the retry and the reload alike. The previous log is kept meanwhile,
  // and a previous error is cleared.
  async function load() {
    const isLatest = reads.begin();
    setLoading(true);
    setError(null);
    const reply = await orRefusal(quillmark.fetchRunLog(runUrl), 'ログの取得に失敗しました');
    // Must come before any state is set: a superseded reply would otherwise end the loading state
    // of the newer reading or overwrite its result.
    if (!isLatest()) return;
    setLoading(false);
    if (reply.ok) setLog(reply);
    else setError(reply.error);
  }
  // The function is new on each render. Wrapping it lets the effect call the current one without
  // depending on it, which would read the log again after every render.
  const loadAtOnce = useEffectEvent(load);
  useEffect(() => {
    if (autoLoad) loadAtOnce();
  }, [autoLoad]);

  // Applies only while there is nothing to show. During a reload the old log stays on screen and
  // its button turns busy.
  if (loading && !log) return <Loading label="ログをダウンロード中…" className="py-2!" />;
  // Checked before the log, so a failed reload shows the error even though the earlier log is
  // still held.
  if (error !== null) {
    return (
      <Notice
        tone="danger"
        action={
          <Button size="small" onClick={load}>
            再試行
          </Button>
        }
      >
        {error}
      </Notice>
    );
  }
  if (log) return <LoadedLog log={log} wasAskedFor={!autoLoad} loading={loading} onReload={load} />;
  return (
    <Button
      size="small"
      icon={<ScrollText className="size-3.5" />}
      className={clsx('self-start', failed && 'text-danger!')}
      onClick={load}
    >
      {failed ? '失敗ログを見る' : '実行ログを見る'}
    </Button>
  );
}

const COPIED_MS = 2000;
/**
 * Matches at the start of a line only, in any case: "##[error]failed" and "  Error: failed" turn
 * red, "found error: 1" does not.
 */
const ERROR_LINE = /^(##\[error\]|\s*error:)/i;

interface LoadedLogProps {
  log: RunLog;
  /** Whoever has asked for it sees it, and goes on from there. */
  wasAskedFor: boolean;
  /** It is being read anew. */
  loading: boolean;
  onReload(): void;
}

function LoadedLog({ log: { log, jobName, truncated }, wasAskedFor, loading, onReload }: LoadedLogProps) {
  const [isOpen, setOpen] = useState(true);
  const [isCopied, setCopied] = useState(false);
  const place = useRef<HTMLDivElement>(null);
  const toggle = useRef<HTMLButtonElement>(null);
  // The button that was pressed has disappeared with the loading, so the focus moves to the toggle
  // that took its place. Focusing does not scroll; the next call does, and only as far as needed.
  // A log read automatically takes neither focus nor scroll position.
  useEffect(() => {
    if (!wasAskedFor) return;
    toggle.current?.focus({ preventScroll: true });
    place.current?.scrollIntoView({ block: 'nearest' });
  }, [wasAskedFor]);
  // Puts the copy label back after two seconds; the cleanup drops the timer if the panel goes away
  // sooner. Copying again in that time does not extend it, as the state stays the same.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  return (
    <div ref={place}>
      <div className="flex items-center gap-1">
        <Button
          ref={toggle}
          size="small"
          tone="quiet"
          aria-expanded={isOpen}
          icon={<ChevronRight className={clsx('size-3.5 transition-transform', isOpen && 'rotate-90')} />}
          className="min-w-0 shrink! px-1!"
          onClick={() => setOpen(!isOpen)}
        >
          <span className="truncate">
            ログ{jobName && `(${jobName})`}
            {truncated && '※末尾のみ表示'}
          </span>
        </Button>
        <span className="flex-1" />
        <Button
          size="small"
          tone="quiet"
          title="ログをコピー"
          icon={isCopied ? <Check className="size-3.5" /> : <Copy className="size-3.5" />}
          onClick={() =>
            quillmark.copyText(log).then(
              ({ ok }) => setCopied(ok),
              () => {},
            )
          }
        >
          {isCopied ? 'コピーしました' : 'コピー'}
        </Button>
        <Button
          size="small"
          tone="quiet"
          title="最新のログを読み直す"
          icon={<RotateCw className="size-3.5" />}
          busy={loading}
          onClick={onReload}
        >
          再読み込み
        </Button>
      </div>
      {isOpen && (
        <pre className="mt-1 max-h-96 overflow-auto rounded-lg border border-line bg-well p-3 font-mono text-xs wrap-anywhere whitespace-pre-wrap scrollbar-thin">
          {log.split('\n').map((line, index) => (
            <div key={index} className={clsx('min-h-[1lh]', ERROR_LINE.test(line) && 'text-danger')}>
              {line}
            </div>
          ))}
        </pre>
      )}
    </div>
  );
}
