import type { CloudRunErrorsView } from '#shared/incidents/cloudRunErrors';

interface Observed {
  checkedAt: number;
  /** What happened up to here is not new, whatever group it belongs to. */
  baseline: number;
  /** When each group of errors was last seen. */
  seen: Map<string, number>;
}

/** Knows which production errors are new. The first report of a project only sets the record. */
export function createProductionErrorSpeechTracker() {
  const projects = new Map<string, Observed>();
  return {
    /** What to say of a project's newest report: one sentence, however much is new in it. */
    observe(project: string, { environment, state, report }: CloudRunErrorsView): string[] {
      if (environment !== 'production' || state !== 'ok' || !report) return [];
      const checkedAt = Date.parse(report.checkedAt);
      const start = Date.parse(report.startTime);
      const end = Date.parse(report.endTime);
      const known = projects.get(project);
      if ([checkedAt, start, end].some(Number.isNaN) || (known && checkedAt <= known.checkedAt)) return [];

      const { baseline, seen } = known ?? { baseline: end, seen: new Map<string, number>() };
      let isNew = false;
      for (const { service, key, lastSeen, count } of report.groups) {
        const seenAt = Date.parse(lastSeen);
        if (Number.isNaN(seenAt) || seenAt > end || count === 0) continue;
        const identity = JSON.stringify([service, key]);
        const seenBefore = seen.get(identity) ?? baseline;
        if (known && seenAt > seenBefore) isNew = true;
        seen.set(identity, Math.max(seenAt, seenBefore));
      }
      const nextBaseline = Math.max(baseline, start);
      const stillSeen = new Map([...seen].filter(([, seenAt]) => seenAt >= nextBaseline));
      projects.set(project, { checkedAt, baseline: nextBaseline, seen: stillSeen });
      return isNew ? [`${project}の本番環境で、新しいエラーを検出しました。監視画面を確認してください。`] : [];
    },
    /** Forgets every other project. */
    retain(current: readonly string[]): void {
      for (const project of projects.keys()) if (!current.includes(project)) projects.delete(project);
    },
    reset(): void {
      projects.clear();
    },
  };
}
