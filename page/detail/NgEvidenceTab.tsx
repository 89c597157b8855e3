/*
 * Parses the ticket's description into cases and draws one block per case: the recording, the
 * expectation beside the tester's reasons, and the recorded actions. Each block calls its own
 * evidence and detail hooks, so its parts fill in as their data arrives. The block also owns the
 * link between player and timeline: the video reports its playback time into state, and the
 * timeline receives that time together with the ref to the video element. The smaller components
 * at the end choose between content and a sentence that says why there is none.
 */
import { type ReactNode, useRef, useState } from 'react';
import { EmptyState, Loading, Notice } from '../kit';
import { EvidenceFiles } from './EvidenceFiles';
import { EvidenceTimeline } from './EvidenceTimeline';
import { type CaseEvidence, useCaseDetail, useCaseEvidence } from './evidence';
import { formatEvidenceBytes, type LabelledText, splitObserved, splitSpecText } from './evidenceText';
import { type NgTicketCase, parseNgTicket } from './ngTicket';

interface NgEvidenceTabProps {
  description: string | null;
  teamName: string;
}

/** What the tester saw in each case of a finding. */
export function NgEvidenceTab({ description, teamName }: NgEvidenceTabProps) {
  const ticket = parseNgTicket(description);
  // Past this check the ticket is known to be a finding, so its cases and observations are read
  // without further tests.
  if (!ticket) return <EmptyState className="h-full" title="このチケットには結合テストのケース情報がありません" />;
  return (
    <div className="@container scroll-area flex h-full flex-col gap-6 px-5 py-4">
      <p className="text-xs leading-relaxed text-mute">
        テスターが操作したブラウザの録画です。動画は最新の NG 実行のもので、OK になった実行では残りません。
        操作の時系列をクリックすると、その場面へ飛びます。
      </p>
      {ticket.cases.map((entry) => (
        <CaseEvidenceBlock key={entry.caseKey} entry={entry} observed={ticket.observed} teamName={teamName} />
      ))}
    </div>
  );
}

interface CaseEvidenceBlockProps {
  entry: NgTicketCase;
  /**
   * Belongs to the ticket as a whole, not to the case. A ticket with three cases shows the same
   * reasons in all three blocks.
   */
  observed: readonly string[];
  teamName: string;
}

function CaseEvidenceBlock({ entry, observed, teamName }: CaseEvidenceBlockProps) {
  const { caseKey, caseId, name } = entry;
  // Hooks may not be called in a loop, so each case is a component of its own. That lets the
  // number of cases differ between tickets.
  const evidence = useCaseEvidence(caseKey, teamName);
  const detail = useCaseDetail(caseKey, teamName);
  // Null as long as no player is mounted, which is so while the evidence loads, after an error and
  // where there is no recording URL. Code that is given this ref has to allow for that.
  const video = useRef<HTMLVideoElement>(null);
  // Null until the video first reports a time, which keeps "not played yet" apart from second 0.
  // Each time update renders the block again.
  const [currentTime, setCurrentTime] = useState<number | null>(null);
  const reasons = splitObserved(observed);

  return (
    <section className="flex flex-col gap-3">
      <header>
        <h3 className="text-sm wrap-anywhere">
          <span className="font-mono">{caseId}</span> {name || detail?.name || caseKey}
        </h3>
        <p className="font-mono text-xs text-mute wrap-anywhere">{caseKey}</p>
      </header>
      <Video evidence={evidence}>
        <video
          ref={video}
          src={evidence.recording?.url ?? undefined}
          controls
          aria-label={`${name || caseKey} の録画`}
          onTimeUpdate={(event) => setCurrentTime(event.currentTarget.currentTime)}
          className="max-h-80 w-full rounded-lg bg-black"
        >
          <track kind="captions" />
        </video>
      </Video>
      <div className="grid gap-3 @min-[620px]:grid-cols-2">
        <Box title="この動画で確認していること">
          <Expectation specText={detail?.specText ?? null} />
          <h5 className="mt-3 text-xs text-mute">テスターが NG とした理由</h5>
          {reasons.length > 0 ? <TextFields fields={reasons} /> : <p className="text-mute">記録はありません</p>}
        </Box>
        <Box title="操作の時系列(クリックで動画をその場面へ)">
          <Steps evidence={evidence}>
            {(actions) => <EvidenceTimeline actions={actions} video={video} currentTime={currentTime} />}
          </Steps>
        </Box>
      </div>
      {evidence.hasFiles && <EvidenceFiles evidence={evidence} />}
    </section>
  );
}

/** The player, or why there is none. */
function Video({ evidence, children }: { evidence: CaseEvidence; children: ReactNode }) {
  // The order of the checks matters: loading and errors come first, so a missing video is reported
  // only once the answer is in. The video object supplies size, run and upload time, while
  // recording supplies the URL. A video without a URL therefore still shows its facts, under an
  // error in place of the player.
  const { isLoading, error, video, recording } = evidence;
  if (isLoading) return <Loading label="動画を読み込んでいます…" className="aspect-video rounded-lg bg-hover" />;
  if (error !== null) return <Notice tone="danger">{error}</Notice>;
  if (!video) {
    return (
      <p className="text-sm text-mute">
        このケースの動画はまだありません。記録機能を入れた後に NG と判定された実行から残ります。
      </p>
    );
  }
  return (
    <div>
      {recording?.url ? children : <Notice tone="danger">{recording?.error ?? '動画を再生できません'}</Notice>}
      <p className="mt-1 text-xs text-mute wrap-anywhere">
        {formatEvidenceBytes(video.bytes)} / 実行: {video.runId} / {new Date(video.uploadedAt).toLocaleString('ja-JP')}
      </p>
    </div>
  );
}

const Box = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="min-w-0 rounded-lg border border-line bg-raised px-3 py-2.5 text-sm leading-relaxed">
    <h4 className="mb-1.5 text-xs text-mute">{title}</h4>
    {children}
  </section>
);

/**
 * Keys are positions, as labels may repeat or be missing. A field without a label shows its body
 * alone, and line breaks in the body are kept.
 */
const TextFields = ({ fields }: { fields: readonly LabelledText[] }) => (
  <ul className="flex flex-col gap-1">
    {fields.map(({ label, body }, index) => (
      <li key={index} className="wrap-anywhere whitespace-pre-line">
        {label && <span className="text-mute">{label}: </span>}
        {body}
      </li>
    ))}
  </ul>
);

/** What should have happened: the line of the spec that says so, else how the spec begins. */
function Expectation({ specText }: { specText: string | null }) {
  const fields = splitSpecText(specText ?? '');
  // Takes the first label that contains the word, so 期待結果 matches as well. Given 手順, 期待結果 and 備考,
  // only the second is shown, relabelled 期待. With no match among five fields, the first three are
  // shown.
  const expected = fields.find(({ label }) => label.includes('期待'));
  if (fields.length === 0) return <p className="text-mute">仕様書の期待結果を読み込んでいます…</p>;
  return <TextFields fields={expected ? [{ ...expected, label: '期待' }] : fields.slice(0, 3)} />;
}

interface StepsProps {
  evidence: CaseEvidence;
  /**
   * A function rather than ready elements, so that it runs only for a list with at least one
   * action and receives it as non-null.
   */
  children(actions: NonNullable<CaseEvidence['actions']>): ReactNode;
}

function Steps({ evidence: { actions, trace }, children }: StepsProps) {
  if (actions && actions.length > 0) return <div className="scroll-area -mx-2 max-h-64">{children(actions)}</div>;
  // An empty list and a missing one mean different things. An empty list is truthy and says
  // nothing was recorded; without a list, the presence of a trace decides between still loading
  // and no trace kept.
  const text = actions
    ? '操作の記録がありません'
    : trace
      ? '操作の記録を読み込んでいます…'
      : 'この実行にはトレースが残っていません';
  return <p className="text-mute">{text}</p>;
}
