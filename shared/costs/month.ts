/** All costs are counted by UTC months: this is where the month of a time begins. */
export const utcMonthStart = (time: Date): Date => new Date(Date.UTC(time.getUTCFullYear(), time.getUTCMonth(), 1));
