import { ellipse, newPicture, type Pen } from './brush.ts';
import { css, mix, type Rgb } from './colour.ts';
import { between, clamp, fbm, lerp, mulberry32, pick, type Random, smoothstep, valueNoise } from './noise.ts';
import { CENTER, idx, iso, type Point, SIZE, TH, TW, type World } from './world.ts';

// Light is multiplied onto the ground: without red in it, lantern light would turn lime.
const GRASS_DARK: Rgb = [66, 86, 78];
const GRASS_MID: Rgb = [114, 136, 106];
const GRASS_LIGHT: Rgb = [164, 188, 136];
const MOSS: Rgb = [116, 136, 82];
const DRY: Rgb = [156, 146, 100];
const MUD: Rgb = [92, 82, 66];
const SAND: Rgb = [156, 144, 114];
const WATER_DEEP: Rgb = [18, 44, 74];
const WATER_MID: Rgb = [36, 82, 112];
const WATER_EDGE: Rgb = [92, 142, 152];
const EARTH: Rgb = [128, 106, 82];

/** The camera circles near the middle: its window never shows more of the world than this. */
const WIDTH = 3000;
const HEIGHT = 1900;
const LEFT = -WIDTH / 2;
const TOP = CENTER * TH - HEIGHT / 2;

export type Ground = HTMLCanvasElement;

export function drawGround(surface: CanvasRenderingContext2D, ground: Ground): void {
  surface.drawImage(ground, LEFT, TOP);
}

/**
 * Paints everything that lies flat, once: grass, ponds, the path. `castShadows` adds, in world pixels, the shadows of
 * what stands there from the start.
 */
export function paintGround(world: World, castShadows: (pen: Pen) => void): Ground {
  const { image, pen } = newPicture(WIDTH, HEIGHT, 1);
  const random = mulberry32(world.seed + 777);
  paintMeadow(pen, random, world);
  paintWater(pen, world);
  paintTufts(pen, random, world);
  paintGrain(pen, random);
  paintRipples(pen, random, world);
  pen.translate(-LEFT, -TOP);
  castShadows(pen);
  return image;
}

function onImage(x: number, y: number): Point {
  const p = iso(x, y);
  return { x: p.x - LEFT, y: p.y - TOP };
}

/** All that is soft: grass tones and the trodden path. Painted small and enlarged, which costs a fraction. */
function paintMeadow(ground: Pen, random: Random, world: World): void {
  const { image, pen } = newPicture(WIDTH, HEIGHT, 0.25);
  pen.fillStyle = css(GRASS_MID);
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  const { seed } = world;
  // Overlapping patches hide the grid of tiles.
  for (let j = 0; j < SIZE; j += 2) {
    for (let i = 0; i < SIZE; i += 2) {
      const moisture = fbm(0.055 * i, 0.055 * j, seed + 13, 3);
      const detail = fbm(0.19 * i, 0.19 * j, seed + 41, 2);
      let colour = mix(GRASS_DARK, GRASS_LIGHT, clamp(1.3 * moisture + 0.4 * detail - 0.28, 0, 1));
      if (moisture > 0.6) colour = mix(colour, MOSS, (moisture - 0.6) * 1.6);
      if (moisture < 0.4) colour = mix(colour, DRY, (0.4 - moisture) * 1.4);
      softPatch(pen, onImage(i + 1, j + 1), 1.5 * TW, colour, 0.85);
    }
  }
  // Moonlight that finds its way through the wood, and hollows where it does not.
  for (let i = 0; i < 140; i++) {
    const at = { x: random() * WIDTH, y: random() * HEIGHT };
    const bright = random() < 0.5;
    softPatch(pen, at, between(random, 40, 150), bright ? [190, 204, 170] : [30, 42, 48], bright ? 0.3 : 0.34);
  }
  paintPath(pen, random, world);
  ground.drawImage(image, 0, 0, WIDTH, HEIGHT);
}

/** A patch without an edge, as flat as the ground. */
function softPatch(pen: Pen, at: Point, r: number, colour: Rgb, alpha: number): void {
  const fade = pen.createRadialGradient(0, 0, 0, 0, 0, r);
  fade.addColorStop(0, css(colour, alpha));
  fade.addColorStop(0.6, css(colour, alpha * 0.55));
  fade.addColorStop(1, css(colour, 0));
  pen.save();
  pen.translate(at.x, at.y);
  pen.scale(1, 0.5);
  pen.fillStyle = fade;
  pen.fillRect(-r, -r, 2 * r, 2 * r);
  pen.restore();
}

/** A trail that feet have worn: three soft strokes, frayed by patches of earth and grass along them. */
function paintPath(pen: Pen, random: Random, world: World): void {
  const line = world.trail.map((p) => onImage(p.x, p.y));
  for (const [width, colour, alpha] of [
    [46, [96, 80, 62], 0.34],
    [30, [130, 108, 82], 0.34],
    [16, [164, 140, 108], 0.3],
  ] as const) {
    pen.strokeStyle = css(colour, alpha);
    pen.lineWidth = width;
    pen.beginPath();
    for (const p of line) pen.lineTo(p.x, p.y);
    pen.stroke();
  }
  const camp = onImage((world.spawn.x + world.campfire.x) / 2, (world.spawn.y + world.campfire.y) / 2);
  for (let i = 0; i < 26; i++) {
    const at = { x: camp.x + between(random, -70, 70), y: camp.y + between(random, -44, 44) };
    softPatch(pen, at, between(random, 30, 74), EARTH, 0.22);
  }
  let from = line[0];
  for (const to of line) {
    if (!from) break;
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    for (let along = 0; along < length; along += 9) {
      const t = along / length;
      const at = {
        x: lerp(from.x, to.x, t) + between(random, -26, 26),
        y: lerp(from.y, to.y, t) + between(random, -17, 17),
      };
      softPatch(pen, at, between(random, 8, 26), random() < 0.55 ? EARTH : GRASS_DARK, 0.32);
    }
    from = to;
  }
}

/** Ponds with a wet rim, clear shallows and a dark middle, from the same field that says which tiles are water. */
function paintWater(ground: Pen, world: World): void {
  const scale = 2;
  const soaked = soakedGround(world);
  ground.imageSmoothingQuality = 'high';
  for (const pond of world.ponds) {
    const middle = onImage(pond.x, pond.y);
    const reach = (pond.r + 3.4) * 0.71;
    const left = Math.max(0, Math.floor((middle.x - reach * TW) / scale));
    const top = Math.max(0, Math.floor((middle.y - reach * TH) / scale));
    const width = Math.ceil(Math.min(WIDTH, middle.x + reach * TW) / scale) - left;
    const height = Math.ceil(Math.min(HEIGHT, middle.y + reach * TH) / scale) - top;
    if (width <= 0 || height <= 0) continue;
    const { image, pen } = newPicture(width, height, 1);
    const data = pen.createImageData(width, height);
    for (let py = 0; py < height; py++) {
      for (let px = 0; px < width; px++) {
        const across = ((px + left) * scale + LEFT) / (TW / 2);
        const down = ((py + top) * scale + TOP) / (TH / 2);
        const x = (down + across) / 2;
        const y = (down - across) / 2;
        const ragged = fbm(0.7 * x, 0.7 * y, world.seed + 17, 3) - 0.5;
        const depth = world.waterDepth(x, y, sample(world.pathD, x, y));
        const shore = depth + 1.5 * ragged - 1.6 * (1 - sample(soaked, x, y));
        writeWater(data, py * width + px, shore);
      }
    }
    pen.putImageData(data, 0, 0);
    ground.drawImage(image, left * scale, top * scale, width * scale, height * scale);
  }
}

/** `shore` is the distance from the water's edge in tiles, above 0 in the water. */
function writeWater(data: ImageData, pixel: number, shore: number): void {
  if (shore < -1.3) return;
  const wet = smoothstep(-0.06, 0.06, shore);
  const bank = mix(SAND, MUD, smoothstep(-0.7, -0.05, shore));
  const pool = mix(mix(WATER_EDGE, WATER_MID, shore / 0.8), WATER_DEEP, smoothstep(0.4, 3.2, shore));
  const rim = 1 - Math.min(1, Math.abs(shore - 0.08) / 0.06);
  const colour = mix(mix(bank, pool, wet), [196, 222, 226], rim * 0.45);
  const alpha = lerp(smoothstep(-1.3, -0.1, shore) * 0.7, 1, wet);
  data.data.set([colour[0], colour[1], colour[2], alpha * 255], pixel * 4);
}

/** 1 in and around real water, 0 where a single wet tile would only leave a stain. */
function soakedGround(world: World): Float32Array {
  const soaked = new Float32Array(SIZE * SIZE);
  for (let j = 1; j < SIZE - 1; j++) {
    for (let i = 1; i < SIZE - 1; i++) {
      let wet = 0;
      for (let b = j - 1; b <= j + 1; b++) for (let a = i - 1; a <= i + 1; a++) wet += world.water[idx(a, b)] ?? 0;
      soaked[idx(i, j)] = clamp((wet - 1) / 2, 0, 1);
    }
  }
  return soaked;
}

/** Reads a value known for tile centres anywhere between them. */
function sample(values: Float32Array, x: number, y: number): number {
  const i = clamp(Math.floor(x - 0.5), 0, SIZE - 2);
  const j = clamp(Math.floor(y - 0.5), 0, SIZE - 2);
  const at = (a: number, b: number) => values[idx(a, b)] ?? 0;
  const u = x - 0.5 - i;
  return lerp(lerp(at(i, j), at(i + 1, j), u), lerp(at(i, j + 1), at(i + 1, j + 1), u), y - 0.5 - j);
}

/** Tufts of short grass over the meadow, pebbles on the path: stamped from a few small pictures. */
function paintTufts(pen: Pen, random: Random, world: World): void {
  const tufts = Array.from({ length: 14 }, (_, i) => paintTuft(random, i));
  const pebbles = Array.from({ length: 8 }, () => paintPebble(random));
  for (let i = 0; i < 9000; i++) {
    const x = random() * SIZE;
    const y = random() * SIZE;
    const tile = idx(Math.floor(x), Math.floor(y));
    if (world.water[tile] === 1 || world.nearWater(Math.floor(x), Math.floor(y))) continue;
    const at = onImage(x, y);
    if (at.x < 0 || at.y < 0 || at.x > WIDTH || at.y > HEIGHT) continue;
    const trodden = (world.pathD[tile] ?? 9) < 0.9;
    if (trodden && random() < 0.6) continue;
    const stamp = pick(random, trodden ? pebbles : tufts);
    // Grass stands in drifts.
    if (!trodden && valueNoise(0.5 * x, 0.5 * y, world.seed + 5) < 0.34 + 0.4 * random()) continue;
    pen.drawImage(stamp, at.x - stamp.width / 2, at.y - stamp.height / 2);
  }
}

function paintTuft(random: Random, index: number): HTMLCanvasElement {
  const { image, pen } = newPicture(40, 20, 1);
  const moonlit = mix(GRASS_LIGHT, [206, 230, 150], 0.5);
  ellipse(pen, 21, 15, 15, 3.4, css(GRASS_DARK, 0.3));
  pen.lineWidth = 1.4;
  const blades = 9 + (index % 3) * 4;
  for (let i = 0; i < blades; i++) {
    const x = 20 + between(random, -13, 13);
    const y = 15 + between(random, -2, 2);
    const lean = between(random, -4, 4);
    pen.strokeStyle = css(pick(random, [GRASS_DARK, GRASS_MID, GRASS_LIGHT, moonlit]), between(random, 0.4, 0.85));
    pen.beginPath();
    pen.moveTo(x, y);
    pen.quadraticCurveTo(x, y - 4, x + lean, y - between(random, 5, 10));
    pen.stroke();
  }
  if (index === 0)
    for (let i = 0; i < 4; i++)
      ellipse(pen, between(random, 9, 31), between(random, 6, 13), 1.1, 1, 'rgba(240,236,214,0.85)');
  return image;
}

function paintPebble(random: Random): HTMLCanvasElement {
  const { image, pen } = newPicture(14, 10, 1);
  const r = between(random, 1.6, 4.4);
  ellipse(pen, 7.8, 6, r * 1.1, r * 0.66, 'rgba(30,28,30,0.4)');
  ellipse(pen, 7, 5, r, r * 0.62, css(mix(EARTH, [168, 166, 160], random())));
  ellipse(pen, 7 - 0.3 * r, 5 - 0.2 * r, 0.5 * r, 0.26 * r, 'rgba(232,230,214,0.45)');
  return image;
}

/** One field of specks, repeated: too fine for the eye to find the seam. */
function paintGrain(ground: Pen, random: Random): void {
  const size = 768;
  const { image, pen } = newPicture(size, size, 1);
  for (let i = 0; i < 1700; i++) {
    const s = between(random, 1, 3.4);
    const alpha = between(random, 0.04, 0.12);
    pen.fillStyle = random() < 0.5 ? `rgba(14,24,20,${alpha})` : `rgba(206,220,170,${alpha})`;
    pen.fillRect(random() * (size - s), random() * (size - s), s, 0.7 * s);
  }
  for (let x = 0; x < WIDTH; x += size) for (let y = 0; y < HEIGHT; y += size) ground.drawImage(image, x, y);
}

function paintRipples(pen: Pen, random: Random, world: World): void {
  pen.lineWidth = 1;
  for (let j = 0; j < SIZE; j++) {
    for (let i = 0; i < SIZE; i++) {
      if (world.nearLand(i, j) || random() >= 0.3) continue;
      const at = onImage(i + 0.5 + between(random, -0.3, 0.3), j + 0.5 + between(random, -0.3, 0.3));
      pen.strokeStyle = `rgba(170,214,224,${between(random, 0.03, 0.065)})`;
      pen.beginPath();
      pen.ellipse(at.x, at.y, between(random, 8, 22), between(random, 2, 5), 0, 0, Math.PI * 2);
      pen.stroke();
    }
  }
}
