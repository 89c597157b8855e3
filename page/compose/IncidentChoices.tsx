/*
 * Holds the parts of the incident form that don't depend on a particular store: a choice of
 * severity, and a line naming the models that implement and check the change. The choice is
 * controlled, so the checked option follows `value` and a click only reports the severity.
 */
import { ArrowRight } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import {
  INCIDENT_IMPLEMENTATION_MODEL_NAME,
  INCIDENT_REVIEW_MODEL_NAME,
  type IncidentSeverity,
  SEVERITIES,
} from '#shared/incidents/incidentLabels';

interface SeverityChoiceProps {
  label: string;
  value: IncidentSeverity;
  onChange(severity: IncidentSeverity): void;
  /**
   * Needs an entry for each severity, as the title is read without a check. The note may be left
   * out, and then its line is too.
   */
  texts: Readonly<Record<IncidentSeverity, { title: ReactNode; note?: string }>>;
  disabled?: boolean;
}

/**
 * The options stand in the order of `SEVERITIES`, whatever the order of the keys in `texts`.
 */
export function SeverityChoice({ label, value, onChange, texts, disabled }: SeverityChoiceProps) {
  // Radio buttons with one name exclude each other, so a name of its own keeps this group apart
  // from another one on the page.
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className="grid grid-cols-2 gap-2">
      {SEVERITIES.map((severity) => (
        <label
          key={severity}
          className="flex cursor-pointer items-start gap-2.5 rounded-card border border-line bg-surface px-3 py-2.5 text-sm hover:border-danger/60 has-checked:border-danger has-checked:bg-danger/8 has-focus-visible:outline-2 has-focus-visible:outline-accent has-disabled:cursor-default has-disabled:opacity-60"
        >
          <input
            type="radio"
            name={name}
            value={severity}
            checked={severity === value}
            disabled={disabled}
            onChange={() => onChange(severity)}
            className="mt-1 accent-danger outline-none"
          />
          <span className="min-w-0">
            <span className="block font-semibold">{texts[severity].title}</span>
            {texts[severity].note && <span className="block text-xs text-mute">{texts[severity].note}</span>}
          </span>
        </label>
      ))}
    </div>
  );
}

/** Who mends an incident, and who looks the change over. */
export const IncidentModels = () => (
  <p className="flex flex-wrap items-center gap-x-1.5 text-xs">
    <span>
      <span className="font-semibold">{INCIDENT_IMPLEMENTATION_MODEL_NAME}</span> 実装
    </span>
    <ArrowRight aria-hidden className="size-3 text-mute" />
    <span>
      <span className="font-semibold">{INCIDENT_REVIEW_MODEL_NAME}</span> レビュー
    </span>
  </p>
);
