import { readFile } from 'node:fs/promises';

/**
 * Puts the script for old browsers into the page itself: there it costs no request, and works from a folder, too.
 * @type {import('vite').Plugin}
 */
export const tellOldBrowsers = {
  name: 'tell-old-browsers',
  transformIndexHtml: async (html) => {
    const script = await readFile(new URL('../site/assets/old-browser.js', import.meta.url), 'utf8');
    return html.replace(/<script src="\/assets\/old-browser".*?>/, () => `<script>\n${script}`);
  },
};
