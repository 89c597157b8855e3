/** What people call the work of a job, by a word in its name. The first that fits counts. */
const OPERATIONS = [
  ['verify', '検証'],
  ['review', 'レビュー'],
  ['plan', '計画'],
  ['investigate', '調査'],
  ['implement', '実装'],
  ['reconcile', '後処理'],
  ['route', '経路判定'],
  ['rescue', '推奨対応'],
  ['merge', 'マージ'],
  ['deploy', 'デプロイ'],
] as const;

export function operationLabel(jobName: string): string {
  const name = jobName.toLowerCase();
  return OPERATIONS.find(([word]) => name.includes(word))?.[1] ?? jobName;
}
