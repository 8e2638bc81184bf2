// The first 32 bits of the fractions of the square and cube roots of the first primes.
const START = new Int32Array(8);
const ROUND_KEYS = new Int32Array(64);
const fractionOf = (root: number) => ((root % 1) * 2 ** 32) | 0;
for (let candidate = 2, found = 0; found < 64; candidate += 1) {
  let factor = 2;
  while (candidate % factor !== 0) factor += 1;
  if (factor !== candidate) continue;
  if (found < 8) START[found] = fractionOf(candidate ** (1 / 2));
  ROUND_KEYS[found] = fractionOf(candidate ** (1 / 3));
  found += 1;
}

const turn = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits));

function addBlock(hash: Int32Array, schedule: Int32Array, block: DataView, at: number) {
  for (let i = 0; i < 16; i += 1) schedule[i] = block.getInt32(at + i * 4);
  for (let i = 16; i < 64; i += 1) {
    const x = schedule[i - 15] as number;
    const y = schedule[i - 2] as number;
    const fromX = turn(x, 7) ^ turn(x, 18) ^ (x >>> 3);
    const fromY = turn(y, 17) ^ turn(y, 19) ^ (y >>> 10);
    schedule[i] = (schedule[i - 16] as number) + fromX + (schedule[i - 7] as number) + fromY;
  }
  let [a, b, c, d, e, f, g, h] = hash as unknown as [number, number, number, number, number, number, number, number];
  for (let i = 0; i < 64; i += 1) {
    const choice = (e & f) ^ (~e & g);
    const majority = (a & b) ^ (a & c) ^ (b & c);
    const first =
      (h + (turn(e, 6) ^ turn(e, 11) ^ turn(e, 25)) + choice + (ROUND_KEYS[i] as number) + (schedule[i] as number)) | 0;
    const second = ((turn(a, 2) ^ turn(a, 13) ^ turn(a, 22)) + majority) | 0;
    [h, g, f, e, d, c, b, a] = [g, f, e, (d + first) | 0, c, b, a, (first + second) | 0];
  }
  [a, b, c, d, e, f, g, h].forEach((word, i) => {
    hash[i] = (hash[i] as number) + word;
  });
}

/**
 * The SHA-256 digest in hexadecimal digits. Browsers offer their own only on https and localhost; schools also use
 * plain http.
 */
export function sha256(content: Uint8Array | string): string {
  const steps = sha256Steps(content);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

const STEP_BYTES = 2 ** 14;

/** The same for `runInSlices`: a long text takes a while. */
export function* sha256Steps(content: Uint8Array | string): Generator<undefined, string> {
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content;
  const padded = new Uint8Array((((bytes.length + 8) >> 6) + 1) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const blocks = new DataView(padded.buffer);
  blocks.setUint32(padded.length - 8, Math.floor(bytes.length / 2 ** 29));
  blocks.setUint32(padded.length - 4, bytes.length << 3);

  const hash = START.slice();
  const schedule = new Int32Array(64);
  for (let at = 0; at < padded.length; at += 64) {
    addBlock(hash, schedule, blocks, at);
    if (at % STEP_BYTES === 0) yield;
  }
  return Array.from(hash, (word) => (word >>> 0).toString(16).padStart(8, '0')).join('');
}
