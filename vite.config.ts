import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** The page document names site constants as `%PLATFORM_HOST%`: its content security policy needs them. */
function siteInDocument(): Plugin {
  let site: Record<string, string> = {};
  return {
    name: 'site-in-document',
    configResolved(config) {
      site = JSON.parse(config.define?.__SITE__ ?? '{}');
    },
    transformIndexHtml: {
      order: 'pre',
      handler: (html) => html.replace(/%([A-Z_]+)%/g, (text, name) => site[name] ?? text),
    },
  };
}

/** The page. `scripts/build.mjs` adds the site constants and the output folder. */
export default defineConfig({
  root: 'page',
  base: './',
  plugins: [react(), tailwindcss(), siteInDocument()],
  build: {
    // From this version on the browser itself picks a theme's light or dark colour.
    target: 'chrome123',
    sourcemap: true,
    emptyOutDir: true,
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 4000,
    // Tailwind's plugin sends no source map for the style sheet, and none is needed.
    rolldownOptions: { checks: { sourcemapBroken: false } },
  },
});
