import { desktop, NoBrowserError } from '#desktop';
import { initTicketLinks, prepareWindow } from './core';

/** The service process: one a user. The browser takes the longest, so it starts before most of the service is loaded. */
const isPrimaryInstance = await initTicketLinks();
if (isPrimaryInstance) {
  await prepareWindow();
  const { start } = await import('./start');
  await start().catch((error) => {
    console.error(error instanceof NoBrowserError ? error.message : error);
    process.exit(1);
  });
} else {
  desktop.app.quit();
}
