import { setTimeout as delay } from 'node:timers/promises';
import { startPractice } from '../../practice/server';
import { openWindow, startConsole } from '../console';
import { type Measurement, median } from './measurement';

/** How long the page waits until the test driver has left: it hears of every call too, and people have none. */
const LEAVE_MS = 500;

export const bridge: Measurement = {
  name: 'A bridge call with a small reply',
  limit: 1,
  unit: ' ms',
  async measure() {
    const practice = await startPractice();
    const { page, dataFolder, close } = await startConsole({ practice: practice.origin });
    try {
      await page.getByLabel('ユーザーID').waitFor();
      await page.evaluate(timeCalls, { count: 500, pause: LEAVE_MS });
      await page.context().browser()?.close();
      await delay(4 * LEAVE_MS);
      const again = await openWindow(dataFolder);
      return { value: median(await again.evaluate(() => (globalThis as unknown as Timed).callTimes)) };
    } finally {
      await close();
      await practice.close();
    }
  },
};

interface Timed {
  quillmark: { getAppVersion(): Promise<string> };
  callTimes: Promise<number[]>;
}

/** Runs in the page. Its clock ticks too coarsely for one call, so ten are timed together. */
function timeCalls({ count, pause }: { count: number; pause: number }): void {
  const scope = globalThis as unknown as Timed;
  scope.callTimes = (async () => {
    await new Promise((resolve) => setTimeout(resolve, pause));
    const times: number[] = [];
    for (let group = 0; group < count / 10; group++) {
      const started = performance.now();
      for (let call = 0; call < 10; call++) await scope.quillmark.getAppVersion();
      times.push((performance.now() - started) / 10);
    }
    return times;
  })();
}
