import { useState } from 'react';

/**
 * Text fields over values that are stored elsewhere. They follow what is stored until somebody types; what
 * is typed stays, whatever arrives meanwhile, until it is stored itself.
 */
export function useTypedFields<Name extends string>(stored: Readonly<Record<Name, string>>) {
  const [typed, setTyped] = useState<Partial<Record<Name, string>>>({});
  const shown = (name: Name): string => typed[name] ?? stored[name];
  const wanted = (name: Name): string => shown(name).trim();
  return {
    /** What a save would send. */
    wanted,
    isChanged: (name: Name): boolean => wanted(name) !== stored[name],
    fieldProps: (name: Name) => ({
      value: shown(name),
      onChange: (event: { target: { value: string } }) => setTyped({ ...typed, [name]: event.target.value }),
    }),
    /** Lets go of what was typed and has been stored. People may have typed on since. */
    settle: (saved: Partial<Record<Name, string>>) =>
      setTyped((current) => {
        const rest = { ...current };
        for (const name in saved) if (rest[name]?.trim() === saved[name]) delete rest[name];
        return rest;
      }),
  };
}
