/** Measures how quick and how light the console is. Run it on a machine that does nothing else. */
import { build } from './build.mjs';
import { main, setup } from './setup.mjs';

await main(async () => {
  setup();
  await build();
  const { tsImport } = await import('tsx/esm/api');
  const { bench } = await tsImport('../e2e/bench/index.ts', import.meta.url);
  return (await bench()) ? 0 : 1;
});
