/*
 * Builds the Markdown body and the fallback title of an incident's ticket from the report and the
 * investigation's answer, without keeping any state.
 */
import { INCIDENT_INVESTIGATION_MODEL_NAME } from '#shared/incidents/incidentLabels';
import { type IncidentReport, stripIncidentTicketBlock } from '#shared/incidents/investigation';
import { QA_ENVIRONMENT_LABELS } from '#shared/voice/environments';

const TITLE_MAX = 80;

/** The ticket's text: what was reported, and what the investigation has found. */
export function buildIncidentTicketBody(
  { report, imageUrls, environment }: Omit<IncidentReport, 'teamName'>,
  answer: string,
): string {
  // Null means that no environment was chosen, so the note names the code alone as the source.
  const scope = environment === null ? 'コードのみ' : `${QA_ENVIRONMENT_LABELS[environment]}環境`;
  return [
    '## 障害内容',
    report.trim(),
    ...(imageUrls.length > 0 ? ['', ...imageUrls.map((url) => `![障害のスクリーンショット](${url})`)] : []),
    '',
    '## 調査結果と対応方法',
    `_${INCIDENT_INVESTIGATION_MODEL_NAME} が${scope}を参照して調査した結果です。内容を確認のうえ着手してください。_`,
    '',
    stripIncidentTicketBlock(answer),
  ].join('\n');
}

/** The title of a ticket that the investigation gave none. */
export function fallbackIncidentTitle(report: string): string {
  const line = report.split('\n').find((text) => text.trim() !== '');
  const title = line?.trim() ?? '障害対応';
  // The ellipsis comes on top of the limit: 81 characters become 80 and the ellipsis.
  return title.length > TITLE_MAX ? `${title.slice(0, TITLE_MAX)}…` : title;
}
