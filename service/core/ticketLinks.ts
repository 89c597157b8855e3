import { answer, handle, push } from '#bridge/service';
import { desktop, type Window } from '#desktop';
import type { BoardIssue } from '#shared/board/board';
import { IDENTIFIER_ONLY, IDENTIFIER_PATTERN, TICKET_LINK_PROTOCOL } from '#shared/core/ticketLink';
import { Failure } from '#shared/lib/failure';
import { requireApiKey } from './tokens';

const MAX_LINK_LENGTH = 64;
const APP_LINK_PATTERN = new RegExp(`^${TICKET_LINK_PROTOCOL}://t/(${IDENTIFIER_PATTERN})/?$`, 'i');

/** The newest link that no page has taken yet. */
let pendingIdentifier: string | null = null;
/** Absent until the console is ready to show a window. */
let windowProvider: (() => Promise<Window>) | undefined;

/** The ticket identifier of a link such as "tavincorvel://t/PEL-123", or null. */
export function parseTicketLink(text: unknown): string | null {
  if (typeof text !== 'string' || text.length > MAX_LINK_LENGTH) return null;
  const identifier = APP_LINK_PATTERN.exec(text)?.[1];
  // Scheme and path may be written in capitals, but an identifier is always in capitals.
  return identifier && IDENTIFIER_ONLY.test(identifier) ? identifier : null;
}

export function findTicketLinkInArgv(commandLine: readonly string[]): string | null {
  const link = commandLine.findLast((argument) => parseTicketLink(argument));
  return parseTicketLink(link);
}

/** Keeps the ticket for the page to take, and brings the console to the front. */
export async function receiveTicketLink(identifier: string): Promise<void> {
  pendingIdentifier = identifier;
  const window = await windowProvider?.();
  if (!window) return;
  await window.focus();
  push(window, 'ticketLink:available');
}

async function showConsole(): Promise<void> {
  await (await windowProvider?.())?.focus();
}

function registerProtocolClient(): void {
  // A profile of its own, such as a test's, must not take the links away from the user's console.
  if (process.env.QUILLMARK_USER_DATA) return;
  const allowed =
    desktop.app.packaged || process.platform !== 'darwin' || process.env.TAVIN_CORVEL_DEV_PROTOCOL === '1';
  if (allowed) desktop.links.registerScheme(TICKET_LINK_PROTOCOL).catch(console.error);
}

/** Takes the lock of this profile. False: another console holds it and has been told of this start. */
export async function initTicketLinks(): Promise<boolean> {
  const isPrimaryInstance = await desktop.app.requestSingleInstance((commandLine) => {
    const identifier = findTicketLinkInArgv(commandLine);
    (identifier ? receiveTicketLink(identifier) : showConsole()).catch(console.error);
  });
  if (!isPrimaryInstance) return false;
  desktop.links.onOpenAddress((address) => {
    const identifier = parseTicketLink(address);
    if (identifier) receiveTicketLink(identifier).catch(console.error);
  });
  pendingIdentifier ??= findTicketLinkInArgv(process.argv);
  registerProtocolClient();
  return true;
}

function take(): string | null {
  const taken = pendingIdentifier;
  pendingIdentifier = null;
  return taken;
}

type FindTicket = (token: string, identifier: string) => Promise<{ projectKey: string; issue: BoardIssue }>;

export function registerTicketLinkHandlers(provideWindow: () => Promise<Window>, findTicket: FindTicket): void {
  windowProvider = provideWindow;
  handle('ticketLink:take', take);
  answer('ticketLink:resolve', '不明なエラーが発生しました', async (input) => {
    const identifier = typeof input === 'string' ? parseTicketLink(`${TICKET_LINK_PROTOCOL}://t/${input}`) : null;
    if (!identifier) throw new Failure('課題番号が不正です');
    return findTicket(await requireApiKey(), identifier);
  });
}
