import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { tellOldBrowsers } from '../scripts/tell-old-browsers.mjs';

/**
 * Pages opened straight from a folder may load neither modules nor anything marked as cross-origin. The page is one
 * plain script, so that it runs there just as on a server.
 */
const plainFolder: Plugin = {
  name: 'plain-folder',
  apply: 'build',
  enforce: 'post',
  transformIndexHtml: {
    order: 'post',
    handler: (html) =>
      html.replace('<script type="module" crossorigin', '<script defer').replace(' crossorigin href=', ' href='),
  },
};

/** The classroom timer: a page of its own that shares nothing with the workbench. */
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  base: './',
  publicDir: false,
  plugins: [tellOldBrowsers, plainFolder],
  build: {
    outDir: fileURLToPath(new URL('../dist/hush-grove', import.meta.url)),
    emptyOutDir: true,
    target: 'es2022',
    modulePreload: false,
    // Otherwise a plain script would carry the styles, and the page would first appear without them.
    cssCodeSplit: false,
    // Fonts are as unreachable from a folder as modules are, unless they travel inside the style sheet.
    assetsInlineLimit: 40_000,
    rolldownOptions: { output: { format: 'iife' } },
  },
});
