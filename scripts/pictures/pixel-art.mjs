/** Makes one pixel of `fine` × `fine`: it takes the colour that most of them have, so that no edge is blurred. */
export function pixelArt(width, height, rgba, fine) {
  const drawn = new Uint32Array(rgba.buffer, rgba.byteOffset, width * height * fine * fine);
  const pixels = new Uint32Array(width * height);
  for (let index = 0; index < pixels.length; index += 1) {
    const corner = Math.floor(index / width) * fine * width * fine + (index % width) * fine;
    const counts = new Map();
    for (let part = 0; part < fine * fine; part += 1) {
      const color = drawn[corner + Math.floor(part / fine) * width * fine + (part % fine)];
      counts.set(color, (counts.get(color) ?? 0) + 1);
    }
    pixels[index] = [...counts].reduce((a, b) => (b[1] > a[1] ? b : a))[0];
  }
  return Buffer.from(pixels.buffer);
}
