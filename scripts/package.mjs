/** Makes what people install: `dist/` with the console as a folder, as an archive, and its update feed. */
import { join, relative } from 'node:path';
import { build, externalPackages } from './build.mjs';
import { main, root, setup } from './setup.mjs';

await main(async () => {
  setup();
  await build();
  const { tsImport } = await import('tsx/esm/api');
  const { app } = await tsImport('../desktop/app.ts', import.meta.url);
  const { makePackage } = await tsImport('./packaging.ts', import.meta.url);
  const keys = process.env.QUILLMARK_RELEASE_KEYS || `${app.dataFolder()}-release-keys`;
  const { folder, archive } = await makePackage({
    source: root,
    output: join(root, 'dist'),
    node: process.execPath,
    externalPackages,
    keys,
  });
  console.log(`Packaged ${relative(root, folder)} and ${relative(root, archive)}.`);
  console.log(
    `The update feed is signed with the keys in ${keys}. Installed consoles take updates from no others: keep them.`,
  );
});
