import { Siren } from 'lucide-react';
import { useRef } from 'react';
import { cloudflareQaProjectKeyFor, normalizedProjectName, qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { INCIDENT_INVESTIGATION_MODEL_NAME } from '#shared/incidents/incidentLabels';
import { Button, Notice } from '../kit';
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
  const teamName = useIncidentStore(({ input }) => input.teamName) ?? settings.teamName;
  const results = useRef<HTMLDivElement>(null);
  const hasRepository = qaRepoFor(settings, teamName) !== null;
  const blocked = !hasRepository
    ? 'このプロジェクトの参照リポジトリが未設定です。設定ページで指定してください'
    : cloudflareQaProjectKeyFor(teamName) === null
      ? 'このプロジェクトはCloudflare質問機能に未登録のため、障害調査を実行できません'
      : null;

  function investigate() {
    useIncidentStore.getState().investigate(teamName);
    // What was asked for begins below a long form.
    requestAnimationFrame(() => results.current?.scrollIntoView({ block: 'nearest' }));
  }

  return (
    <div className="scroll-area h-full">
      <div className="mx-auto flex max-w-4xl flex-col gap-4 px-6 py-6">
        <header className="theme-page-heading">
          <p className="text-[10px] font-semibold tracking-[0.18em] text-accent uppercase">Incident response</p>
          <h1 className="flex items-center gap-2 text-2xl font-bold">
            <Siren className="size-5 text-accent" aria-hidden />
            障害対応
          </h1>
          <p className="mt-1 text-sm text-pretty text-mute">
            障害の内容を書くと、{INCIDENT_INVESTIGATION_MODEL_NAME} が {normalizedProjectName(teamName)}{' '}
            のコードを調査して原因と対応方法を起案します。
            内容を確認したら、そのまま障害対応チケットを発行して最優先レーンを起動できます。
          </p>
        </header>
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
      </div>
    </div>
  );
}
