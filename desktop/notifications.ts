/*
 * Shows notifications through the oldest open window. `show` sends `notify` to the page as source
 * code and keeps a handle to the object it returns, whose two promises stay in the page. It waits
 * for `shown`, while `clicked` is followed on the side and may settle much later.
 */
import { readFile } from 'node:fs/promises';
import type { Notifications } from './desktop';
import { firstWindow, openWindows } from './open-windows';
import { asPageCode } from './page-script';

interface Shown {
  title: string;
  body: string;
  icon: string;
}

/** Runs in the page, whose browser hands the notification to the system. */
function notify({ title, body, icon }: Shown) {
  const notification = new Notification(title, { body, icon });
  return {
    shown: new Promise<void>((resolve, reject) => {
      notification.onshow = () => resolve();
      notification.onerror = () => reject(new Error('The system did not show the notification'));
    }),
    clicked: new Promise<boolean>((resolve) => {
      notification.onclick = () => {
        // This must come before `close`, whose event resolves the same promise with false; only
        // the first call counts.
        resolve(true);
        notification.close();
      };
      notification.onclose = () => resolve(false);
    }),
  };
}

export const notifications: Notifications = {
  get supported() {
    return openWindows.length > 0;
  },
  async show({ title, body, icon, onClick }) {
    const { page } = firstWindow();
    // The page receives the picture's bytes within the address, so it needs no access to the file.
    const image = `data:image/png;base64,${await readFile(icon, 'base64')}`;
    const expression = `${asPageCode(notify)}(${JSON.stringify({ title, body, icon: image })})`;
    const { result } = await page.send('Runtime.evaluate', { expression });
    const { objectId } = result;
    const settled = (name: keyof ReturnType<typeof notify>) =>
      page.send('Runtime.callFunctionOn', {
        objectId,
        functionDeclaration: `function () { return this.${name}; }`,
        awaitPromise: true,
        returnByValue: true,
      });
    // Fails when the window closes or reloads before anybody has clicked.
    settled('clicked').then(
      ({ result }) => result.value && onClick(),
      () => {},
    );
    // A rejection inside the page arrives as `exceptionDetails` in an ordinary reply.
    const { exceptionDetails } = await settled('shown');
    if (exceptionDetails) throw new Error('The system did not show the notification');
  },
};
