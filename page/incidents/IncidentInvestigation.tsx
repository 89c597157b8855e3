/*
 * Shows the progress, the error and the answer of an investigation, read from the same store that
 * the report form writes to. The three parts are tested separately, so an earlier answer can stay
 * visible beside an error or a new run if the store still holds it.
 */
import { Check, Copy, SearchCode } from 'lucide-react';
import { INCIDENT_INVESTIGATION_MODEL_NAME } from '#shared/incidents/incidentLabels';
import { Badge, Button, Notice, Panel } from '../kit';
import { Markdown, useCopying } from '../shell';
import { AnswerProgress } from '../voice';
import { useIncidentStore } from './incidentStore';

/** How far the investigation has come, and what it has found. */
export function IncidentInvestigation() {
  const { busy, progress, startedAt, answer, error } = useIncidentStore();
  // Before the first run there is nothing to show, so the whole panel is left out. An empty string
  // as answer or error would still count as a result, since only null is tested.
  if (!busy && answer === null && error === null) return null;
  return (
    <Panel
      icon={<SearchCode className="size-4" aria-hidden />}
      title="調査結果と対応方法"
      actions={
        <>
          <Badge>{INCIDENT_INVESTIGATION_MODEL_NAME}</Badge>
          {answer !== null && <CopyAnswer text={answer} />}
        </>
      }
    >
      {busy && (
        <div className="flex flex-col gap-2">
          <AnswerProgress title="障害を調査しています" progress={progress} startedAt={startedAt} />
          <p className="pl-9.5 text-xs text-mute">調査中に他のページへ移動しても処理は続きます。</p>
        </div>
      )}
      {error !== null && <Notice tone="danger">{error}</Notice>}
      {answer !== null && (
        <div className="scroll-area -m-4 max-h-[60vh] p-4">
          <Markdown>{answer}</Markdown>
        </div>
      )}
    </Panel>
  );
}

/**
 * Copies the Markdown source, not the rendered text. Label and icon both follow `copied`.
 */
function CopyAnswer({ text }: { text: string }) {
  const { copied, copy } = useCopying();
  return (
    <Button
      size="small"
      icon={copied ? <Check className="size-3.5 text-success" /> : <Copy className="size-3.5" />}
      onClick={() => copy(text)}
    >
      {copied ? 'コピーしました' : 'コピー'}
    </Button>
  );
}
