import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { type Browser, chromium, expect as expectSoon, type Page, test } from '@playwright/test';
import { build } from 'vite';

const TYPES: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' };

/** Chromium's own sound and picture in place of the classroom's. */
export const FAKE_DEVICES = '--use-fake-device-for-media-stream';
/** Says yes to every request; without it a request is refused at once. */
export const ALLOW_DEVICES = '--use-fake-ui-for-media-stream';

/** Other tests may keep the machine busy: a page that answers late still answers. */
export const expect = expectSoon.configure({ timeout: 20_000 });

export interface Classroom {
  /** The built page's folder, and its address on a server. */
  folder: string;
  address: string;
  open(flags: string[], query?: string, prepare?: (page: Page) => Promise<unknown>): Promise<Page>;
}

/** Builds and serves the page for the tests of a file; each test gets browsers with flags of its own. */
export function setUpClassroom(): Classroom {
  let server: Server;
  let browsers: Browser[] = [];
  const classroom: Classroom = {
    folder: '',
    address: '',
    async open(flags, query = '', prepare) {
      const browser = await chromium.launch({
        executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
        args: flags,
      });
      browsers.push(browser);
      // Small enough for 60 frames a second without graphics acceleration.
      const page = await browser.newPage({ viewport: { width: 960, height: 540 } });
      await prepare?.(page);
      await page.goto(classroom.address + query);
      return page;
    },
  };

  // On a busy machine the browsers start slowly, and what is waited for in here lasts as long as it lasts.
  test.describe.configure({ timeout: 180_000 });

  test.beforeAll(async () => {
    classroom.folder = await mkdtemp(join(tmpdir(), 'hush-grove-'));
    const configFile = join(import.meta.dirname, '../vite.config.ts');
    await build({ configFile, logLevel: 'error', build: { outDir: classroom.folder } });
    server = createServer(async (request, response) => {
      const { pathname } = new URL(request.url ?? '/', 'http://classroom');
      const file = pathname === '/' ? 'index.html' : pathname.slice(1);
      const body = await readFile(join(classroom.folder, file)).catch(() => undefined);
      response.writeHead(body ? 200 : 404, { 'content-type': TYPES[extname(file)] ?? 'application/octet-stream' });
      response.end(body);
    });
    await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
    classroom.address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  });

  test.afterEach(async () => {
    await Promise.all(browsers.map((browser) => browser.close()));
    browsers = [];
  });

  test.afterAll(async () => {
    server.close();
    await rm(classroom.folder, { recursive: true, force: true });
  });

  return classroom;
}

/** Notes what the page opens and plays, as `window.heard`. */
export async function eavesdrop(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const heard: Heard = { tracks: [], beeps: [], masters: [], changes: [] };
    window.heard = heard;

    const devices = navigator.mediaDevices;
    const open = devices.getUserMedia.bind(devices);
    devices.getUserMedia = async (wish) => {
      const stream = await open(wish);
      heard.tracks.push(...stream.getTracks());
      return stream;
    };

    const createGain = AudioContext.prototype.createGain;
    AudioContext.prototype.createGain = function (this: AudioContext) {
      const gain = createGain.call(this);
      heard.masters.push(gain);
      return gain;
    };

    window.OscillatorNode = class extends OscillatorNode {
      constructor(context: BaseAudioContext, options?: OscillatorOptions) {
        super(context, options);
        if (options?.frequency === 880) heard.beeps.push(Date.now());
      }
    };

    document.addEventListener('DOMContentLoaded', () => {
      const watch = (id: string) => {
        const target = document.getElementById(id) as HTMLElement;
        let before = target.className;
        new MutationObserver(() => {
          if (target.className === before) return;
          before = target.className;
          heard.changes.push({ id, state: before, at: Date.now() });
        }).observe(target, { attributeFilter: ['class'] });
      };
      watch('hud');
      watch('alert');
    });
  });
}

interface Heard {
  tracks: MediaStreamTrack[];
  beeps: number[];
  masters: GainNode[];
  changes: { id: string; state: string; at: number }[];
}

declare global {
  interface Window {
    heard: Heard;
    /** Brings back the microphone that a test has taken away. */
    plugIn: () => void;
  }
}

/** A sound file of white noise at the given levels, in dB relative to full scale. */
export async function recordNoise(file: string, stretches: [db: number, halfSeconds: number][]): Promise<void> {
  const rate = 48_000;
  const sound = stretches.flatMap(([db, halfSeconds]) => {
    const peak = 32_767 * 10 ** (db / 20) * Math.sqrt(3);
    // Half a second that repeats sounds the same and is quickly made.
    const noise = Int16Array.from({ length: rate / 2 }, () => Math.round(peak * (2 * Math.random() - 1)));
    return Array<Buffer>(halfSeconds).fill(Buffer.from(noise.buffer));
  });
  const header = Buffer.alloc(44);
  const size = sound.length * rate;
  header.write('RIFF', 0);
  header.writeUInt32LE(36 + size, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(2 * rate, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(size, 40);
  await writeFile(file, Buffer.concat([header, ...sound]));
}
