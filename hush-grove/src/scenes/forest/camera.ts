import { CENTER, iso, TH, TW } from '../../world.ts';

const RAISED = 26;
const ZOOM = 1.24;

/** The visible part of the world. */
export interface View {
  /** Its middle, in world pixels. */
  x: number;
  y: number;
  /** Screen pixels per world pixel. */
  zoom: number;
  /** Half of its size, in world pixels. */
  halfW: number;
  halfH: number;
}

/** Lets `surface` draw in world pixels; `scale` is the surface's own pixels per screen pixel. */
export function lookThrough(surface: CanvasRenderingContext2D, view: View, scale: number): void {
  const s = scale * view.zoom;
  surface.setTransform(s, 0, 0, s, (view.halfW - view.x) * s, (view.halfH - view.y) * s);
}

/** Circles slowly over the clearing and holds what the whole frame needs to know of the view. */
export class Camera implements View {
  x: number;
  y: number;
  zoom = ZOOM;
  halfW = 0;
  halfH = 0;
  #breath = ZOOM;

  constructor() {
    const middle = iso(CENTER, CENTER);
    this.x = middle.x;
    this.y = middle.y - RAISED;
  }

  update(dt: number, time: number): void {
    const angle = 0.017 * time + 0.6;
    const radius = 4.6 + 1.6 * Math.sin(0.011 * time);
    const i = CENTER + radius * Math.cos(angle);
    const j = CENTER + radius * Math.sin(angle);
    const near = 1 - 0.2 ** dt;
    this.x += (((i - j) * TW) / 2 - this.x) * near;
    this.y += (((i + j) * TH) / 2 - RAISED - this.y) * near;
    this.#breath += (ZOOM + 0.04 * Math.sin(0.045 * time) - this.#breath) * 1.5 * dt;
  }

  /** Very large windows would show the bare corners of the world; they see the same part of it enlarged. */
  fit(vw: number, vh: number): void {
    this.zoom = this.#breath * Math.max(1, (vw / TW + vh / TH) / 73);
    this.halfW = vw / (2 * this.zoom);
    this.halfH = vh / (2 * this.zoom);
  }

  /** Whether a point lies within so many view widths and heights of the middle. */
  near(x: number, y: number, views: number): boolean {
    return Math.abs(x - this.x) <= 2 * views * this.halfW && Math.abs(y - this.y) <= 2 * views * this.halfH;
  }
}
