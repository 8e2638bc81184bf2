import { lookup } from 'node:dns';
import { once } from 'node:events';
import http, { type IncomingMessage } from 'node:http';
import https, { type RequestOptions } from 'node:https';
import { isIP, type LookupFunction } from 'node:net';
import ipaddr from 'ipaddr.js';

/** Nothing that was asked can have happened. Any other failure leaves open whether the request arrived. */
export class NotReached extends Error {}

/** The address leads where the service must not ask. */
export class UnsafeAddress extends NotReached {}

export class UnexpectedStatus extends Error {}

const MOST_BYTES = 2 * 1024 * 1024;
const TIMEOUT_MS = 10_000;

/** False for everything that only the service can reach: its own machine, the school's network, a cloud's metadata. */
export const isPublicAddress = (address: string): boolean =>
  ipaddr.isValid(address) && ipaddr.process(address).range() === 'unicast';

/** Judges the very addresses that are connected to, so that a name can't point elsewhere between check and use. */
const lookupPublic: LookupFunction = (host, options, done) =>
  lookup(host, { ...options, all: true }, (error, addresses) => {
    const [first] = addresses ?? [];
    if (error || !first) return done(error ?? new Error(`no address for ${host}`), '');
    if (!addresses.every(({ address }) => isPublicAddress(address)))
      return done(new UnsafeAddress(`${host} is not public`), '');
    if (options.all) done(null, addresses);
    else done(null, first.address, first.family);
  });

type Options = RequestOptions & { trusted?: string[] };

/**
 * Asks an address that somebody typed in, and nothing else: it must not become a way into the network that the service
 * stands in. The `trusted` hosts, as `id.school.lan:8443`, may lie there, and do without https.
 */
async function ask(address: string, { trusted = [], ...options }: Options, body?: string): Promise<IncomingMessage> {
  const url = new URL(address);
  const host = url.hostname.replace(/^\[|\]$/g, '');
  const isTrusted = trusted.includes(url.host) && /^https?:$/.test(url.protocol);
  if (!(isTrusted || url.protocol === 'https:') || url.username || url.password)
    throw new UnsafeAddress('only plain https addresses are asked');
  if (!isTrusted && isIP(host) && !isPublicAddress(host)) throw new UnsafeAddress(`${host} is not public`);

  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const reach = isTrusted ? {} : { lookup: lookupPublic };
  const { request } = url.protocol === 'http:' ? http : https;
  const asked = request(url, { ...options, ...reach, signal, agent: false }).end(body);
  const [response] = (await once(asked, 'response').catch((error) => {
    if (asked.writableFinished || error instanceof UnsafeAddress) throw error;
    throw new NotReached(error.message, { cause: error });
  })) as [IncomingMessage];
  asked.on('error', () => {}); // reading the response fails too, and says so
  return response;
}

async function contentOf(response: IncomingMessage, host: string): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of response) {
    size += chunk.length;
    if (size > MOST_BYTES) throw new Error(`${host} sent too much`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

async function textOf(address: string, options: RequestOptions, body?: string): Promise<string> {
  const { host } = new URL(address);
  const response = await ask(address, options, body);
  if (response.statusCode !== 200) {
    response.destroy();
    throw new UnexpectedStatus(`${host} answered ${response.statusCode}`); // redirects are not followed
  }
  return (await contentOf(response, host)).toString('utf8');
}

export const readOutside = (address: string) => textOf(address, {});

/** Sends `message` as JSON; what it gives back is the answer's text. */
export function postOutside(address: string, message: unknown): Promise<string> {
  const body = JSON.stringify(message);
  const headers = { 'content-type': 'application/json', 'content-length': Buffer.byteLength(body) };
  return textOf(address, { method: 'POST', headers }, body);
}

/** The same in the form of the platform's fetch, for libraries that bring their own protocol. Follows no redirects. */
export async function fetchOutside(
  address: string,
  { method = 'GET', headers = {}, body }: { method?: string; headers?: Record<string, string>; body?: string },
  trusted: string[],
): Promise<Response> {
  const length = body === undefined ? {} : { 'content-length': String(Buffer.byteLength(body)) };
  const response = await ask(address, { method, headers: { ...headers, ...length }, trusted }, body);
  const content = await contentOf(response, new URL(address).host);
  const answered = Object.entries(response.headers).map(([name, value]): [string, string] => [name, String(value)]);
  return new Response(content.length > 0 ? new Uint8Array(content) : null, {
    status: response.statusCode,
    headers: answered,
  });
}
