import { clamp } from './noise.ts';

type Rgb = readonly [red: number, green: number, blue: number];

/** A computer's own pixel count says nothing here: all lengths are logical pixels. */
export interface View {
  vw: number;
  vh: number;
  dpr: number;
}

export interface MeterReading {
  /** 0 to 1: how far the session has come. */
  progress: number;
  state: 'calm' | 'warning' | 'paused';
  /** 0 to 1, or none when nobody listens. */
  level: number | undefined;
  silentReason: string;
}

const ABOVE_BOTTOM = 76;
const RADIUS = 28;
const FULL_TURN = 2 * Math.PI;
const ARC: Record<MeterReading['state'], Rgb> = {
  calm: [176, 222, 188],
  warning: [244, 214, 150],
  paused: [240, 158, 96],
};
const CALM_DISC: Rgb = [178, 220, 190];
const LOUD_DISC: Rgb = [246, 190, 118];

function colour([red, green, blue]: Rgb, alpha: number): string {
  return `rgb(${red} ${green} ${blue} / ${alpha})`;
}

/** The ring at the foot of the scene: the time that has passed, and the room's loudness within. */
export function drawMeter(g: CanvasRenderingContext2D, view: View, reading: MeterReading): void {
  // On a very large window it grows with the texts around it.
  const size = Math.max(1, Math.min(view.vw / 1920, view.vh / 1080));
  const x = view.vw / size / 2;
  const y = view.vh / size - ABOVE_BOTTOM;
  const ring = (radius: number, from = 0, to = FULL_TURN) => {
    g.beginPath();
    g.arc(x, y, radius, from, to);
    g.stroke();
  };
  g.save();
  g.setTransform(view.dpr * size, 0, 0, view.dpr * size, 0, 0);

  g.lineWidth = 1.4;
  g.strokeStyle = 'rgb(236 243 237 / .2)';
  ring(RADIUS);
  g.lineWidth = 1.8;
  g.lineCap = 'round';
  g.strokeStyle = colour(ARC[reading.state], 0.9);
  if (reading.progress > 0) ring(RADIUS, -FULL_TURN / 4, FULL_TURN * (reading.progress - 1 / 4));

  if (reading.level === undefined) {
    g.fillStyle = 'rgb(236 243 237 / .72)';
    g.font = `${clamp(view.vw / 80, 14, 22)}px "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif`;
    g.textAlign = 'center';
    g.textBaseline = 'middle';
    g.fillText(reading.silentReason, x, y + RADIUS + 20);
  } else {
    g.lineWidth = 1;
    g.setLineDash([2, 4]);
    g.strokeStyle = 'rgb(236 243 237 / .26)';
    ring(0.72 * RADIUS);

    const radius = 4 + clamp(reading.level, 0, 1) * 0.9 * RADIUS + 6;
    const disc = reading.state === 'calm' ? CALM_DISC : LOUD_DISC;
    const glow = g.createRadialGradient(x, y, 0, x, y, radius);
    glow.addColorStop(0, colour(disc, 0.75));
    glow.addColorStop(0.6, colour(disc, 0.26));
    glow.addColorStop(1, colour(disc, 0));
    g.fillStyle = glow;
    g.beginPath();
    g.arc(x, y, radius, 0, FULL_TURN);
    g.fill();
  }
  g.restore();
}

let vignette: HTMLCanvasElement | undefined;

/** Darkens the scene towards the window's edges; painted once for each window size. */
export function drawVignette(g: CanvasRenderingContext2D, { vw, vh, dpr }: View): void {
  if (vignette?.width !== vw || vignette.height !== vh) vignette = paintVignette(vw, vh);
  g.save();
  g.setTransform(dpr, 0, 0, dpr, 0, 0);
  g.drawImage(vignette, 0, 0);
  g.restore();
}

function paintVignette(vw: number, vh: number): HTMLCanvasElement {
  const image = document.createElement('canvas');
  image.width = vw;
  image.height = vh;
  const g = image.getContext('2d');
  if (!g) return image;
  const radius = 0.62 * Math.hypot(vw, vh);
  const shade = g.createRadialGradient(vw / 2, 0.52 * vh, 0.36 * radius, vw / 2, 0.52 * vh, radius);
  shade.addColorStop(0, 'rgb(4 8 8 / 0)');
  shade.addColorStop(0.7, 'rgb(4 8 8 / .22)');
  shade.addColorStop(1, 'rgb(4 8 8 / .62)');
  g.fillStyle = shade;
  g.fillRect(0, 0, vw, vh);
  return image;
}
