import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startPractice } from '../../practice/server';
import { openWindow, startConsole } from '../console';
import { type Measurement, median } from './measurement';

const ROUNDS = 7;

/**
 * The whole way from the command to words on the screen, beside what the same browser, started and navigated
 * the same way, needs for a page of one word. Both keep their folders, as on every start but the first.
 */
export const start: Measurement = {
  name: 'Start to the first words, beside a page of one word',
  limit: 1.5,
  unit: '×',
  async measure() {
    const folder = await mkdtemp(join(tmpdir(), 'bench-'));
    const practice = await startPractice();
    const ours: number[] = [];
    const oneWord: number[] = [];
    try {
      for (let round = 0; round <= ROUNDS; round++) {
        ours.push(await startToWords(join(folder, 'console'), practice.origin));
        oneWord.push(await startToOneWord(join(folder, 'one-word')));
      }
    } finally {
      await practice.close();
      await rm(folder, { recursive: true, force: true });
    }
    // The first round of each makes the browser's folder.
    const [whole, word] = [median(ours.slice(1)), median(oneWord.slice(1))];
    return { value: whole / word, note: `${Math.round(whole)} ms beside ${Math.round(word)} ms` };
  },
};

async function startToWords(dataFolder: string, practice: string): Promise<number> {
  await mkdir(dataFolder, { recursive: true });
  const started = Date.now();
  // Certificates of this computer's own network, which Node.js reads before anything else, are not the console's doing.
  const environment = { NODE_EXTRA_CA_CERTS: undefined };
  const { page, close } = await startConsole({ dataFolder, practice, environment });
  try {
    return (await firstWordsAt(page)) - started;
  } finally {
    await close();
  }
}

async function startToOneWord(dataFolder: string): Promise<number> {
  const page = join(dataFolder, 'page');
  await mkdir(page, { recursive: true });
  await writeFile(join(page, 'index.html'), '<!doctype html><title>一語</title><p>一語</p>');
  await rm(join(dataFolder, 'window/DevToolsActivePort'), { force: true });
  // The desktop layer looks at these once: without a display it opens no window, like the console here.
  Object.assign(process.env, { QUILLMARK_USER_DATA: dataFolder, QUILLMARK_DEBUG_PORT: '0' });
  delete process.env.DISPLAY;
  delete process.env.WAYLAND_DISPLAY;
  const { desktop } = await import('#desktop');
  const started = Date.now();
  const window = await desktop.windows.open({
    title: '一語',
    width: 1280,
    height: 800,
    minWidth: 960,
    minHeight: 640,
    background: '#071420',
    scheme: 'dark',
    icon: desktop.app.resource('icon.png'),
    page: { folder: page },
    onRequest: async () => null,
    onCommand: () => {},
    onOpenAddress: () => {},
    fileRequest: async () => null,
    filePrefixes: [],
  });
  try {
    return (await firstWordsAt(await openWindow(dataFolder))) - started;
  } finally {
    await window.close();
  }
}

/**
 * When the words were drawn, by the clock of this computer. Words that fade in count from their first frame on:
 * the browser's own entry would come only when they have settled.
 */
function firstWordsAt(page: Page): Promise<number> {
  return page.evaluate(async () => {
    let waited = false;
    while (!document.body?.textContent?.trim()) {
      waited = true;
      await new Promise(requestAnimationFrame);
    }
    if (waited) {
      // The next frame begins when the one with the words has been drawn.
      await new Promise(requestAnimationFrame);
      return performance.timeOrigin + performance.now();
    }
    return new Promise<number>((resolve) => {
      new PerformanceObserver((list) => {
        const entry = list.getEntriesByName('first-contentful-paint')[0];
        if (entry) resolve(performance.timeOrigin + entry.startTime);
      }).observe({ type: 'paint', buffered: true });
    });
  });
}
