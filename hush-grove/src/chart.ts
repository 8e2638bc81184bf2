import { clockText } from './clock-text.ts';

/** Margins of the plot, in logical pixels. */
const LEFT = 46;
const RIGHT = 18;
const TOP = 16;
const BOTTOM = 28;
/** The lowest value shown, in dB against the room's floor. */
const LOWEST = -3;
const SERIF = 'Georgia, "Songti SC", SimSun, "Noto Serif CJK SC", serif';

const GRID = 'rgb(230 230 220 / .09)';
const LABEL = 'rgb(230 230 220 / .62)';
const QUIET = 'rgb(146 186 158 / .5)';
const MEAN = 'rgb(206 226 208 / .72)';
const THRESHOLD = 'rgb(240 199 122 / .6)';
const THRESHOLD_LABEL = 'rgb(240 199 122 / .72)';
const PAUSE = 'rgb(226 150 88 / .75)';
const MARK_LINE = 'rgb(240 180 120 / .4)';
const MARK_DISC = 'rgb(244 196 140 / .85)';
const MARK_NUMBER = 'rgb(28 20 10 / .9)';

/** Amber, stronger the larger the share of loud frames. */
function loudColour(share: number): string {
  return `rgb(${232 - 8 * share} ${180 - 40 * share} ${112 - 20 * share} / ${0.42 + 0.42 * share})`;
}

const SERIES = ['cnt', 'sum', 'lo', 'hi', 'th', 'over', 'pause'] as const;

export interface KeptTrace {
  total: number;
  marks: number[];
  /** The index of each bucket that holds samples, and its values in the order of `SERIES`. */
  buckets: number[][];
}

interface Bucket {
  start: number;
  lo: number;
  hi: number;
  mean: number;
  threshold: number;
  over: number;
  pause: number;
}

/** The loudness of a judged session in a fixed number of time buckets, and its chart. */
export class SessionTrace {
  readonly total: number;
  readonly n: number;
  readonly dur: number;
  readonly cnt: Float32Array;
  readonly sum: Float32Array;
  readonly lo: Float32Array;
  readonly hi: Float32Array;
  readonly th: Float32Array;
  readonly over: Float32Array;
  readonly pause: Float32Array;
  filled = -1;
  readonly marks: number[] = [];

  constructor(totalSec: number, buckets = 300) {
    this.total = totalSec;
    this.n = buckets;
    this.dur = totalSec / buckets;
    this.cnt = new Float32Array(buckets);
    this.sum = new Float32Array(buckets);
    this.lo = new Float32Array(buckets).fill(Number.POSITIVE_INFINITY);
    this.hi = new Float32Array(buckets).fill(Number.NEGATIVE_INFINITY);
    this.th = new Float32Array(buckets);
    this.over = new Float32Array(buckets);
    this.pause = new Float32Array(buckets);
  }

  /** `rel` and `thRel` are the loudness and the threshold in dB above the room's floor. */
  push(t: number, rel: number, thRel: number, over: boolean, paused: boolean): void {
    if (!(rel > -1000 && rel < 1000)) return;
    const i = Math.min(this.n - 1, Math.max(0, Math.floor(t / this.dur)));
    add(this.cnt, i, 1);
    add(this.sum, i, rel);
    add(this.th, i, thRel);
    add(this.over, i, over ? 1 : 0);
    add(this.pause, i, paused ? 1 : 0);
    this.lo[i] = Math.min(this.lo[i] ?? rel, rel);
    this.hi[i] = Math.max(this.hi[i] ?? rel, rel);
    this.filled = Math.max(this.filled, i);
  }

  /** An interruption began at session second `t`. */
  mark(t: number): void {
    this.marks.push(t);
  }

  static restore({ total, marks, buckets }: KeptTrace): SessionTrace {
    const trace = new SessionTrace(total);
    trace.marks.push(...marks);
    for (const [i = 0, ...values] of buckets) {
      for (const [k, name] of SERIES.entries()) trace[name][i] = values[k] ?? 0;
      trace.filled = i;
    }
    return trace;
  }

  keep(): KeptTrace {
    const buckets: number[][] = [];
    for (let i = 0; i <= this.filled; i++) {
      if (this.cnt[i]) buckets.push([i, ...SERIES.map((name) => this[name][i] ?? 0)]);
    }
    return { total: this.total, marks: this.marks, buckets };
  }

  /** Gives false when there is nothing to draw. With a `scale` everything is drawn that much larger. */
  draw(surface: HTMLCanvasElement, elapsed: number, scale = 1): boolean {
    const buckets = this.buckets();
    const g = surface.getContext('2d');
    if (buckets.length === 0 || !g) return false;

    const width = (surface.clientWidth || 760) / scale;
    const height = (surface.clientHeight || 180) / scale;
    const dpr = Math.min(2, globalThis.devicePixelRatio || 1) * scale;
    surface.width = Math.round(width * dpr);
    surface.height = Math.round(height * dpr);
    g.setTransform(dpr, 0, 0, dpr, 0, 0);
    g.font = `11px ${SERIF}`;

    const plotWidth = width - LEFT - RIGHT;
    const plotHeight = height - TOP - BOTTOM;
    const plotEnd = TOP + plotHeight;
    const span = Math.max(1, Math.min(elapsed, this.total));
    const peak = Math.max(0, ...buckets.map((bucket) => bucket.hi));
    const threshold = buckets.reduce((sum, bucket) => sum + bucket.threshold, 0) / buckets.length;
    const highest = Math.max(peak + 2, threshold + 8);
    const x = (t: number) => LEFT + (plotWidth * t) / span;
    const y = (db: number) => TOP + plotHeight * (1 - (db - LOWEST) / (highest - LOWEST));
    const horizontal = (at: number) => line(g, LEFT, at, LEFT + plotWidth, at);

    g.lineWidth = 1;
    g.strokeStyle = GRID;
    g.fillStyle = LABEL;
    g.textAlign = 'right';
    g.textBaseline = 'middle';
    const step = highest > 34 ? 10 : 5;
    for (let db = 0; db <= highest; db += step) {
      horizontal(y(db));
      const hidden = db !== 0 && Math.abs(y(db) - y(threshold)) <= 9;
      if (!hidden) g.fillText(db === 0 ? '底噪' : `+${db}`, LEFT - 8, y(db));
    }

    const drawn = buckets.filter((bucket) => bucket.start <= span);
    const barWidth = Math.max(1, plotWidth / (this.filled + 1) - 0.4);
    for (const { start, lo, hi, over } of drawn) {
      g.fillStyle = over > 0.02 ? loudColour(over) : QUIET;
      const top = y(Math.max(LOWEST, hi));
      g.fillRect(x(start), top, barWidth, Math.max(1, y(Math.max(LOWEST, lo)) - top));
    }

    g.strokeStyle = MEAN;
    g.lineWidth = 1.2;
    g.beginPath();
    for (const { start, mean } of drawn) g.lineTo(x(start) + barWidth / 2, y(mean));
    g.stroke();

    g.strokeStyle = THRESHOLD;
    g.lineWidth = 1;
    g.setLineDash([4, 4]);
    horizontal(y(threshold));
    g.fillStyle = THRESHOLD_LABEL;
    g.textAlign = 'left';
    g.textBaseline = 'bottom';
    g.fillText('安静阈值', LEFT + 4, y(threshold) - 3);

    g.fillStyle = PAUSE;
    for (const { start, pause } of drawn) {
      if (pause >= 0.5) g.fillRect(x(start), plotEnd + 4, Math.max(1.5, barWidth), 3);
    }

    g.strokeStyle = MARK_LINE;
    g.setLineDash([2, 3]);
    g.font = `9px ${SERIF}`;
    g.textAlign = 'center';
    g.textBaseline = 'middle';
    for (const [k, t] of this.marks.entries()) {
      if (t > span) continue;
      line(g, x(t), TOP, x(t), plotEnd);
      g.fillStyle = MARK_DISC;
      g.beginPath();
      g.arc(x(t), TOP - 6, 6.5, 0, 2 * Math.PI);
      g.fill();
      g.fillStyle = MARK_NUMBER;
      g.fillText(String(k + 1), x(t), TOP - 6);
    }
    g.setLineDash([]);

    g.font = `11px ${SERIF}`;
    g.fillStyle = LABEL;
    g.textBaseline = 'top';
    for (let k = 0; k <= 4; k++) {
      g.textAlign = k === 0 ? 'left' : k === 4 ? 'right' : 'center';
      g.fillText(clockText((span * k) / 4), LEFT + (plotWidth * k) / 4, plotEnd + 11);
    }
    return true;
  }

  /** The buckets that hold samples, with their means and shares. */
  private buckets(): Bucket[] {
    const buckets: Bucket[] = [];
    for (let i = 0; i <= this.filled; i++) {
      const count = this.cnt[i] ?? 0;
      if (count === 0) continue;
      const mean = (sums: Float32Array) => (sums[i] ?? 0) / count;
      buckets.push({
        start: i * this.dur,
        lo: this.lo[i] ?? 0,
        hi: this.hi[i] ?? 0,
        mean: mean(this.sum),
        threshold: mean(this.th),
        over: mean(this.over),
        pause: mean(this.pause),
      });
    }
    return buckets;
  }
}

function add(sums: Float32Array, i: number, value: number): void {
  sums[i] = (sums[i] ?? 0) + value;
}

function line(g: CanvasRenderingContext2D, x1: number, y1: number, x2: number, y2: number): void {
  g.beginPath();
  g.moveTo(x1, y1);
  g.lineTo(x2, y2);
  g.stroke();
}
