/** The first 32 bits of the fractions of the cube roots and square roots of the first primes. */
const ROUND_KEYS = new Uint32Array(64);
const START = new Uint32Array(8);
for (let candidate = 2, found = 0; found < 64; candidate += 1) {
  let isPrime = true;
  for (let factor = 2; factor * factor <= candidate; factor += 1) if (candidate % factor === 0) isPrime = false;
  if (!isPrime) continue;
  if (found < 8) START[found] = (candidate ** (1 / 2) % 1) * 2 ** 32;
  ROUND_KEYS[found] = (candidate ** (1 / 3) % 1) * 2 ** 32;
  found += 1;
}

/**
 * The SHA-256 digest in hexadecimal digits. Browsers offer their own on https and localhost only; schools also use
 * plain http.
 */
export function sha256(content: Uint8Array | string): string {
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content;
  const padded = new Uint8Array((((bytes.length + 8) >> 6) + 1) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const view = new DataView(padded.buffer);
  view.setUint32(padded.length - 8, Math.floor(bytes.length / 2 ** 29));
  view.setUint32(padded.length - 4, bytes.length << 3);

  const hash = START.slice();
  const words = new Int32Array(64);
  for (let block = 0; block < padded.length; block += 64) addBlock(hash, words, view, block);
  return Array.from(hash, (word) => word.toString(16).padStart(8, '0')).join('');
}
