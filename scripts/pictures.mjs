/** Leaves a picture of every screen in `build/pictures/`, taken on the practice platform. */
import { build } from './build.mjs';
import { main, setup } from './setup.mjs';

await main(async () => {
  setup();
  await build();
  const { tsImport } = await import('tsx/esm/api');
  const { takePictures } = await tsImport('../e2e/takePictures.ts', import.meta.url);
  console.log(`The pictures lie in ${await takePictures()}`);
});
