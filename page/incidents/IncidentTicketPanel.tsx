/*
 * Shows the last step of an incident: first a form with a drafted ticket, then the outcome once
 * the ticket exists. Everything comes from the incident store, so the step on screen follows from
 * its fields and not from local state. Editing writes to the draft in the store, creating is
 * started there, and the arrival of a created ticket swaps the form for the result. Resetting the
 * store leads on to the next incident.
 */
import { CircleCheck, RotateCcw, TicketPlus } from 'lucide-react';
import { normalizedProjectName } from '#shared/core/registry';
import {
  INCIDENT_IMPLEMENTATION_MODEL_NAME,
  INCIDENT_REVIEW_MODEL_NAME,
  incidentSeverityLabel,
} from '#shared/incidents/incidentLabels';
import type { CreatedIncident } from '#shared/incidents/lane';
import { IncidentModels } from '../compose';
import { CopyLinkButton } from '../detail';
import { Button, Field, Fields, Notice, Panel, TextArea, TextField } from '../kit';
import { useIncidentStore } from './incidentStore';

/** Turns what was found into a ticket that agents mend at once. */
export function IncidentTicketPanel() {
  const { busy, answer, investigated, created } = useIncidentStore();
  // A new run hides the panel at once, even if an earlier answer is still held. The form gets the
  // project that was investigated, not the one now in the input, so its text stays true to the
  // findings.
  if (busy || answer === null || !investigated) return null;
  return created ? <CreatedTicket ticket={created} /> : <TicketForm teamName={investigated.teamName} />;
}

function TicketForm({ teamName }: { teamName: string }) {
  const { draft, analysis, input, creating, createError } = useIncidentStore();
  // Actions are read once without a subscription; the fields above come through the hook, so that
  // typing redraws the form.
  const { setDraft, createTicket } = useIncidentStore.getState();
  const { severity } = input;
  return (
    <Panel icon={<TicketPlus className="size-4" aria-hidden />} title="障害対応チケットを発行">
      <div className="flex flex-col gap-4">
        <p className="text-sm text-mute">
          {normalizedProjectName(teamName)}
          の「課題発生」へ優先度「緊急」・ラベル「障害対応」つきで、担当者を自分に設定して作成します。通常キューを迂回して最優先レーンへ投入します。
        </p>
        {analysis?.summary && <p className="text-sm wrap-anywhere">AIの要約: {analysis.summary}</p>}
        <Fields busy={creating} className="flex flex-col gap-4">
          <Field label="題名">
            <TextField
              aria-label="チケットの題名"
              maxLength={500}
              value={draft.title}
              onChange={(event) => setDraft({ title: event.target.value })}
            />
          </Field>
          <details>
            <summary className="min-h-7 cursor-pointer text-sm text-mute hover:text-ink">
              本文を確認・編集(障害内容と調査結果を自動で載せています)
            </summary>
            <TextArea
              aria-label="チケットの本文"
              rows={14}
              value={draft.body}
              onChange={(event) => setDraft({ body: event.target.value })}
              className="mt-1.5 font-mono text-xs!"
            />
          </details>
        </Fields>
        <div className="rounded-card border border-line bg-raised px-3 py-2.5">
          <p className="mb-1 text-xs text-mute">専用実行プロファイル · 重大度 {incidentSeverityLabel(severity)}</p>
          <IncidentModels />
        </div>
        {createError !== null && <Notice tone="danger">{createError}</Notice>}
        <Button
          tone="accent"
          busy={creating}
          disabled={!creating && draft.title.trim() === ''}
          onClick={createTicket}
          className="self-start"
        >
          {creating ? '発行中' : `${severity}で障害対応チケットを発行`}
        </Button>
      </div>
    </Panel>
  );
}

/**
 * The ticket exists in each of these cases; only the start of the lane differs.
 */
function laneText({ incidentStarted, uncertain }: CreatedIncident): string {
  if (incidentStarted) {
    return `障害対応レーンを起動しました。${INCIDENT_IMPLEMENTATION_MODEL_NAME} が最優先で修正に着手し、${INCIDENT_REVIEW_MODEL_NAME} がレビューします。`;
  }
  // Only a start that is known to have failed is told with the way to retry. An uncertain one may
  // have begun, so its text says just that it could not be confirmed.
  return uncertain
    ? 'チケットは作成しましたが、障害対応レーンを起動できたか確認できませんでした。'
    : 'チケットは作成しましたが、障害対応レーンは起動できませんでした。ボードのチケット詳細から「障害対応を開始」で再試行できます。';
}

/** The button that was pressed has gone with its form, and the keyboard with it. */
function takeLostFocus(element: HTMLElement | null) {
  // The browser falls back to the body when the focused element is removed, so focus that the user
  // has since put elsewhere is left alone. React calls this with null on unmount, which does
  // nothing. It stands outside the component to keep one identity: a new function on each render
  // would be attached again and could take the focus again.
  if (document.activeElement === document.body) element?.focus({ preventScroll: true });
}

/**
 * The paragraph needs its tabIndex of -1 to accept focus from the script while staying out of the
 * tab order. A warning is shown beside the lane's outcome and does not replace it.
 */
function CreatedTicket({ ticket }: { ticket: CreatedIncident }) {
  const { identifier, url, warning } = ticket;
  return (
    <Panel
      icon={<CircleCheck className="size-4" aria-hidden />}
      title={`障害対応チケット ${identifier} を発行しました`}
    >
      <div className="flex flex-col gap-3">
        <p ref={takeLostFocus} role="status" tabIndex={-1} className="text-sm outline-none">
          {laneText(ticket)}
        </p>
        {warning !== null && <Notice tone="warning">{warning}</Notice>}
        <div className="flex items-center gap-2">
          <CopyLinkButton url={url} />
          <Button
            size="small"
            icon={<RotateCcw className="size-3.5" />}
            onClick={() => useIncidentStore.getState().reset()}
          >
            次の障害へ
          </Button>
        </div>
      </div>
    </Panel>
  );
}
