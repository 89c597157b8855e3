/*
 * Shows system notifications at the page's request and leads a click on one to its ticket. The
 * page gets its answer once the notification is shown, refused or out of patience; a click comes
 * later and runs on its own.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { answer, push } from '#bridge/service';
import { desktop } from '#desktop';
import { type NotificationPayload, notificationPayloadSchema } from '#shared/core/notification';
import { Failure } from '#shared/lib/failure';
import { receiveTicketLink } from './ticketLinks';
import { appIconPath } from './window';

/** A system that has neither shown nor refused a notification by then is taken at its word. */
const PATIENCE_MS = 1000;

async function show(input: unknown): Promise<void> {
  const given = notificationPayloadSchema.safeParse(input);
  if (!given.success || !desktop.notifications.supported) {
    throw new Failure('この環境では通知がサポートされていません');
  }
  const { title, body } = given.data;
  // A click may come long after the page was answered, so its errors can only go to the console.
  const onClick = () => void openTicketOf(given.data).catch(console.error);
  const shown = desktop.notifications.show({ title, body, icon: appIconPath(), onClick });
  // Only a refusal within the 1000 ms reaches the page. A later one is swallowed by the settled
  // race and does not surface as an unhandled rejection.
  await Promise.race([shown, wait(PATIENCE_MS)]).catch((error) => {
    throw new Failure(refusalText(error instanceof Error ? error.message : String(error)));
  });
}

async function openTicketOf({ identifier, issueId }: NotificationPayload): Promise<void> {
  // An identifier takes the same way as an opened ticket link; issueId is used only without one.
  if (identifier) return receiveTicketLink(identifier);
  const [window] = desktop.windows.all();
  if (!window) return;
  await window.focus();
  push(window, 'notification:clicked', issueId);
}

function refusalText(reason: string): string {
  if (/UNErrorDomain.*1|not allowed/is.test(reason)) {
    return 'macOSに通知が拒否されました。開発版(未署名)では通知を出せないため、パッケージ版のアプリでお試しください';
  }
  return `通知の表示に失敗しました: ${reason}`;
}

export const registerNotificationHandler = () => answer('notify:show', '通知の表示に失敗しました', show);
