/*
 * Draws the switch for the stronger model and names the model that will implement the ticket. For
 * an incident it is shown as on and disabled, and its texts name the fixed incident models
 * instead.
 */
import { INCIDENT_IMPLEMENTATION_MODEL_NAME, INCIDENT_REVIEW_MODEL_NAME } from '#shared/incidents/incidentLabels';
import { Switch } from '../kit';

interface FableSwitchProps {
  /**
   * Has no effect on the display of an incident, but isn't changed by it either: once `incident`
   * is false, the caller's value shows again.
   */
  on: boolean;
  onChange(on: boolean): void;
  /** An incident has models of its own, and leaves no choice. */
  incident?: boolean;
}

const INCIDENT_MODELS = `障害対応では ${INCIDENT_IMPLEMENTATION_MODEL_NAME} で実装し、${INCIDENT_REVIEW_MODEL_NAME} でレビューします`;

/** Asks for the stronger model. The ticket says so with a label. */
export function FableSwitch({ on, onChange, incident = false }: FableSwitchProps) {
  // Used only for a ticket that is no incident.
  const model = on ? 'Claude Fable 5.2' : 'Claude Opus 5(既定)';
  return (
    <Switch
      aria-label="Fableで実装"
      checked={on || incident}
      disabled={incident}
      onChange={onChange}
      title={
        incident
          ? INCIDENT_MODELS
          : 'ONにすると実装ノードで Claude Fable 5.2 を使います(レビュー・検証は通常どおり)。トークン量は通常の約2倍になります'
      }
      hint={
        incident
          ? INCIDENT_MODELS
          : 'Fableで実装すると、通常(Opus 5)に比べてトークン量が約2倍になります。難しい実装だけONにしてください'
      }
      className="w-full"
    >
      <span className="flex flex-wrap items-baseline gap-x-3">
        <span className="font-semibold">Fableで実装</span>
        <span className="text-xs text-mute">
          実装は {incident ? `${INCIDENT_IMPLEMENTATION_MODEL_NAME}（障害対応で固定）` : model}
        </span>
      </span>
    </Switch>
  );
}
