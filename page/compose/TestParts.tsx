/*
 * Holds small pieces for the forms that write a ticket test. The environment field reads the test
 * and sends its change through `update`, the notice and the status line show what they are given,
 * and the foldable section alone has state, namely whether it is open.
 */
import clsx from 'clsx';
import { ChevronDown, CircleCheck, CircleDashed } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { TEST_ENVIRONMENTS } from '#shared/compose/ticketTest';
import { Field, Fold, Select } from '../kit';
import type { TestFieldsProps } from './TicketTestBuilder';

/** What both ways of writing a ticket test have in common. */

export function EnvironmentField({ test, update }: Pick<TestFieldsProps, 'test' | 'update'>) {
  // A select yields a plain string. The cast holds because the options are built from the keys of
  // TEST_ENVIRONMENTS.
  return (
    <Field label="対象環境">
      <Select
        value={test.environment}
        onChange={(event) => update({ environment: event.target.value as typeof test.environment })}
      >
        {Object.entries(TEST_ENVIRONMENTS).map(([environment, label]) => (
          <option key={environment} value={environment}>
            {label}
          </option>
        ))}
      </Select>
    </Field>
  );
}

export const NoCredentials = () => (
  <p className="text-xs text-mute">パスワードなどの認証情報は記入しないでください。</p>
);

export function TestStatus({ ready, children }: { ready: boolean; children: ReactNode }) {
  // The status role lets a screen reader announce the text when it changes, so the icon can stay
  // hidden from it.
  const Icon = ready ? CircleCheck : CircleDashed;
  return (
    <p role="status" className={clsx('flex items-center gap-1.5 text-xs', ready ? 'text-success' : 'text-mute')}>
      <Icon aria-hidden className="size-3.5 shrink-0" />
      {children}
    </p>
  );
}

/** More of the form, closed until somebody wants it. */
export function Foldable({ label, children }: { label: string; children: ReactNode }) {
  // Kept here and not in the draft, so the section is closed again whenever it is built anew.
  const [open, setOpen] = useState(false);
  // Links the button to the part it opens, for aria-controls.
  const id = useId();
  return (
    <div>
      <button
        type="button"
        aria-expanded={open}
        aria-controls={id}
        onClick={() => setOpen(!open)}
        className="flex min-h-7 cursor-pointer items-center gap-1.5 text-xs font-semibold text-accent"
      >
        <ChevronDown
          aria-hidden
          className={clsx('size-3.5 transition-transform duration-200', !open && '-rotate-90')}
        />
        {label}
      </button>
      <Fold id={id} open={open} className="transition-[grid-template-rows] duration-200 ease-out">
        <div className="pt-3 pb-1">{children}</div>
      </Fold>
    </div>
  );
}
