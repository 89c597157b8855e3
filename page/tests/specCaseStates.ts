import { useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { TestUnit } from '#shared/tests/records';
import { orRefusal } from '../shell';
import { parseSpecCases } from './specCases';
import type { SpecCaseState } from './UnitCases';

/** The cases of the specs that people asked for, by unit id. Each spec is read once while the view is shown. */
export function useSpecCaseStates(teamName: string) {
  const [states, setStates] = useState<Readonly<Record<string, SpecCaseState>>>({});
  const asked = useRef(new Set<string>());

  async function load({ id, specDoc }: TestUnit): Promise<void> {
    if (specDoc === null || asked.current.has(id)) return;
    asked.current.add(id);
    const put = (state: SpecCaseState) => setStates((known) => ({ ...known, [id]: state }));
    put('loading');
    const reply = await orRefusal(quillmark.fetchTestSpec({ path: specDoc, teamName }), '');
    put(reply.ok ? parseSpecCases(reply.markdown) : 'error');
  }
  return { states, load };
}
