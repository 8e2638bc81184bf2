// Draws the pictures that the workbench serves, from SVG, with the browser of the journeys. Run it after changing a drawing:
//   node scripts/draw-pictures.mjs [part of a file's name]
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { chromium } from '@playwright/test';
import { findOrInstallChromium } from './chromium.mjs';
import { badges } from './pictures/badges.mjs';
import { evaluationIcons } from './pictures/evaluation-icons.mjs';
import { petSheets } from './pictures/pet-sheets.mjs';
import { pixelArt } from './pictures/pixel-art.mjs';
import { smallPng } from './pictures/small-png.mjs';

/** Each with its file in public/, its size and the content of its SVG. A .png is transparent, a .jpg white behind it. */
const pictures = [...(await evaluationIcons()), ...(await petSheets()), ...badges()];

/** Pixel art is drawn so many times as large. */
const FINE = 8;

const browser = await chromium.launch({ executablePath: findOrInstallChromium() });
const page = await browser.newPage();
for (const picture of pictures.filter(({ file }) => file.includes(process.argv[2] ?? ''))) {
  const { file, width, height, content, isPixelArt } = picture;
  const path = `public/${file}`;
  await mkdir(dirname(path), { recursive: true });
  await page.setViewportSize({ width, height });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`;
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`);
  if (isPixelArt) {
    const large = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${content}</svg>`;
    const pixels = await pixelsOf(large, width * FINE, height * FINE);
    await writeFile(path, smallPng(width, height, pixelArt(width, height, pixels, FINE)));
  } else if (file.endsWith('.png')) await writeFile(path, smallPng(width, height, await pixelsOf(svg, width, height)));
  else await page.screenshot({ path, quality: 90 });
  console.log(path);
}
await browser.close();

async function pixelsOf(svg, width, height) {
  const drawn = await page.evaluate(
    async ([source, width, height]) => {
      const image = new Image(width, height);
      image.src = `data:image/svg+xml,${encodeURIComponent(source)}`;
      await image.decode();
      const pen = new OffscreenCanvas(width, height).getContext('2d');
      pen.drawImage(image, 0, 0);
      return new Uint8Array(pen.getImageData(0, 0, width, height).data.buffer).toBase64();
    },
    [svg, width, height],
  );
  return Buffer.from(drawn, 'base64');
}
