/** To the second, as the records of changes need it: 2026/1/5 9:03:07. */
export function exactTime(time: string): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? time : date.toLocaleString('ja-JP');
}
