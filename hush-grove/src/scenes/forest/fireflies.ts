/*
 * Seats fireflies around host plants once, then lets them circle there and blink. `update` works
 * out each one's brightness and world position, and both drawing methods read these, so it must
 * run before the first drawing. `drawLights` brightens the night's buffer, `drawCores` draws the
 * bodies over the finished night; the same `share` decides in both who is out.
 */
import type { Rgb } from '../../colour.ts';
import { lerp, type Random } from '../../noise.ts';
import { type Entity, TH, TW } from '../../world.ts';
import { drawGlow, paintGlow } from '../glow.ts';
import type { Camera } from './camera.ts';

const ENOUGH = 140;
const LIGHT: Rgb = [186, 255, 150];

interface Firefly {
  x: number;
  y: number;
  phase: number;
  speed: number;
  size: number;
  up: number;
  blink: number;
  /** Share of growth at which it comes out. */
  at: number;
  /** Where it is now, in world pixels. */
  sx: number;
  sy: number;
}

/** They sit on the bushes of the wood and come out as growth rises. */
export class Fireflies {
  readonly #all: Firefly[];
  readonly #core = paintGlow([
    [0, [246, 255, 214], 1],
    [0.22, [214, 255, 160], 0.75],
    [0.5, [150, 230, 110], 0.2],
    [1, [110, 210, 90], 0],
  ]);
  readonly light = paintGlow([
    [0, LIGHT, 0.95],
    [0.45, LIGHT, 0.34],
    [1, LIGHT, 0],
  ]);

  constructor(hosts: readonly Entity[], random: Random) {
    this.#all = seat(hosts, random);
  }

  update(dt: number): void {
    for (const f of this.#all) {
      f.phase += f.speed * dt;
      // Stays between 0 and 1; the inner sine makes the rhythm uneven.
      f.blink = 0.5 + 0.5 * Math.sin(2.1 * f.phase + 2 * Math.sin(0.7 * f.phase));
      const x = f.x + 1.3 * Math.sin(f.phase);
      const y = f.y + 1.3 * Math.cos(0.83 * f.phase);
      f.sx = ((x - y) * TW) / 2;
      f.sy = ((x + y) * TH) / 2 - f.up;
    }
  }

  drawLights(buffer: CanvasRenderingContext2D, camera: Camera, share: number): void {
    if (share <= 0.02) return;
    for (const f of this.#all) {
      if (f.at > share || !camera.near(f.sx, f.sy, 0.7)) continue;
      drawGlow(buffer, this.light, f.sx, f.sy, 34, 24, 0.55 * f.blink);
    }
  }

  drawCores(surface: CanvasRenderingContext2D, camera: Camera, share: number, gust: number): void {
    for (const f of this.#all) {
      // A full gust halves the brightness, so a blink of 0.08 falls to 0.04 and is not drawn.
      const strength = f.blink * (1 - 0.5 * gust);
      if (f.at > share || strength < 0.05 || !camera.near(f.sx, f.sy, 0.7)) continue;
      const r = 9 + 3 * f.size;
      drawGlow(surface, this.#core, f.sx, f.sy + 6 * Math.sin(1.7 * f.phase), r, r, 0.85 * strength);
    }
  }
}

/** One or two for a bush; the bushes are taken evenly from the whole wood. */
function seat(hosts: readonly Entity[], random: Random): Firefly[] {
  const guests: number[] = [];
  // Stops once the sum passes 140, so with enough hosts there are 141 or 142 fireflies. With fewer
  // hosts each gets one or two, and with none the list is empty.
  for (let sum = 0; sum <= ENOUGH && guests.length < hosts.length; sum += guests.at(-1) ?? 0) {
    guests.push(random() < 0.5 ? 1 : 2);
  }
  return guests.flatMap((count, i) => {
    // There are never more groups than hosts, so no host is taken twice. With 100 groups and 250
    // hosts, groups 0, 1 and 2 go to hosts 0, 2 and 5.
    const host = hosts[Math.floor((i * hosts.length) / guests.length)];
    if (!host) return [];
    return Array.from({ length: count }, () => ({
      x: host.x + lerp(-0.5, 0.5, random()),
      y: host.y + lerp(-0.5, 0.5, random()),
      phase: random() * 6.28,
      speed: lerp(0.5, 1.2, random()),
      size: lerp(0.5, 1.8, random()),
      up: lerp(16, 64, random()),
      blink: 0,
      at: random(),
      sx: 0,
      sy: 0,
    }));
  });
}
