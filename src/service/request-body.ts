import { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fewAtOnce } from '#core/few-at-once.ts';
import { fail, TOO_LARGE } from './fail.ts';

/** Bodies reach their endpoint unread: it first asks who sends them. */
export function passBodiesOn(server: FastifyInstance) {
  server.removeAllContentTypeParsers();
  server.addContentTypeParser('*', (_request, bytes, done) => done(null, bytes));
}

const SILENCE_MS = 60_000;

/**
 * A body as it arrives. It may take as long as it needs, but the connection counts as lost when nothing comes for a
 * while.
 */
export async function* arriving(body: Readable): AsyncGenerator<Buffer> {
  const end = () => body.destroy();
  let silence = setTimeout(end, SILENCE_MS);
  try {
    for await (const chunk of body.iterator({ destroyOnReturn: false })) {
      clearTimeout(silence); // whoever writes the bytes down may be slow
      yield chunk;
      silence = setTimeout(end, SILENCE_MS);
    }
  } catch {
    fail(400, 'INCOMPLETE_BODY', '内容没有传完整，请重试');
  } finally {
    clearTimeout(silence);
    body.resume(); // what is refused halfway must not hold up the next request on this connection
  }
}

export const refuseSize = () => fail(...TOO_LARGE);
const refuseForm = () => fail(400, 'INVALID_INPUT', '提交的内容格式不正确，请检查后重试');

/** More than ten thousand imported students have, or the seating plans of a whole school. */
const MOST_VALUES = 600_000;
/**
 * How often an object may go on with a name that followed the same ones in no object before. The parser remembers each
 * such beginning, and hundreds of thousands take it many seconds. A list of students has one for each column; what a
 * class counts of every child each day has thirty thousand after three years.
 */
const MOST_BEGINNINGS = 50_000;
const [COMMA, LIST, OBJECT, OBJECT_END, QUOTE, BACKSLASH, COLON] = Buffer.from(',[{}"\\:');
/** Nobody outside can tell which names would be taken for the same. */
const [SEED = 0, FACTOR = 0] = crypto.getRandomValues(new Int32Array(2));

/** A body of nothing but `{},{},…` takes a hundred times as long to parse as to count, and holds up everybody. */
function demandFewValues(json: Buffer) {
  if (json.length <= MOST_VALUES) return;
  let values = 0;
  let [nameStart, nameEnd] = [0, 0];
  /** Stands for the names that the present object has so far, in their order. */
  let beginning = SEED;
  const outer: number[] = [];
  const beginnings = new Set<number>();
  for (let at = 0; at < json.length; at++) {
    const byte = json[at];
    if (byte === QUOTE) {
      nameStart = at + 1;
      for (at++; at < json.length && json[at] !== QUOTE; at++) if (json[at] === BACKSLASH) at++;
      nameEnd = at;
    } else if (byte === COLON) {
      for (let letter = nameStart; letter <= nameEnd; letter++) {
        beginning = Math.imul(beginning ^ (json[letter] ?? 0), FACTOR | 1);
        beginning ^= beginning >>> 15;
      }
      nameStart = at; // once: a thousand colons may follow a long name
      if (beginnings.add(beginning).size > MOST_BEGINNINGS) refuseSize();
    } else if (byte === OBJECT_END) {
      beginning = outer.pop() ?? SEED;
    } else if (byte === COMMA || byte === LIST || byte === OBJECT) {
      if (++values > MOST_VALUES) refuseSize();
      if (byte !== OBJECT) continue;
      outer.push(beginning);
      beginning = SEED;
    }
  }
}

/** Far more than any form has fields: a quarter of a million take half a second. */
const MOST_FIELDS = 100;
const FIELD = 'form-data; name="';

function demandFewFields(form: Buffer) {
  let at = form.indexOf(FIELD);
  for (let fields = 1; at >= 0; fields++) {
    if (fields > MOST_FIELDS) refuseSize();
    at = form.indexOf(FIELD, at + FIELD.length);
  }
}

const LONG = 256 * 1024;
const oneByOne = fewAtOnce(1);

/**
 * Taking a long body apart holds up everybody. So there is one at a time, whoever sent it, and after it as long a rest in
 * which others are answered. Only what has arrived may take its turn.
 */
export function takeApart<Result>(bytes: number, work: () => Promise<Result>): Promise<Result> {
  if (bytes <= LONG) return work();
  return oneByOne(async () => {
    const began = performance.now();
    try {
      return await work();
    } finally {
      await pause(performance.now() - began);
    }
  });
}

async function readAll(body: Readable, mostBytes: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of arriving(body)) {
    size += chunk.length;
    if (size > mostBytes) refuseSize();
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** The length that a request names, infinite when it names none. */
export function announcedLength({ headers }: FastifyRequest): number {
  if (headers['transfer-encoding'] !== undefined) return Number.POSITIVE_INFINITY;
  return Number(headers['content-length'] ?? 0);
}

/** The value of a JSON body, or a form. */
export async function readContent(request: FastifyRequest, mostBytes: number): Promise<unknown> {
  const { body, headers } = request;
  if (!(body instanceof Readable)) return undefined;
  const type = String(headers['content-type']);
  const isForm = /^multipart\/form-data\b/i.test(type);
  if (!isForm && !/^application\/json\b/i.test(type)) return refuseForm();
  if (headers['content-length'] && announcedLength(request) > mostBytes) refuseSize();
  const bytes = await readAll(body, mostBytes);
  // A write without content may still name its type.
  if (bytes.length === 0) return undefined;
  return takeApart(bytes.length, async () => {
    if (isForm) {
      demandFewFields(bytes);
      return readForm(bytes, type);
    }
    demandFewValues(bytes);
    return readJson(request, bytes.toString('utf8'));
  });
}

const readForm = (bytes: Buffer, type: string): Promise<FormData> =>
  new Response(new Uint8Array(bytes), { headers: { 'content-type': type } }).formData().catch(refuseForm);

function readJson(request: FastifyRequest, text: string): Promise<unknown> {
  return new Promise((resolve, reject) => {
    // It refuses what would change the prototype of objects.
    const parse = request.server.getDefaultJsonParser('error', 'ignore');
    parse(request, text, (error, value) => (error ? reject(error) : resolve(value)));
  });
}
