import { join } from 'node:path';
import { dispatch, push } from '#bridge/service';
import { desktop, type Window, type WindowLook } from '#desktop';
import { isPlatformFileUrl, PLATFORM_ORIGIN } from '#shared/core/platform';
import { DEFAULT_THEME_ID, getTheme } from '#shared/shell/themes';
import { site } from '#shared/site';
import { routeTo } from './outside';
import { loadSettings } from './settings';
import { parseTicketLink, receiveTicketLink } from './ticketLinks';
import { loadApiKey } from './tokens';

export const appIconPath = () => desktop.app.resource('icon.png');

/** The built page, or the development server that serves it. */
function page() {
  const address = process.env.QUILLMARK_PAGE_ADDRESS;
  return address ? { address } : { folder: join(desktop.app.folder, 'build/page') };
}

/**
 * Where an address leads that the page wants to open outside itself. No second console window opens,
 * and an address that nothing here may open is refused without a word.
 */
export async function openAddress(address: string, window: Window): Promise<void> {
  const ticket = parseTicketLink(address);
  if (ticket) await receiveTicketLink(ticket);
  else if (isPlatformFileUrl(address)) await window.download(address);
  else await desktop.links.openOutside(address);
}

const ATTACHMENTS = `https://${site.ATTACHMENT_HOST}`;

/**
 * How the page's request for a picture goes out: a platform file with the login token, which the page
 * never sees, and a ticket's attachment as it is.
 */
export async function fileRequest(address: string) {
  const { origin, pathname } = new URL(address);
  const isPlatformFile = origin === PLATFORM_ORIGIN && pathname.startsWith('/files/');
  if (!isPlatformFile && origin !== ATTACHMENTS) return null;
  const token = isPlatformFile && (await loadApiKey());
  const route = routeTo(address);
  return {
    address: route.address,
    headers: { ...route.headers, ...(token && { Authorization: `Bearer ${token}` }) },
  };
}

async function windowLook(): Promise<WindowLook> {
  const settings = await loadSettings();
  const { bg, scheme } = getTheme(settings?.themeId ?? DEFAULT_THEME_ID).tokens;
  return {
    title: 'tavin-dev-ops',
    width: 1280,
    height: 800,
    minWidth: 960,
    minHeight: 640,
    background: bg,
    scheme,
    filePrefixes: [`${PLATFORM_ORIGIN}/files/`, `${ATTACHMENTS}/`],
  };
}

export const prepareWindow = async () => desktop.windows.prepare(await windowLook());

async function createWindow(): Promise<Window> {
  return desktop.windows.open({
    ...(await windowLook()),
    icon: appIconPath(),
    page: page(),
    onRequest: dispatch,
    onCommand: (command, window) => push(window, 'nav:command', command),
    onOpenAddress: (address, window) => void openAddress(address, window).catch(() => {}),
    fileRequest,
  });
}

let opening: Promise<Window> | undefined;

/** The window to show something in: the first open one, or a new one. */
export async function mainWindow(): Promise<Window> {
  const [open] = desktop.windows.all();
  if (open) return open;
  opening ??= createWindow().finally(() => {
    opening = undefined;
  });
  return opening;
}
