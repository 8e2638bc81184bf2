import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parseUrl } from '#core/parse-url.ts';
import { wechatPage } from './platforms/wechat.ts';

/** The origin that such a setting named when the workbench was built. */
const originOf = (setting: string): string => parseUrl(import.meta.env?.[setting] ?? '')?.origin ?? '';

const SCRIPT = /<script(?: type="module")?>(.*?)<\/script>| on[a-z]+="([^"]*)"/gs;

/** By its hash: each script that stands in a page itself, and what its buttons do. */
async function inlineScripts(folders: string[]): Promise<string[]> {
  const hashes = new Set<string>();
  for (const folder of folders) {
    const files = await readdir(folder, { recursive: true }).catch((): string[] => []);
    for (const file of files.filter((name) => name.endsWith('.html'))) {
      for (const [, script, handler = ''] of (await readFile(join(folder, file), 'utf8')).matchAll(SCRIPT)) {
        hashes.add(
          `'sha256-${createHash('sha256')
            .update(script ?? handler)
            .digest('base64')}'`,
        );
      }
    }
  }
  return [...hashes];
}

/** What the pages in these folders may run, show and ask: should a stranger's markup ever get into one, it does nothing. */
export async function contentPolicy(folders: string[]): Promise<string> {
  const faces = [originOf('VITE_SITE_ORIGIN'), originOf('VITE_AVATAR_BASE')];
  const scanFrames = [new URL(wechatPage()).origin, originOf('VITE_SECOND_WEB_ORIGIN')];
  const rules = {
    'default-src': ["'self'"],
    'script-src': ["'self'", "'unsafe-hashes'", ...(await inlineScripts(folders))],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ["'self'", 'data:', 'blob:', ...faces],
    'media-src': ["'self'", 'data:', 'blob:'],
    'font-src': ["'self'", 'data:'],
    'connect-src': ["'self'", 'data:', 'blob:', ...faces],
    // The stand-in for WeChat is reached over a second port on the visitor's own machine; see this-machine.ts.
    'frame-src': ["'self'", 'blob:', 'http://127.0.0.1:*', ...scanFrames],
    'object-src': ["'none'"],
    'base-uri': ["'self'"],
    'form-action': ["'self'"],
  };
  return Object.entries(rules)
    .map(([what, from]) => [what, ...new Set(from.filter(Boolean))].join(' '))
    .join('; ');
}
