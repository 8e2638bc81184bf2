import { lookup } from 'node:dns';
import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import { type RequestOptions, request } from 'node:https';
import { isIP, type LookupFunction } from 'node:net';
import ipaddr from 'ipaddr.js';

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
      return done(new Error(`${host} is not public`), '');
    if (options.all) done(null, addresses);
    else done(null, first.address, first.family);
  });

/**
 * Asks an address that somebody typed in, and nothing else: it must not become a way into the network that the service
 * stands in.
 */
async function askOutside(address: string, options: RequestOptions, body?: string): Promise<string> {
  const url = new URL(address);
  const host = url.hostname.replace(/^\[|\]$/g, '');
  if (url.protocol !== 'https:' || url.username || url.password)
    throw new Error('only plain https addresses are asked');
  if (isIP(host) && !isPublicAddress(host)) throw new Error(`${host} is not public`);

  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const asked = request(url, { ...options, lookup: lookupPublic, signal, agent: false }).end(body);
  const [response] = (await once(asked, 'response')) as [IncomingMessage];
  asked.on('error', () => {}); // reading the response fails too, and says so
  if (response.statusCode !== 200) {
    asked.destroy();
    throw new Error(`${host} answered ${response.statusCode}`); // redirects are not followed
  }
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of response) {
    size += chunk.length;
    if (size > MOST_BYTES) throw new Error(`${host} sent too much`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString('utf8');
}

export const readOutside = (address: string) => askOutside(address, {});

/** Sends `message` as JSON; what it gives back is the answer's text. */
export function postOutside(address: string, message: unknown): Promise<string> {
  const body = JSON.stringify(message);
  const headers = { 'content-type': 'application/json', 'content-length': Buffer.byteLength(body) };
  return askOutside(address, { method: 'POST', headers }, body);
}
