/**
 * Gives order and operation records keyed by project, with times counted back from the `now`
 * passed in, so that their age is the same whenever they are built: 3 * 1440 minutes is three days
 * ago.
 */
const minutesBefore = (now: Date, minutes: number) => new Date(now.getTime() - minutes * 60_000).toISOString();

export const sampleOrders = (now: Date) => ({
  pelorin: { updatedAt: minutesBefore(now, 95), mode: 'serial', queue: ['PEL-501', 'PEL-500', 'PEL-513'] },
});

export const sampleOperations = (now: Date) => ({
  pelorin: {
    projectKey: 'pelorin',
    inProduction: false,
    autoMergeHumanVerified: true,
    note: '検証環境で先行ユーザー3社が利用中。窓口: 水原',
    chatworkRoomId: '',
    updatedAt: minutesBefore(now, 3 * 1440),
    updatedBy: '水原みずほ',
  },
  fendral: {
    projectKey: 'fendral',
    inProduction: true,
    autoMergeHumanVerified: false,
    note: '毎朝6時台に現場の利用が集中します。反映は18時以降に。',
    chatworkRoomId: '312894057',
    updatedAt: minutesBefore(now, 11 * 1440),
    updatedBy: '高梨匠',
  },
});
