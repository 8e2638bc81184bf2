import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

/** What a platform is asked, as it would see it at its own address. */
export interface Question {
  method: string;
  /** As `/sns/userinfo`. */
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: string;
}

/** `silent`: the platform took the request, and says nothing. `brokenOff`: only the first half of it arrives. */
export type Reply = { status?: number } & (
  | { json: unknown }
  | { brokenOff: unknown }
  | { html: string }
  | { redirect: string }
  | { silent: true }
);

export type Platform = (question: Question) => Reply | Promise<Reply>;

/**
 * Speaks for platforms outside, as strictly as they do. Each is reached under its host, as
 * `http://127.0.0.1:4199/api.weixin.qq.com/sns/userinfo`; `PLATFORMS_URL` leads the service here.
 */
export async function servePlatforms(platforms: Record<string, Platform>, port = 0) {
  const server = createServer(async (request, response) => {
    const url = new URL(request.url ?? '/', 'http://stand-in');
    const [, host = '', path] = /^\/([^/]+)(\/.*)?$/.exec(url.pathname) ?? [];
    const platform = platforms[host];
    if (!platform) return response.writeHead(404).end(`no platform stands in for ${host}`);
    const reply = await platform({
      method: request.method ?? 'GET',
      path: path ?? '/',
      query: url.searchParams,
      headers: { ...request.headers, host },
      body: await text(request),
    });
    if ('silent' in reply) return;
    if ('redirect' in reply) return response.writeHead(302, { location: reply.redirect }).end();
    if ('brokenOff' in reply) {
      const content = JSON.stringify(reply.brokenOff);
      response.writeHead(200, { 'content-type': 'application/json', 'content-length': Buffer.byteLength(content) });
      return response.write(content.slice(0, content.length / 2), () => response.destroy());
    }
    const [type, content] =
      'json' in reply ? ['application/json', JSON.stringify(reply.json)] : ['text/html', reply.html];
    response.writeHead(reply.status ?? 200, { 'content-type': `${type}; charset=utf-8` }).end(content);
  });
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    stop: () => {
      server.closeAllConnections();
      server.close();
    },
  };
}
