import { readFile } from 'node:fs/promises';
import type { WindowOptions } from './desktop';
import { readPageFile } from './page-files';
import type { Session } from './pipe';

interface Header {
  name: string;
  value: string;
}

interface PausedRequest {
  requestId: string;
  request: { url: string; headers: Record<string, string> };
  resourceType: string;
  responseStatusCode?: number;
  responseHeaders?: Header[];
}

export interface Requests {
  /** Resolves once the browser has taken the file's beginning, fails when the platform refuses it. */
  beginDownload(address: string): Promise<void>;
}

/** The headers without those that `replaced` names too, and with all of `replaced`. */
function withHeaders(headers: Header[], replaced: Record<string, string>): Header[] {
  const names = new Set(Object.keys(replaced).map((name) => name.toLowerCase()));
  const kept = headers.filter(({ name }) => !names.has(name.toLowerCase()));
  return [...kept, ...Object.entries(replaced).map(([name, value]) => ({ name, value }))];
}

/** "attachment" with the file name that the platform gives, if any. */
function asAttachment(headers: Header[]): Header[] {
  const given = headers.find(({ name }) => name.toLowerCase() === 'content-disposition')?.value ?? '';
  const details = given.includes(';') ? given.slice(given.indexOf(';')) : '';
  return withHeaders(headers, { 'Content-Disposition': `attachment${details}` });
}

/**
 * Every request of the page passes here. Its own files come from the built folder, the platform's files are asked for
 * as the service wants it, and everything else ends: the console's page never loads anything foreign, nor leaves.
 */
export async function answerRequests(session: Session, origin: string, options: WindowOptions): Promise<Requests> {
  const { page, icon, filePrefixes, fileRequest } = options;
  /** While a download begins, a document request is that download and no attempt to leave the page. */
  let isDownloading = false;

  async function answerOwn({ requestId, request, resourceType }: PausedRequest): Promise<void> {
    if ('address' in page) {
      await session.send('Fetch.continueRequest', { requestId });
      return;
    }
    const { pathname } = new URL(request.url);
    const file =
      pathname === '/favicon.ico'
        ? { contentType: 'image/png', bytes: await readFile(icon).catch(() => Buffer.of()) }
        : await readPageFile(page.folder, resourceType === 'Document' ? '/' : pathname);
    await session.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: file ? 200 : 404,
      responseHeaders: [{ name: 'Content-Type', value: file?.contentType ?? 'text/plain' }],
      body: file?.bytes.toString('base64'),
    });
  }

  async function askPlatform({ requestId, request }: PausedRequest, isDownload: boolean): Promise<void> {
    const route = await fileRequest(request.url).catch(() => null);
    const headers = Object.entries(request.headers).map(([name, value]) => ({ name, value }));
    await session.send('Fetch.continueRequest', {
      requestId,
      interceptResponse: isDownload,
      ...(route && { url: route.address, headers: withHeaders(headers, route.headers) }),
    });
  }

  /** Only downloads come by a second time, with their answer. An error page would take the console's place. */
  async function takeAnswer({ requestId, responseStatusCode: status = 0, responseHeaders = [] }: PausedRequest) {
    if (status >= 400) await session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    else if (status >= 300) await session.send('Fetch.continueResponse', { requestId });
    else {
      const headers = asAttachment(responseHeaders);
      await session.send('Fetch.continueResponse', { requestId, responseCode: status, responseHeaders: headers });
    }
  }

  async function answer(paused: PausedRequest): Promise<void> {
    const address = paused.request.url;
    if (paused.responseStatusCode !== undefined) return takeAnswer(paused);
    if (address.startsWith(`${origin}/`)) return answerOwn(paused);
    const isDocument = paused.resourceType === 'Document';
    if (filePrefixes.some((prefix) => address.startsWith(prefix)) && (!isDocument || isDownloading)) {
      return askPlatform(paused, isDocument);
    }
    await session.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Aborted' });
  }

  // A request that the page has given up meanwhile can no longer be answered, and need not be.
  session.on('Fetch.requestPaused', (paused) => void answer(paused).catch(() => {}));
  await session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] });

  let begun: Promise<void> = Promise.resolve();
  async function begin(address: string): Promise<void> {
    isDownloading = true;
    try {
      const { isDownload, errorText } = await session.send('Page.navigate', { url: address });
      if (!isDownload) throw new Error(`${address} could not be downloaded: ${errorText}`);
    } finally {
      isDownloading = false;
    }
  }
  return {
    // One at a time: a second navigation would end the first.
    beginDownload: (address) => {
      const next = begun.then(() => begin(address));
      begun = next.catch(() => {});
      return next;
    },
  };
}
