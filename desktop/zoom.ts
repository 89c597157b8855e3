import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { app } from './app';
import type { OpenWindow } from './open-windows';
import type { Pipe, Session } from './pipe';

/** The browser's own steps. */
const STEPS = [0.25, 0.33, 0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, 4, 5];

const MANIFEST = { manifest_version: 3, name: 'Zoom', version: '1', background: { service_worker: 'worker.js' } };

const workers = new WeakMap<Pipe, Promise<Session>>();

/**
 * The debugging pipe cannot zoom a page as the user's keys do, but an extension can. This one has no code of its own:
 * we speak through its worker, which lives as long as we are attached to it.
 */
async function loadWorker(browser: Pipe): Promise<Session> {
  const folder = join(app.dataFolder(), 'window/zoom');
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'manifest.json'), JSON.stringify(MANIFEST));
  await writeFile(join(folder, 'worker.js'), '');
  const attached = new Promise<Session>((resolve) => {
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type === 'service_worker') resolve(browser.session(sessionId));
    });
  });
  await browser.send('Extensions.loadUnpacked', { path: folder });
  const worker = await attached;
  for (;;) {
    const { result } = await worker.send('Runtime.evaluate', { expression: 'typeof chrome?.tabs' });
    if (result.value === 'object') return worker;
    await delay(10);
  }
}

/** Draws the page a step larger (1) or smaller (-1), or in its own size (0). */
export async function zoomPage({ browser }: OpenWindow, direction: -1 | 0 | 1): Promise<void> {
  const loading = workers.get(browser) ?? loadWorker(browser);
  workers.set(browser, loading);
  const worker = await loading;
  const next = `${JSON.stringify(STEPS)}.${direction === 1 ? 'find((step) => step > now + 0.01)' : 'findLast((step) => step < now - 0.01)'}`;
  const expression = `chrome.tabs.query({}).then(async ([tab]) => {
    const now = await chrome.tabs.getZoom(tab.id);
    await chrome.tabs.setZoom(tab.id, ${direction === 0 ? 1 : `${next} ?? now`});
  })`;
  await worker.send('Runtime.evaluate', { expression, awaitPromise: true });
}
