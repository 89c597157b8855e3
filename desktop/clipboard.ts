import type { Clipboard } from './desktop';
import { firstWindow } from './open-windows';

export const clipboard: Clipboard = {
  async writeText(text) {
    const window = firstWindow();
    // A window in the background may not write, so for this moment the page believes that it has the focus.
    await window.page.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    try {
      await window.run((words: string) => navigator.clipboard.writeText(words), text);
    } finally {
      await window.page.send('Emulation.setFocusEmulationEnabled', { enabled: false });
    }
  },
};
