import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { CaseDetail, CaseEvidenceItem, TraceAction } from '#shared/tests/evidence';
import { orRefusal } from '../shell';

/** Recordings come whole over the bridge. The address must be given up again: until then they stay in memory. */
function toBlobUrl(base64: string, contentType: string): string {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index += 1) bytes[index] = text.charCodeAt(index);
  return URL.createObjectURL(new Blob([bytes], { type: contentType }));
}

/** A video that can be played, or why not. */
interface Recording {
  url: string | null;
  error: string | null;
}

const readRecording = (key: string, teamName: string | null, failed: string): Promise<Recording> =>
  quillmark
    .fetchEvidenceFile({ key, teamName })
    .then((reply) =>
      reply.ok ? { url: toBlobUrl(reply.base64, reply.contentType), error: null } : { url: null, error: reply.error },
    )
    .catch(() => ({ url: null, error: failed }));

/** Reads a video for as long as it is shown. Null while it is on its way. Give each video a view of its own. */
export function useRecording(key: string | undefined, teamName: string | null, failed: string): Recording | null {
  const [recording, setRecording] = useState<Recording | null>(null);
  useEffect(() => {
    if (key === undefined) return;
    let isGone = false;
    const reading = readRecording(key, teamName, failed);
    reading.then((read) => !isGone && setRecording(read));
    return () => {
      isGone = true;
      reading.then(({ url }) => url !== null && URL.revokeObjectURL(url));
    };
  }, [key, teamName, failed]);
  return recording;
}

interface SavingTexts {
  saved(path: string | null): string;
  failed: string;
}

/** Lets people keep files of the evidence, and says how that went. */
export function useEvidenceSaving(teamName: string | null, { saved, failed }: SavingTexts) {
  const [savingKey, setSavingKey] = useState<string | null>(null);
  const [saveNotice, setNotice] = useState<string | null>(null);

  async function save({ key }: CaseEvidenceItem): Promise<void> {
    setSavingKey(key);
    setNotice(null);
    const reply = await orRefusal(quillmark.saveEvidenceFile({ key, teamName }), failed);
    if (!reply.ok) setNotice(reply.error);
    else if (reply.saved) setNotice(saved(reply.path));
    setSavingKey(null);
  }
  return { savingKey, saveNotice, save };
}

const FAILED = '証跡を読み込めませんでした';

const SAVING_TEXTS: SavingTexts = {
  saved: (path) => `保存しました: ${path ?? ''}`,
  failed: '保存できませんでした',
};

export type CaseEvidence = ReturnType<typeof useCaseEvidence>;

/** What the newest runs of a case left behind: the video, then the steps in it. Give each case a view of its own. */
export function useCaseEvidence(caseKey: string, teamName: string | null) {
  const [list, setList] = useState<{ items: CaseEvidenceItem[]; error: string | null } | null>(null);
  const [actions, setActions] = useState<readonly TraceAction[] | null>(null);
  const saving = useEvidenceSaving(teamName, SAVING_TEXTS);

  useEffect(() => {
    let isGone = false;
    orRefusal(quillmark.fetchCaseEvidence({ caseKey, teamName }), FAILED).then((reply) => {
      if (!isGone) setList(reply.ok ? { items: reply.evidence.items, error: null } : { items: [], error: reply.error });
    });
    return () => {
      isGone = true;
    };
  }, [caseKey, teamName]);

  const newest = (kind: CaseEvidenceItem['kind']) => list?.items.find((item) => item.kind === kind);
  const [video, trace] = [newest('video'), newest('trace')];
  const recording = useRecording(video?.key, teamName, FAILED);
  const isLoading = !list || (video !== undefined && !recording);

  const traceKey = isLoading ? undefined : trace?.key;
  useEffect(() => {
    if (traceKey === undefined) return;
    let isGone = false;
    // Without the steps the video still tells its story.
    quillmark.fetchEvidenceTrace({ key: traceKey, teamName }).then(
      (reply) => reply.ok && !isGone && setActions(reply.actions),
      () => {},
    );
    return () => {
      isGone = true;
    };
  }, [traceKey, teamName]);

  const hasFiles = !isLoading && (video ?? trace) !== undefined;
  return { isLoading, error: list?.error ?? null, video, trace, hasFiles, recording, actions, ...saving };
}

/** What the platform knows of a case; null until it is read, or when it can't be. */
export function useCaseDetail(caseKey: string, teamName: string | null): CaseDetail | null {
  const [detail, setDetail] = useState<CaseDetail | null>(null);
  useEffect(() => {
    let isGone = false;
    quillmark.fetchCaseDetail({ caseKey, teamName }).then(
      (reply) => reply.ok && !isGone && setDetail(reply.detail),
      () => {},
    );
    return () => {
      isGone = true;
    };
  }, [caseKey, teamName]);
  return detail;
}
