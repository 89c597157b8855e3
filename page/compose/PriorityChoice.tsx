/*
 * Draws one chip for each priority option, marks the one equal to the current priority, and
 * reports a click through onChange; the choice itself is held by the parent.
 */
import { ChevronDown, ChevronsUp, Equal, Flame, type LucideIcon } from 'lucide-react';
import { PRIORITY_OPTIONS } from '../board';
import { ChoiceChip, ChoiceGroup } from './ChoiceChip';

/**
 * Keyed by the option's value. The map is partial, so an option without an entry here still gets
 * its chip, just without an icon.
 */
const PRIORITY_ICONS: Readonly<Partial<Record<number, LucideIcon>>> = {
  1: Flame,
  2: ChevronsUp,
  3: Equal,
  4: ChevronDown,
};

interface PriorityChoiceProps {
  priority: number;
  onChange(priority: number): void;
  disabled?: boolean;
}

export function PriorityChoice({ priority, onChange, disabled }: PriorityChoiceProps) {
  return (
    <ChoiceGroup label="優先度">
      {PRIORITY_OPTIONS.map(({ value, label }) => {
        const Icon = PRIORITY_ICONS[value];
        return (
          <ChoiceChip
            key={value}
            chosen={value === priority}
            disabled={disabled}
            onClick={() => onChange(value)}
            icon={Icon && <Icon aria-hidden className="size-3.5 shrink-0" />}
          >
            {label}
          </ChoiceChip>
        );
      })}
    </ChoiceGroup>
  );
}
