/*
 * Draws the incident response page: a form for the report, the findings of the investigation, and
 * the panel that makes a ticket of them. The page keeps no state of its own beyond a reference for
 * scrolling; the form's input and the course of the investigation live in the incident store. It
 * works out whether the project can be investigated at all and hands the reason down to the form.
 */
import { Siren } from 'lucide-react';
import { useRef } from 'react';
import { cloudflareQaProjectKeyFor, normalizedProjectName, qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { INCIDENT_INVESTIGATION_MODEL_NAME } from '#shared/incidents/incidentLabels';
import { Button, Notice, Page, PageHeading } from '../kit';
import { IncidentComposer } from './IncidentComposer';
import { IncidentInvestigation } from './IncidentInvestigation';
import { IncidentTicketPanel } from './IncidentTicketPanel';
import { useIncidentStore } from './incidentStore';

interface IncidentPageProps {
  settings: AppSettings;
  onOpenSettings(): void;
}

/** From a report in somebody's own words to the cause, a ticket, and agents that mend it. */
export function IncidentPage({ settings, onOpenSettings }: IncidentPageProps) {
  // A project already named in the store's input wins over the one in the settings.
  const teamName = useIncidentStore(({ input }) => input.teamName) ?? settings.teamName;
  const results = useRef<HTMLDivElement>(null);
  const hasRepository = qaRepoFor(settings, teamName) !== null;
  // The missing repository is tested first, so it is the message shown when both are missing. It
  // is also the one case that comes with a button to the settings.
  const blocked = !hasRepository
    ? 'このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください'
    : cloudflareQaProjectKeyFor(teamName) === null
      ? 'このプロジェクトはCloudflare質問機能に未登録のため、障害調査を実行できません'
      : null;

  function investigate() {
    // The scroll waits for the next animation frame, because the results box is hidden while it is
    // empty and has no place to scroll to.
    useIncidentStore.getState().investigate(teamName);
    // What was asked for begins below a long form.
    requestAnimationFrame(() => results.current?.scrollIntoView({ block: 'nearest' }));
  }

  return (
    <Page>
      <PageHeading eyebrow="Incident response" icon={<Siren />} title="障害対応">
        障害の内容を書くと、{INCIDENT_INVESTIGATION_MODEL_NAME} が {normalizedProjectName(teamName)}{' '}
        のコードを調査して原因と対応方法を起案します。
        内容を確認したら、そのまま障害対応チケットを発行して最優先レーンを起動できます。
      </PageHeading>
      {blocked !== null && (
        <Notice
          tone="warning"
          action={
            !hasRepository && (
              <Button size="small" onClick={onOpenSettings}>
                設定を開く
              </Button>
            )
          }
        >
          {blocked}
        </Notice>
      )}
      <IncidentComposer settings={settings} teamName={teamName} blocked={blocked} onInvestigate={investigate} />
      <div ref={results} className="scroll-mb-4 empty:hidden">
        <IncidentInvestigation />
      </div>
      <IncidentTicketPanel />
    </Page>
  );
}
