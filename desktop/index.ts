import { app } from './app';
import { clipboard } from './clipboard';
import type { Desktop } from './desktop';
import { dialogs } from './dialogs';
import { links } from './links';
import { menu } from './menu';
import { notifications } from './notifications';
import { pictures } from './pictures';
import { secrets } from './secrets';
import { updates } from './updates';
import { windows } from './windows';

export type * from './desktop';
export { NoBrowserError } from './find-browser';

export const desktop: Desktop = {
  app,
  windows,
  menu,
  notifications,
  clipboard,
  dialogs,
  secrets,
  pictures,
  links,
  updates,
};
