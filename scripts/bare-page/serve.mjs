// Four lists drawn by React alone: no page of the workbench can be quicker on the same machine.
import { once } from 'node:events';
import { createServer } from 'node:http';
import { gzipSync } from 'node:zlib';
import { build } from 'vite';

const TYPES = { js: 'text/javascript', html: 'text/html; charset=utf-8', json: 'application/json' };
/**
 * List 3 runs from "初二1班 第3组" to "初二12班 第3组": no name repeats within a list, so the page can use
 * names as React keys.
 */
const rowsOf = (list) => JSON.stringify(Array.from({ length: 12 }, (_, row) => `初二${row + 1}班 第${list}组`));

export async function serveBarePage() {
  const { output } = await build({
    root: import.meta.dirname,
    configFile: false,
    logLevel: 'error',
    build: { write: false },
  });
  // Nothing is written to disk: the answers come from this map, keyed by URL path. Chunks carry
  // their text in `code`, assets in `source`.
  const files = new Map(output.map(({ fileName, code, source }) => [`/${fileName}`, code ?? source]));
  const server = createServer(({ url }, response) => {
    const path = url === '/' ? '/index.html' : url;
    // Only a single digit matches; any other path leaves `list` undefined and is looked up among
    // the built files.
    const [, list] = path.match(/^\/list\/(\d)$/) ?? [];
    const content = list ? rowsOf(list) : files.get(path);
    if (content === undefined) return response.writeHead(404).end();
    response.writeHead(200, {
      'content-type': TYPES[list ? 'json' : path.split('.').pop()],
      'content-encoding': 'gzip',
      'cache-control': path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
    });
    return response.end(gzipSync(content));
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system pick a free port, which `address()` knows only once the server listens.
  await once(server, 'listening');
  return { address: `http://127.0.0.1:${server.address().port}/`, close: () => server.close() };
}
