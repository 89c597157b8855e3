import { useState } from 'react';

/** A form's masked fields: what is typed in them, their properties by name, and the way to empty them all. */
export function usePasswords<Name extends string>(...names: readonly Name[]) {
  const empty = () => Object.fromEntries(names.map((name) => [name, ''])) as Record<Name, string>;
  const [passwords, setPasswords] = useState(empty);
  return {
    passwords,
    clearPasswords: () => setPasswords(empty()),
    passwordField: (name: Name) => ({
      type: 'password',
      required: true,
      maxLength: 128,
      value: passwords[name],
      onChange: (event: { target: { value: string } }) => setPasswords({ ...passwords, [name]: event.target.value }),
    }),
  };
}
