import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { app } from './app';
import { openBridge } from './bridge';
import { type Browser, type BrowserOptions, startBrowser } from './browser';
import type { WindowLook, WindowOptions } from './desktop';
import type { LayerAnswers, OpenWindow } from './open-windows';
import { asPageCode, startScript } from './page-script';
import type { Pipe, Session } from './pipe';
import { program } from './program';
import { answerRequests } from './requests';
import { blankPage, colourParts } from './window-colour';

/** Page storage hangs on this name, and notifications show it. */
const BUILT_PAGE = `https://${program.title}.invalid/`;

interface Opening {
  window: OpenWindow;
  /** Resolves when the window has gone, whoever closed it. */
  closed: Promise<unknown>;
}

/** Opens a browser of its own, with the console's page in it. `answers` serve the layer's own scripts in the page. */
export async function openWindow(options: WindowOptions, answers: LayerAnswers): Promise<Opening> {
  const start = 'address' in options.page ? new URL(options.page.address).href : BUILT_PAGE;
  const { origin } = new URL(start);
  const first = underway ?? startWithPage(options);
  underway = undefined;
  // A browser that was just about to end takes a new window along: the second attempt finds it gone.
  const { browser, page, pageId, closed } = await first.catch(() => startWithPage(options));

  const wire = `wire_${randomUUID().replaceAll('-', '')}`;
  const { minWidth, minHeight, background, scheme } = options;
  const settings = { minWidth, minHeight, background, scheme };
  const answer = async (channel: string, argument: unknown) => {
    const own = Object.hasOwn(answers, channel) ? answers[channel] : undefined;
    return own ? own(argument as never, window) : options.onRequest(channel, argument, window);
  };
  const [bridge, requests] = await Promise.all([
    openBridge(page, wire, answer),
    answerRequests(page, origin, options),
    page.send('Page.enable'),
    page.send('Emulation.setDefaultBackgroundColorOverride', { color: colourParts(background) }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: startScript(wire, origin, settings) }),
    grantPermissions(browser.pipe, origin),
    browser.pipe.send('Browser.setDownloadBehavior', { behavior: 'default' }),
  ]);
  // A crashed page starts again by itself.
  page.on('Inspector.targetCrashed', () => void page.send('Page.reload').catch(() => {}));

  let isClosed = false;
  const window: OpenWindow = {
    browser: browser.pipe,
    page,
    pageId,
    get closed() {
      return isClosed;
    },
    send: bridge.push,
    focus: async () => void (await page.send('Page.bringToFront')),
    download: requests.beginDownload,
    clearStorage: async () => {
      await page.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
      await page.send('Network.clearBrowserCache');
    },
    close: browser.end,
    picture: async () => Buffer.from((await page.send('Page.captureScreenshot')).data, 'base64'),
    run: async (call, argument) => {
      const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
        expression: `${asPageCode(call)}(${JSON.stringify(argument)})`,
        awaitPromise: true,
        returnByValue: true,
        userGesture: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    },
  };

  // Without this, going back would end on the blank first page. Later the page has a history of its own to lose.
  page.on('Runtime.executionContextCreated', ({ context }) => {
    if (context.origin === origin) page.send('Page.resetNavigationHistory').catch(() => {});
  });
  await page.send('Page.navigate', { url: start });
  return {
    window,
    closed: closed.then(() => {
      isClosed = true;
    }),
  };
}

/** A browser on its way to its first page, see `Windows.prepare`. */
let underway: ReturnType<typeof startWithPage> | undefined;

export async function prepareWindow(look: WindowLook): Promise<void> {
  const started = startBrowser(browserOptions(look));
  underway = firstPageOf(started);
  // Whoever opens the window hears of a failure.
  underway.catch(() => {});
  await started.catch(() => {});
}

interface FirstPage {
  page: Session;
  pageId: string;
  closed: Promise<void>;
}

const startWithPage = (look: WindowLook) => firstPageOf(startBrowser(browserOptions(look)));

async function firstPageOf(started: ReturnType<typeof startBrowser>): Promise<FirstPage & { browser: Browser }> {
  const answered = await started;
  const browser = await answered();
  return { browser, ...(await takePage(browser.pipe)) };
}

const browserOptions = (look: WindowLook): BrowserOptions => ({
  folder: join(app.dataFolder(), 'window'),
  firstPage: blankPage(look.title, look),
  colour: look,
  width: look.width,
  height: look.height,
  hosts: [...new Set(look.filePrefixes.map((prefix) => new URL(prefix).hostname))],
});

/** The page that the browser opens by itself. Whatever it opens later is closed before it has loaded anything. */
function takePage(browser: Pipe): Promise<FirstPage> {
  return new Promise((resolve, reject) => {
    browser.onClose(() => reject(new Error('The browser ended before it had opened a window')));
    let first: string | undefined;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const session = browser.session(sessionId);
      if (targetInfo.type === 'page' && first) {
        browser.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
        return;
      }
      session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
      if (targetInfo.type === 'page') {
        first = sessionId;
        const closed = new Promise<void>((close) => {
          browser.onClose(close);
          browser.on('Target.detachedFromTarget', (gone) => gone.sessionId === sessionId && close());
        });
        resolve({ page: session, pageId: targetInfo.targetId, closed });
      }
    });
    browser
      .send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
      .catch(reject);
  });
}

/** Everything that is not named here is refused without a question. */
async function grantPermissions(browser: Session, origin: string): Promise<void> {
  const permissions = ['notifications', 'clipboardReadWrite', 'clipboardSanitizedWrite', 'audioCapture'] as const;
  // The practice platform lies on this computer, a real one perhaps in the company's network.
  const networks = ['loopbackNetwork', 'localNetwork'] as const;
  await browser
    .send('Browser.grantPermissions', { origin, permissions: [...permissions, ...networks] })
    // Older browsers ask nothing about networks, and refuse the unknown names.
    .catch(() => browser.send('Browser.grantPermissions', { origin, permissions: [...permissions] }));
}
