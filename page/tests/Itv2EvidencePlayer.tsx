/*
 * Plays the recording of one test case beside the spec text and the tester's notes. Two hooks load
 * the data separately: the evidence brings the video, files and actions, and the case detail
 * brings the spec text and the current ledger entry. The left pane waits for the evidence, while
 * the right pane fills in as either of them arrives. The video element and the timeline are tied
 * together through a shared ref and the current playback time. Verdict and notes given by the
 * caller take precedence over those of the ledger.
 */
import { Film } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { CaseDetail } from '#shared/tests/evidence';
import {
  type CaseEvidence,
  EvidenceFiles,
  EvidenceTimeline,
  formatEvidenceBytes,
  splitSpecText,
  useCaseDetail,
  useCaseEvidence,
} from '../detail';
import { Badge, Loading, Notice, OutsideLink } from '../kit';
import { BulletLines } from './CaseParts';
import { ResizableDialog } from './ResizableDialog';

/**
 * Spread into the dialog as it is. The size is kept under this storageKey, so another dialog that
 * uses the same key would share it.
 */
const SIZING = {
  storageKey: 'itv2-evidence-player-size',
  // A function, so that the window is measured when the size is asked for and not when the module
  // loads. A window of 1920 by 1080 gives 1728 by 972.
  defaultSize: () => ({ width: Math.round(window.innerWidth * 0.9), height: Math.round(window.innerHeight * 0.9) }),
  minWidth: 720,
  minHeight: 480,
};

/**
 * Maps both spellings of a verdict, the ng and ok family as well as fail and pass, to one badge.
 * Undefined means that no verdict is known yet and gives no badge; any other word ends up as
 * undecided.
 */
function verdictBadge(verdict: string | undefined) {
  if (verdict === undefined) return null;
  // Matched by prefix so that variants such as ng_filed count as NG too.
  if (verdict.startsWith('ng') || verdict === 'fail') return { label: 'NG(不具合)', tone: 'danger' } as const;
  if (verdict.startsWith('ok') || verdict === 'pass') return { label: 'OK', tone: 'success' } as const;
  return { label: '判定できず', tone: 'warning' } as const;
}

/**
 * With verdict and notes left out, the player can be opened from a caseKey and a label alone, and
 * takes the rest from the case detail.
 */
interface Itv2EvidencePlayerProps {
  caseKey: string;
  caseLabel: string;
  /** As the ledger has it now, unless given. */
  verdict?: string;
  /** As the ledger has them now, when empty. */
  notes?: readonly string[];
  teamName: string | null;
  onClose(): void;
}

/** What the tester of a case saw and did, beside what the spec asks for. */
export function Itv2EvidencePlayer({
  caseKey,
  caseLabel,
  verdict,
  notes = [],
  teamName,
  onClose,
}: Itv2EvidencePlayerProps) {
  const evidence = useCaseEvidence(caseKey, teamName);
  const detail = useCaseDetail(caseKey, teamName);
  // Filled by the video element and handed to the timeline, so that a click on an action can move
  // the playback. It is empty while no recording is shown.
  const video = useRef<HTMLVideoElement>(null);
  // Null until the video reports its first time update; from then on it tells the timeline where
  // playback stands.
  const [currentTime, setCurrentTime] = useState<number | null>(null);
  // Without a verdict from the caller the badge appears late, once the detail has loaded.
  const badge = verdictBadge(verdict ?? detail?.current?.verdict);
  // An empty list counts as not given. Two notes from the caller hide those of the ledger, while
  // none lets the ledger's show through, or an empty list before the detail is there.
  const results = notes.length > 0 ? notes : (detail?.current?.notes ?? []);
  const { actions } = evidence;

  return (
    <ResizableDialog
      {...SIZING}
      icon={Film}
      title={`${caseLabel} の証跡`}
      subtitle={<span className="font-mono">{caseKey}</span>}
      actions={
        badge && (
          <Badge tone={badge.tone} className="mt-1.5">
            {badge.label}
          </Badge>
        )
      }
      padded={false}
      footer={
        evidence.hasFiles && (
          <EvidenceFiles
            evidence={evidence}
            hint="保存した trace.zip をビューアにドロップすると、操作を1手ずつ再現できます"
          />
        )
      }
      onClose={onClose}
    >
      <div className="grid min-h-0 flex-1 grid-cols-[minmax(0,1fr)_max(280px,30%)] border-t border-line">
        <div className="scroll-area flex flex-col gap-2 p-4">
          <Video evidence={evidence}>
            {(url) => (
              <video
                ref={video}
                src={url}
                controls
                autoPlay
                aria-label={`${caseLabel} の録画`}
                onTimeUpdate={(event) => setCurrentTime(event.currentTarget.currentTime)}
                className="min-h-0 w-full flex-1 rounded-lg bg-black"
              >
                <track kind="captions" />
              </video>
            )}
          </Video>
        </div>
        <div className="scroll-area flex flex-col gap-5 border-l border-line p-4 text-sm leading-relaxed">
          <Definition detail={detail} caseLabel={caseLabel} />
          <section className="flex flex-col gap-2">
            <h3 className="text-xs text-mute">テスト結果(テスターの記録)</h3>
            {results.length > 0 ? <BulletLines lines={results} /> : <p className="text-mute">記録はありません</p>}
            {actions && actions.length > 0 && (
              <>
                <h4 className="mt-1 text-xs text-mute">操作の時系列(クリックで動画をその場面へ)</h4>
                <div className="scroll-area max-h-72 shrink-0 rounded-lg border border-line p-1">
                  <EvidenceTimeline actions={actions} video={video} currentTime={currentTime} />
                </div>
              </>
            )}
            <Judged current={detail?.current ?? null} />
          </section>
        </div>
      </div>
    </ResizableDialog>
  );
}

/**
 * The player is passed as a function because it needs a url, which is known only after the checks
 * in here have passed.
 */
function Video({ evidence, children }: { evidence: CaseEvidence; children(url: string): ReactNode }) {
  // The order of the checks matters: loading and errors come first, so the message that there is
  // no video yet is not shown while that is still undecided.
  const { isLoading, error, video, recording } = evidence;
  if (isLoading) return <Loading label="証跡を読み込んでいます…" className="flex-1" />;
  if (error !== null) return <Notice tone="danger">{error}</Notice>;
  if (!video) {
    return (
      <div className="flex flex-1 flex-col items-center justify-center gap-1 text-center">
        <p className="text-sm font-semibold">このケースの動画はまだありません</p>
        <p className="max-w-96 text-xs leading-relaxed text-mute">
          動画とトレースは、記録機能を入れた後にNGと判定された実行から残ります。次回の再テストをお待ちください。
        </p>
      </div>
    );
  }
  // A known video does not mean a playable one. The url comes from recording, and without it the
  // notice takes the player's place while the size and run of the video stay visible below.
  return (
    <>
      {recording?.url ? (
        children(recording.url)
      ) : (
        <Notice tone="danger">{recording?.error ?? '動画を再生できません'}</Notice>
      )}
      <p className="text-xs text-mute wrap-anywhere">
        テスターが操作したブラウザの録画({formatEvidenceBytes(video.bytes)})。実行:{' '}
        <span className="font-mono">{video.runId}</span> / {new Date(video.uploadedAt).toLocaleString('ja-JP')}
      </p>
    </>
  );
}

/**
 * A null detail is told apart from a loaded one without body text: the first shows a loading
 * message, the second says that the spec has none. Until the name arrives, the caller's label
 * stands in for it.
 */
function Definition({ detail, caseLabel }: { detail: CaseDetail | null; caseLabel: string }) {
  const fields = splitSpecText(detail?.specText ?? '');
  return (
    <section className="flex flex-col gap-2">
      <h3 className="text-xs text-mute">テストケース</h3>
      <p className="font-semibold wrap-anywhere">{detail?.name ?? caseLabel}</p>
      {fields.length > 0 ? (
        <dl className="flex flex-col gap-2">
          {fields.map(({ label, body }, index) => (
            <div key={index}>
              {label && <dt className="text-xs text-mute">{label}</dt>}
              <dd className="wrap-anywhere whitespace-pre-line">{body}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <p className="text-mute">{detail ? '仕様書に本文の記載がありません' : '仕様書の本文を読み込んでいます…'}</p>
      )}
      {detail?.specUrl && (
        <div>
          <OutsideLink href={detail.specUrl}>仕様書を開く</OutsideLink>
        </div>
      )}
    </section>
  );
}

/**
 * Renders nothing when the ledger has no entry or no time of judgement. The ticket identifier is
 * tied to that time and does not appear without it.
 */
const Judged = ({ current }: Pick<CaseDetail, 'current'>) =>
  current?.lastJudgedAt && (
    <p className="text-xs text-mute tabular-nums">
      判定 {new Date(current.lastJudgedAt).toLocaleString('ja-JP')}
      {current.issueIdentifier !== null && (
        <>
          {' / '}
          <span className="font-mono">{current.issueIdentifier}</span>
        </>
      )}
    </p>
  );
