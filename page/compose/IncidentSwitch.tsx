/*
 * Turns the new ticket into an incident and lets its severity be chosen. The ticket form's store
 * holds the state, and a severity other than null is what makes the ticket an incident. It opens
 * the lower part with the severity choice and the models.
 */
import clsx from 'clsx';
import { INCIDENT_ISSUE_PRIORITY } from '#shared/incidents/incidentLabels';
import { Badge, Eyebrow, Switch } from '../kit';
import { useTicketForm } from './formContext';
import { IncidentModels, SeverityChoice } from './IncidentChoices';

const TEXTS = {
  P0: { title: 'P0 サービス停止', note: '全体影響・即時対応' },
  P1: { title: 'P1 重大な機能障害', note: '主要機能・最優先' },
};

/** Makes the new ticket an incident, which agents mend as soon as it exists. */
export function IncidentSwitch() {
  // Picks just the two members used here from the form.
  const { severity, change } = useTicketForm(({ incidentSeverity, change }) => ({
    severity: incidentSeverity,
    change,
  }));
  // Switching on starts with P1 and sets the incident priority in the same change, so the two
  // arrive together. Switching off passes only the null severity and names no priority.
  const toggle = (on: boolean) =>
    change(on ? { incidentSeverity: 'P1', priority: INCIDENT_ISSUE_PRIORITY } : { incidentSeverity: null });
  return (
    <section
      aria-label="障害対応"
      className={clsx('rounded-card border px-3 py-2', severity ? 'border-danger/50 bg-danger/5' : 'border-line')}
    >
      <Switch
        aria-label="障害対応として起票"
        checked={severity !== null}
        onChange={toggle}
        hint="通常キューを迂回し、実装とレビューを最優先レーンで開始します"
        className="w-full"
      >
        <span className="flex h-5 items-center gap-2 font-semibold">
          障害対応として起票
          {severity && <Badge tone="danger">INCIDENT</Badge>}
        </span>
      </Switch>
      {severity && (
        <div className="flex flex-col gap-2 pt-2 pb-1">
          <Eyebrow className="text-danger!">Incident severity</Eyebrow>
          <SeverityChoice
            label="Incident severity"
            value={severity}
            onChange={(chosen) => change({ incidentSeverity: chosen })}
            texts={TEXTS}
          />
          <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
            <IncidentModels />
            <span className="text-xs text-mute">優先度は「緊急」に固定</span>
          </div>
        </div>
      )}
    </section>
  );
}
