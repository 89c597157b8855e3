import { Layers, ListChecks } from 'lucide-react';
import { useId } from 'react';
import type { CopyScope } from '#shared/maintenance/copies';
import { ChoiceCard } from './ChoiceCard';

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

export function CopyScopeSwitch({ scope, onChange }: CopyScopeSwitchProps) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label="コピーする範囲" className="grid grid-cols-2 gap-2">
      {SCOPE_OPTIONS.map(({ scope: option, label, description, icon: Icon }) => (
        <ChoiceCard
          key={option}
          type="radio"
          name={name}
          title={label}
          icon={<Icon aria-hidden className="size-4 text-accent" />}
          checked={option === scope}
          onChange={() => onChange(option)}
        >
          {description}
        </ChoiceCard>
      ))}
    </div>
  );
}
