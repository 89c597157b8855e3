/*
 * Offers the trace and the video of a test case for saving, and links to the trace viewer. What is
 * being saved and how it went live in the `evidence` object from the caller; a press calls its
 * `save`, and the changed `savingKey` and `saveNotice` come back through the props.
 */
import { Download, ExternalLink } from 'lucide-react';
import { type CaseEvidenceItem, PLAYWRIGHT_TRACE_VIEWER_URL } from '#shared/tests/evidence';
import { Button, buttonLook } from '../kit';
import type { CaseEvidence } from './evidence';
import { formatEvidenceBytes } from './evidenceText';

/** The ways to keep the evidence of a case, and to replay it elsewhere. For a case that `hasFiles`. */
export function EvidenceFiles({ evidence, hint }: { evidence: CaseEvidence; hint?: string }) {
  // `savingKey` is null when nothing is being saved, and otherwise names the one file under way.
  // While the trace is being saved, its own button is busy and the video's is disabled; with null,
  // neither applies.
  const { video, trace, savingKey, saveNotice, save } = evidence;
  // One file at a time, so that people read how each went.
  const isSavingOther = ({ key }: CaseEvidenceItem) => savingKey !== null && savingKey !== key;
  // The hint belongs to the trace and its viewer, so a case with only a video does not show it.
  // The viewer link opens the viewer's page without the file: people save the trace first and load
  // it there themselves.
  return (
    <div className="flex w-full flex-wrap items-center gap-2">
      {trace && (
        <>
          <Button
            size="small"
            busy={savingKey === trace.key}
            disabled={isSavingOther(trace)}
            icon={<Download aria-hidden className="size-3.5" />}
            onClick={() => save(trace)}
          >
            トレースを保存({formatEvidenceBytes(trace.bytes)})
          </Button>
          <a
            href={PLAYWRIGHT_TRACE_VIEWER_URL}
            target="_blank"
            rel="noreferrer"
            className={buttonLook('quiet', 'small')}
          >
            {new URL(PLAYWRIGHT_TRACE_VIEWER_URL).host} で開く
            <ExternalLink aria-hidden className="size-3" />
          </a>
          {hint && <span className="min-w-0 flex-1 basis-60 text-xs text-mute">{hint}</span>}
        </>
      )}
      {video && (
        <Button
          size="small"
          busy={savingKey === video.key}
          disabled={isSavingOther(video)}
          icon={<Download aria-hidden className="size-3.5" />}
          onClick={() => save(video)}
          className="ml-auto"
        >
          動画を保存
        </Button>
      )}
      {saveNotice && (
        <p role="status" className="w-full text-xs text-mute wrap-anywhere">
          {saveNotice}
        </p>
      )}
    </div>
  );
}
