// Prints how long the timer's scenes take to draw a frame on this machine.
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import { createServer } from 'vite';
import { findOrInstallChromium } from '../scripts/chromium.mjs';

/**
 * The page leaves out its first ten frames, so 230 of these are judged.
 */
const FRAMES = 240;
/** Drawn on the processor alone and at this small size, a slower forest has lost something. */
const GROSS_LOSS = 40;

const VIEWS = [
  { width: 960, height: 540, ratio: 1 },
  { width: 1920, height: 1080, ratio: 1 },
  { width: 1920, height: 1080, ratio: 2 },
];
/**
 * The page steps through t seconds at 60 steps a second before it measures: 300 steps for the
 * forest, 3600 for the aquarium.
 */
const SCENES = [
  { name: 'forest', query: 'scene=forest&growth=0.9&t=5' },
  { name: 'aquarium', query: 'scene=aquarium&growth=1&t=60' },
];

/** @param {number[]} times @param {number} part */
function percentile(times, part) {
  // Sorting a copy keeps the caller's order, and the comparison is needed because sort would
  // otherwise compare numbers as text.
  const sorted = [...times].sort((a, b) => a - b);
  // For 230 times, the median is at index 114 and the 95 % value at 217; an empty list gives 0.
  return sorted[Math.floor(part * (sorted.length - 1))] ?? 0;
}

const executablePath = findOrInstallChromium();
if (!executablePath) process.exit(1);
/**
 * Port 0 takes any free port, so the address is read from resolvedUrls later.
 */
const server = await createServer({
  configFile: fileURLToPath(new URL('vite.config.ts', import.meta.url)),
  server: { host: '127.0.0.1', port: 0, hmr: false },
  logLevel: 'error',
});
await server.listen();
const browser = await chromium.launch({ executablePath });
try {
  console.log('scene     view              frame median / 95 %     script median / 95 %');
  for (const scene of SCENES) {
    for (const { width, height, ratio } of VIEWS) {
      const page = await browser.newPage({ viewport: { width, height }, deviceScaleFactor: ratio });
      // The page's script awaits the whole measurement, which holds back the load event; the long
      // wait belongs to waitForFunction below.
      await page.goto(`${server.resolvedUrls?.local[0]}dev.html?${scene.query}&measure=${FRAMES}`, {
        waitUntil: 'commit',
      });
      await page.waitForFunction(() => document.body.dataset.times, null, { timeout: 300_000 });
      /** @type {{ script: number[], whole: number[] }} */
      const { whole, script } = JSON.parse(await page.evaluate(() => document.body.dataset.times ?? ''));
      await page.close();
      const median = percentile(whole, 0.5);
      const cells = [median, percentile(whole, 0.95), percentile(script, 0.5), percentile(script, 0.95)];
      const [a, b, c, d] = cells.map((ms) => ms.toFixed(1).padStart(6));
      console.log(
        `${scene.name.padEnd(9)} ${`${width} × ${height} × ${ratio}`.padEnd(17)} ${a} / ${b} ms      ${c} / ${d} ms`,
      );
      if (scene.name === 'forest' && width === 960 && median > GROSS_LOSS) {
        console.error(`The forest takes more than ${GROSS_LOSS} ms a frame at ${width} × ${height}.`);
        // Setting the exit code, not exiting, lets the other views be measured and the finally
        // block close everything.
        process.exitCode = 1;
      }
    }
  }
} finally {
  await browser.close();
  await server.close();
}
