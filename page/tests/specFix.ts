import { useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { AppSettings } from '#shared/core/settings';
import type { IntegrationCase, TestUnit } from '#shared/tests/records';
import { orRefusal } from '../shell';

/** Declares what a failed case found to be right, and has the spec follow it. One request at a time. */
export function useSpecFix({ teamName }: Pick<AppSettings, 'teamName'>) {
  const [specFixingCaseId, setFixing] = useState<string | null>(null);
  const [specFixError, setError] = useState<string | null>(null);
  /** The cases whose fix was taken on, for as long as the view is shown. */
  const [specFixedCaseIds, setFixed] = useState<ReadonlySet<string>>(new Set());
  const isBusy = useRef(false);

  async function markSpecOk(
    unit: Pick<TestUnit, 'id' | 'name' | 'specDoc'>,
    { caseId, name, details }: Pick<IntegrationCase, 'caseId' | 'name' | 'details'>,
  ): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    setFixing(caseId);
    setError(null);
    const reply = await orRefusal(
      quillmark.markSpecOk({
        teamName,
        unitId: unit.id,
        unitName: unit.name,
        specDoc: unit.specDoc,
        caseId,
        caseName: name,
        details,
      }),
      '仕様書修正を依頼できませんでした',
    );
    if (reply.ok) setFixed((fixed) => new Set(fixed).add(caseId));
    else setError(reply.error);
    isBusy.current = false;
    setFixing(null);
  }

  return { specFixingCaseId, specFixError, specFixedCaseIds, markSpecOk };
}
