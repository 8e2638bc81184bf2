import { newPicture, type Pen, stamp } from '../../brush.ts';
import { drawGround, type Ground, paintGround } from '../../ground.ts';
import { drawSprite } from '../../sprites.ts';
import { type Entity, iso, type Shimmer, type World } from '../../world.ts';
import { type Camera, lookThrough, type View } from './camera.ts';
import type { Campfire } from './campfire.ts';

interface Placed {
  e: Entity;
  /** Anchor in world pixels. */
  sx: number;
  sy: number;
}

/** What moves the plants and the fire. */
export interface Air {
  time: number;
  growth: number;
  wind: number;
  flame: number;
}

/** At its plain strength the sway of a tree stays below one pixel: nobody would feel the wind. */
const SWAY = 2.2;

/**
 * The wood is painted anew over so many frames, a part in each, while its last full picture is shown. Hundreds of
 * trees are by far the dearest part of a frame, and they sway too slowly for anyone to see the difference.
 */
const PARTS = 3;

/** The ground and all that stands on it. */
export class Wood {
  readonly #placed: readonly Placed[];
  readonly #shimmer: readonly Shimmer[];
  readonly #ground: Ground;
  readonly #campfire: Campfire;
  /** Before which of the placed things the fire burns. */
  readonly #fireAt: number;
  readonly #shadow = paintShadow();
  #shown = newPicture(1, 1, 1);
  #next = newPicture(1, 1, 1);
  /** The view for which the next picture is painted. */
  #view: View = { x: 0, y: 0, zoom: 1, halfW: 0, halfH: 0 };
  #painted = 0;
  /** Painted so far, and in the whole of the last picture, in square pixels of the world. */
  #area = 0;
  #fullArea = 0;

  constructor(world: World, campfire: Campfire) {
    this.#placed = world.entities.map((e) => ({ e, sx: iso(e.x, e.y).x, sy: iso(e.x, e.y).y }));
    this.#shimmer = world.shimmer.map((s) => ({ ...s, ...iso(s.x, s.y) }));
    this.#campfire = campfire;
    this.#fireAt = world.entities.filter((e) => e.depth <= world.campfire.x + world.campfire.y).length;
    this.#ground = paintGround(world, (pen) => {
      for (const p of this.#placed) if (p.e.grow === 0) this.#paintShadowOf(pen, p, 1);
    });
  }

  draw(surface: CanvasRenderingContext2D, camera: Camera, dpr: number, air: Air): void {
    const { width, height } = surface.canvas;
    const { image } = this.#shown;
    if (image.width !== width || image.height !== height) {
      this.#shown = newPicture(width, height, 1);
      this.#next = newPicture(width, height, 1);
      this.#painted = 0;
      this.#paintPart(camera, dpr, air, Number.POSITIVE_INFINITY);
    } else {
      this.#paintPart(camera, dpr, air, this.#fullArea / PARTS);
    }
    stamp(surface, this.#shown.image, 0, 0);
  }

  /** Paints so much more of the next picture; once it is finished, it is the one shown. */
  #paintPart(camera: Camera, dpr: number, air: Air, area: number): void {
    const { pen } = this.#next;
    if (this.#painted === 0) this.#beginPicture(pen, camera, dpr, air.time);
    const until = this.#area + area;
    for (; this.#painted < this.#placed.length && this.#area < until; this.#painted++) {
      if (this.#painted === this.#fireAt) this.#paintFire(pen, dpr, air);
      const p = this.#placed[this.#painted];
      if (p) this.#paintThing(pen, p, dpr, air);
    }
    if (this.#painted < this.#placed.length) return;
    if (this.#fireAt === this.#placed.length) this.#paintFire(pen, dpr, air);
    [this.#shown, this.#next] = [this.#next, this.#shown];
    this.#fullArea = this.#area;
    this.#painted = 0;
  }

  #beginPicture(pen: Pen, camera: Camera, dpr: number, time: number): void {
    const { x, y, zoom, halfW, halfH } = camera;
    this.#view = { x, y, zoom, halfW, halfH };
    this.#area = 0;
    pen.setTransform(1, 0, 0, 1, 0, 0);
    pen.fillStyle = 'rgb(10,17,20)';
    pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height);
    lookThrough(pen, this.#view, dpr);
    drawGround(pen, this.#ground);
    this.#paintShimmer(pen, camera, time);
  }

  #paintFire(pen: Pen, dpr: number, { flame, time }: Air): void {
    lookThrough(pen, this.#view, dpr);
    this.#campfire.draw(pen, this.#shadow, flame, time);
  }

  #paintThing(pen: Pen, p: Placed, dpr: number, { time, growth, wind }: Air): void {
    const { x, y, zoom, halfW, halfH } = this.#view;
    const { sp, ph, grow } = p.e;
    const scale = growthScale(growth, grow);
    if (
      scale === 0 ||
      Math.abs(p.sx - x) > halfW + 0.7 * sp.width ||
      p.sy < y - halfH - 40 ||
      p.sy - sp.height > y + halfH + 40
    )
      return;
    const k = dpr * zoom;
    if (grow > 0) {
      lookThrough(pen, this.#view, dpr);
      this.#paintShadowOf(pen, p, scale);
    }
    const bow =
      SWAY * sp.sway * ((2 + 6 * wind) * Math.sin(1.05 * time + ph) + 1.6 * wind * Math.sin(2.7 * time + 1.7 * ph));
    const s = k * scale;
    pen.setTransform(s, 0, (-bow / sp.height) * s, s, (p.sx - x + halfW) * k, (p.sy - y + halfH) * k);
    drawSprite(pen, sp);
    this.#area += sp.painted.width * sp.painted.height;
  }

  /** Big things and tall ones lie in a soft shadow, a little to the right of their foot. */
  #paintShadowOf(pen: Pen, { e: { sp }, sx, sy }: Placed, scale: number): void {
    if (sp.r <= 0 && sp.height <= 40) return;
    const width = 0.62 * sp.width * scale;
    pen.globalAlpha = 0.5 * (0.4 + 0.6 * scale);
    pen.drawImage(this.#shadow, sx + 3 - width / 2, sy - 1 - 0.17 * width, width, 0.34 * width);
    pen.globalAlpha = 1;
  }

  #paintShimmer(pen: Pen, camera: Camera, time: number): void {
    pen.globalCompositeOperation = 'lighter';
    pen.strokeStyle = 'rgb(168,212,240)';
    pen.lineWidth = 1.3;
    for (const s of this.#shimmer) {
      const alpha = 0.14 + 0.14 * Math.sin(0.8 * time + s.p);
      if (alpha <= 0 || !camera.near(s.x, s.y, 1)) continue;
      pen.globalAlpha = alpha;
      pen.beginPath();
      pen.ellipse(s.x, s.y, s.s * (0.8 + 0.2 * Math.sin(0.5 * time + s.p)), 2.2, 0, 0, Math.PI * 2);
      pen.stroke();
    }
    pen.globalAlpha = 1;
    pen.globalCompositeOperation = 'source-over';
  }
}

/** A plant springs up once growth passes its threshold, swells a little beyond its size and settles. */
export function growthScale(growth: number, threshold: number): number {
  if (threshold === 0) return 1;
  const t = (growth - threshold) / 0.1;
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  const u = t - 1;
  return 0.07 + 0.93 * (1 + 1.35 * u * u * u + 0.9 * u * u);
}

function paintShadow(): HTMLCanvasElement {
  const { image, pen } = newPicture(128, 64, 1);
  pen.translate(64, 32);
  pen.scale(62, 30);
  const fade = pen.createRadialGradient(0, 0, 0, 0, 0, 1);
  fade.addColorStop(0, 'rgba(4,10,18,0.62)');
  fade.addColorStop(0.55, 'rgba(4,10,18,0.3)');
  fade.addColorStop(1, 'rgba(4,10,18,0)');
  pen.fillStyle = fade;
  pen.fillRect(-1, -1, 2, 2);
  return image;
}
