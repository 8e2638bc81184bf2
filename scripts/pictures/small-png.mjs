import { crc32, deflateSync } from 'node:zlib';

const MOST_COLORS = 256;

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}

const distance = (a, b) => a.reduce((sum, part, index) => sum + (part - b[index]) ** 2, 0);

/** A PNG of the commonest 256 colours: for flat drawings a quarter of the size, and the same to the eye. */
export function smallPng(width, height, rgba) {
  const pixels = new Uint32Array(rgba.buffer, rgba.byteOffset, width * height);
  const counts = new Map();
  for (const pixel of pixels) counts.set(pixel, (counts.get(pixel) ?? 0) + 1);
  const partsOf = (pixel) => [pixel & 255, (pixel >>> 8) & 255, (pixel >>> 16) & 255, pixel >>> 24];
  const common = [...counts.keys()].sort((a, b) => counts.get(b) - counts.get(a));
  const palette = common.slice(0, MOST_COLORS).map(partsOf);
  const places = new Map(
    common.map((pixel, rank) => {
      if (rank < MOST_COLORS) return [pixel, rank];
      const gaps = palette.map((color) => distance(color, partsOf(pixel)));
      return [pixel, gaps.indexOf(Math.min(...gaps))];
    }),
  );

  const rows = Buffer.alloc((width + 1) * height);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) rows[y * (width + 1) + 1 + x] = places.get(pixels[y * width + x]);
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head.set([8, 3, 0, 0, 0], 8);
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', head),
    chunk('PLTE', Buffer.from(palette.flatMap((color) => color.slice(0, 3)))),
    chunk('tRNS', Buffer.from(palette.map((color) => color[3]))),
    chunk('IDAT', deflateSync(rows, { level: 9, memLevel: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
