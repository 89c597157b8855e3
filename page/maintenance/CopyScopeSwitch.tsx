/*
 * Renders the copy scopes as a pair of toggle buttons and keeps no state of its own. The pressed
 * look and the check mark follow the scope prop, and a click just reports the option through
 * onChange, so nothing changes on screen until the parent passes the new scope back.
 */
import { Check, Layers, ListChecks } from 'lucide-react';
import type { CopyScope } from '#shared/maintenance/copies';
import { choiceLook } from './ChoiceCard';

/**
 * With as const each scope keeps its literal type, 'collections' or 'tree', instead of widening to
 * string, so the option can be passed on as a CopyScope without a cast.
 */
const SCOPE_OPTIONS = [
  { scope: 'collections', label: 'コレクションを選ぶ', description: '直下のドキュメントだけ', icon: ListChecks },
  {
    scope: 'tree',
    label: 'マスタ・トランザクションを丸ごとコピー',
    description: 'サブコレクションを含む全件',
    icon: Layers,
  },
] as const;

interface CopyScopeSwitchProps {
  scope: CopyScope;
  onChange(scope: CopyScope): void;
}

export const CopyScopeSwitch = ({ scope, onChange }: CopyScopeSwitchProps) => (
  <fieldset aria-label="コピーする範囲" className="grid grid-cols-2 gap-2">
    {SCOPE_OPTIONS.map(({ scope: option, label, description, icon: Icon }) => (
      <button
        key={option}
        type="button"
        aria-pressed={option === scope}
        onClick={() => onChange(option)}
        className={choiceLook}
      >
        <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-accent" />
        <span className="min-w-0 flex-1">
          <span className="block font-semibold">{label}</span>
          <span className="block text-xs text-mute">{description}</span>
        </span>
        {option === scope && <Check aria-hidden className="mt-0.5 size-4 shrink-0 text-accent" />}
      </button>
    ))}
  </fieldset>
);
