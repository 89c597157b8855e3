import clsx from 'clsx';
import type { ReactNode } from 'react';
import { Field, Panel, TextField } from '../kit';
import { StepHeading } from './StepHeading';

interface TypedConfirmationProps {
  /** What is confirmed, for assistive technology. */
  label: string;
  title: string;
  explanation: string;
  /** What the expected text is. */
  subject: string;
  expected: string;
  typed: string;
  onType(typed: string): void;
  disabled: boolean;
  /** Customers work with what is written to. */
  isProduction: boolean;
  /** What is still to do, or that all is ready. */
  help: string;
  /** The buttons. */
  children: ReactNode;
}

/** Before data is written, people type where it will be: nobody changes an environment by a slip of the hand. */
export function TypedConfirmation(props: TypedConfirmationProps) {
  const { label, title, explanation, subject, expected, typed, onType, disabled, isProduction, help } = props;
  return (
    <Panel
      aria-label={label}
      title={<StepHeading number="2" title={title} />}
      className={clsx(isProduction && 'border-warning!')}
    >
      <p className="text-sm text-pretty">{explanation}</p>
      <Field
        label={
          <>
            {subject}: <code className="font-mono text-sm text-ink">{expected}</code>
          </>
        }
        hint={<span aria-live="polite">{help}</span>}
        className="mt-3"
      >
        <div className="flex flex-wrap items-center gap-2">
          <TextField
            aria-label="確認入力"
            autoComplete="off"
            autoCapitalize="off"
            spellCheck={false}
            placeholder={`「${expected}」と入力`}
            disabled={disabled}
            value={typed}
            onChange={(event) => onType(event.target.value)}
            className="w-64! font-mono"
          />
          {props.children}
        </div>
      </Field>
    </Panel>
  );
}
