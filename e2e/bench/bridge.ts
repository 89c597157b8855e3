import { startPractice } from '../../practice/server';
import { startConsole } from '../console';
import { type Measurement, median } from './measurement';

export const bridge: Measurement = {
  name: 'A bridge call with a small reply',
  limit: 1,
  unit: ' ms',
  async measure() {
    const practice = await startPractice();
    const { page, close } = await startConsole({ practice: practice.origin });
    try {
      await page.getByLabel('ユーザーID').waitFor();
      return { value: median(await page.evaluate(timeCalls, 500)) };
    } finally {
      await close();
      await practice.close();
    }
  },
};

/** Runs in the page. Its clock ticks too coarsely for one call, so ten are timed together. */
async function timeCalls(count: number): Promise<number[]> {
  const { quillmark } = globalThis as unknown as { quillmark: { getAppVersion(): Promise<string> } };
  const times: number[] = [];
  for (let group = 0; group < count / 10; group++) {
    const started = performance.now();
    for (let call = 0; call < 10; call++) await quillmark.getAppVersion();
    times.push((performance.now() - started) / 10);
  }
  return times;
}
