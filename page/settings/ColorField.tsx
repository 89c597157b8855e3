/*
 * Edits one colour string through preset circles and a text field. Both read and write the same
 * value, which the parent holds, so typing a preset's digits also selects its circle. Each
 * keystroke is passed up, finished or not, so the parent has to check the colour before using it.
 */
import { Check } from 'lucide-react';
import { useId } from 'react';
import { PRESET_COLORS } from '#shared/accounts/standardWorkflow';
import { isValidColor } from '#shared/accounts/teamConfig';
import { Field, TextField } from '../kit';

interface ColorFieldProps {
  /**
   * May be half typed. It is lowered before being compared with the presets, so those must be
   * written in small letters to match.
   */
  value: string;
  onChange(color: string): void;
}

/** A colour from a few that go well together, or any other by its digits. */
export function ColorField({ value, onChange }: ColorFieldProps) {
  // Gives each instance its own radio group; with a shared name, two colour fields in one form
  // would unselect each other.
  const name = useId();
  const isValid = isValidColor(value);
  return (
    <Field label="色">
      <div role="radiogroup" aria-label="プリセット色" className="flex flex-wrap gap-1">
        {PRESET_COLORS.map((color) => (
          <label
            key={color}
            title={color}
            style={{ background: color }}
            className="flex size-7 cursor-pointer items-center justify-center rounded-full border-3 border-surface text-white has-checked:outline-2 has-checked:outline-ink has-focus-visible:outline-2 has-focus-visible:outline-accent"
          >
            <input
              type="radio"
              name={name}
              aria-label={color}
              checked={color === value.toLowerCase()}
              onChange={() => onChange(color)}
              className="peer sr-only"
            />
            <Check className="hidden size-3.5 peer-checked:block" strokeWidth={3} aria-hidden />
          </label>
        ))}
      </div>
      <div className="flex items-center gap-2">
        <span
          aria-hidden
          style={{ background: isValid ? value : undefined }}
          className="size-8 shrink-0 rounded-lg border border-line"
        />
        <TextField
          aria-label="色(16進)"
          aria-invalid={!isValid || undefined}
          placeholder="#5e6ad2"
          maxLength={7}
          spellCheck={false}
          value={value}
          onChange={(event) => onChange(event.target.value.trim())}
          className="w-32 font-mono"
        />
      </div>
    </Field>
  );
}
