/*
 * Paints a plant once onto its own canvas and cuts the result into bands, so that a frame only has
 * to shear and copy them. pressPlant sets the origin at the foot, with the plant rising into
 * negative y, then lays down shadow, plant and foot grass in that order. cutUp reads the finished
 * canvas and so has to come last. The painters share one random stream, seeded by the plant.
 */
import { AFAR, newPicture, type Pen, viewFromAfar } from '../../brush.ts';
import { css, mix, type Rgb } from '../../colour.ts';
import { between, lerp, mulberry32, type Random } from '../../noise.ts';
import type { Plant } from './plants.ts';

/** All in the picture's own pixels. */
export interface PlantPicture {
  image: HTMLCanvasElement;
  /** For so many pixels of the surface to one of the tank. */
  scale: number;
  /** Where in the picture the plant stands. */
  footX: number;
  footY: number;
  /** From the ground up; each is as wide as the plant is there. */
  pieces: Piece[];
}

/**
 * A band across the picture. The top of one is the bottom of the next, so the shears in drawPlant
 * join up. A band without paint gets a negative width, and drawPlant skips it.
 */
interface Piece {
  x: number;
  width: number;
  top: number;
  bottom: number;
}

/** A plant bends in so many places, so that the water seems to run up through it. */
const JOINTS = 7;

/** Root, dark, middle, light and tip, as seen through the water. */
type Shades = readonly Rgb[];

/** Room below the foot, for its shadow and the grass around it. */
const BELOW = 8;

/** `tall` and `size` are the plant's height and the scale of its leaves in tank pixels. */
export function pressPlant(plant: Plant, shades: Shades, tall: number, size: number, scale: number): PlantPicture {
  const paint = { red: paintStems, broad: paintLeaves, blade: paintRibbons }[plant.kind];
  // Half the picture's width has to hold the plant's widest lean. A red plant's foot lies up to 11
  // * size off the middle, its leaves reach about 10.8 * size further, and the rest covers the
  // leaning stem.
  const half = { red: 0.2 * tall + 22 * size, broad: 0.95 * tall, blade: 0.36 * tall + 14 * size }[plant.kind];
  // A repaint at a new scale or in a new water colour repeats the same leaves. One more call to
  // random in a painter would change all that is drawn after it.
  const random = mulberry32(plant.seed);
  // Six tank pixels stay free above the plant and BELOW under its foot. With tall 100 and scale 2
  // the picture is 228 high and the foot stands at 212.
  const { image, pen } = newPicture(2 * half * scale, (tall + 6 + BELOW) * scale, 1);
  const footY = Math.round((tall + 6) * scale);
  pen.setTransform(scale, 0, 0, scale, half * scale, footY);
  paintShadow(pen, size);
  paint(pen, random, plant, shades, tall, size);
  paintFoot(pen, random, shades, size);
  return { image, scale, footX: half * scale, footY, pieces: cutUp(image, footY) };
}

function cutUp(image: HTMLCanvasElement, footY: number): Piece[] {
  const { width, height } = image;
  const isPainted = viewFromAfar(image, width, height);
  // Joints from the foot up to the top edge: a footY of 212 gives 212, 182, 151, 121, 91, 61, 30
  // and 0.
  const heights = Array.from({ length: JOINTS + 1 }, (_, joint) => Math.round(footY * (1 - joint / JOINTS)));
  return heights.map((top, i) => {
    // The first piece has none below it and runs from the foot to the lower edge. Its top is at
    // the foot, so drawPlant gives it no sway and the shadow lies still.
    const bottom = heights[i - 1] ?? height;
    let left = width;
    let right = 0;
    for (let y = Math.floor(top / AFAR); y * AFAR < bottom; y++) {
      for (let x = 0; x * AFAR < width; x++) {
        if (!isPainted(x, y)) continue;
        left = Math.min(left, (x - 1) * AFAR);
        right = Math.max(right, (x + 2) * AFAR);
      }
    }
    // Where no paint was found, left is still the full width and right still 0, so the width comes
    // out negative.
    const x = Math.max(0, left);
    return { x, width: Math.min(width, right) - x, top, bottom };
  });
}

/**
 * A gradient of radius 1 is stretched into a flat ellipse. Size goes up to 1.25 in paintPlant, so
 * the lower half takes 7.5 tank pixels at most and fits into BELOW.
 */
function paintShadow(pen: Pen, size: number): void {
  const shadow = pen.createRadialGradient(0, 0, 0, 0, 0, 1);
  shadow.addColorStop(0, 'rgba(8,20,26,0.6)');
  shadow.addColorStop(1, 'rgba(8,20,26,0)');
  pen.save();
  pen.translate(3 * size, 0);
  pen.scale(24 * size, 6 * size);
  pen.fillStyle = shadow;
  pen.fillRect(-1, -1, 2, 2);
  pen.restore();
}

/** Short grass hides where a plant begins. */
function paintFoot(pen: Pen, random: Random, shades: Shades, size: number): void {
  for (let i = 0; i < 26; i++) {
    const x = between(random, -1, 1) * 15 * size;
    const y = between(random, 0, 3.4) * size;
    const up = between(random, 4, 10) * size;
    pen.fillStyle = css(mix(shadeAt(shades, 0), shadeAt(shades, 3), random()));
    leaf(pen, x, y, x + between(random, -4, 4) * size, y - up, 0.9 * size, 0);
  }
}

/** Long ribbons that the water bends, the dark ones behind. */
function paintRibbons(pen: Pen, random: Random, plant: Plant, shades: Shades, tall: number, size: number): void {
  const count = Math.round(2.2 * plant.blades);
  for (let i = 0; i < count; i++) {
    const front = i / count;
    const u = between(random, -1, 1);
    // Ribbons in the middle grow longest: before the random factor, u = 0 gives the full height
    // and u = 1 gives 0.594 of it.
    const length = tall * lerp(0.42, 1, 1 - 0.7 * Math.abs(u)) * between(random, 0.66, 1);
    const foot = 9 * u * size;
    const lean = 0.4 * plant.lean * length + (0.24 * u + between(random, -0.13, 0.13)) * length;
    const w = (1 + 0.9 * plant.z) * between(random, 0.8, 1.25);
    const shade = mix(shadeAt(shades, 1), shadeAt(shades, 3), front * between(random, 0.6, 1));
    const rise = pen.createLinearGradient(0, 0, 0, -length);
    rise.addColorStop(0, css(shadeAt(shades, 0)));
    rise.addColorStop(0.35, css(shade));
    rise.addColorStop(1, css(mix(shade, shadeAt(shades, 4), 0.35 + 0.5 * front)));
    const tip = { x: foot + lean, y: -length * (1 - 0.3 * Math.abs(lean / length)) };
    pen.fillStyle = rise;
    ribbon(pen, foot, tip.x, tip.y, lean, w);
    // One edge catches the lamp.
    pen.fillStyle = css(shadeAt(shades, 4), 0.16 + 0.2 * front);
    ribbon(pen, foot - 0.4 * w, tip.x, tip.y, lean, 0.4 * w);
  }
}

/**
 * Goes up one edge and down the other, both meeting in a pointed tip. The control points take just
 * 0.02 and 0.12 of the lean, so most of the bending happens near the top.
 */
function ribbon(pen: Pen, foot: number, tipX: number, tipY: number, lean: number, w: number): void {
  const low = foot + 0.02 * lean;
  const high = foot + 0.12 * lean;
  pen.beginPath();
  pen.moveTo(foot - 0.7 * w, 0);
  pen.bezierCurveTo(low - 1.2 * w, 0.4 * tipY, high - 1.1 * w, 0.82 * tipY, tipX, tipY);
  pen.bezierCurveTo(high + 1.1 * w, 0.82 * tipY, low + 1.2 * w, 0.4 * tipY, foot + 0.7 * w, 0);
  pen.fill();
}

/** Broad leaves on stalks, arching outward; the inner ones stand up in front. */
function paintLeaves(pen: Pen, random: Random, plant: Plant, shades: Shades, tall: number, size: number): void {
  const count = plant.blades + 3;
  for (let i = 0; i < count; i++) {
    const front = i / (count - 1);
    const side = i % 2 === 0 ? -1 : 1;
    const u = side * lerp(1, 0.08, front) * between(random, 0.85, 1.1);
    const length = tall * lerp(0.7, 1, 1 - Math.abs(u)) * between(random, 0.72, 1.02);
    const shade = mix(shadeAt(shades, 1), shadeAt(shades, 3), 0.1 + 0.9 * front);
    pen.save();
    pen.translate(4 * u * size, 0);
    // A positive angle tips the leaf to the right, the same way its foot was shifted, so the
    // leaves fan outward. With u = 1 and no lean it is about 49 degrees.
    pen.rotate(0.6 * plant.lean + 0.86 * u);
    swordLeaf(pen, length, 0.3 * u * length, shades, shade);
    pen.restore();
  }
}

function swordLeaf(pen: Pen, length: number, droop: number, shades: Shades, shade: Rgb): void {
  const w = 0.1 * length;
  const start = -0.34 * length;
  const mid = 0.3 * droop;
  pen.strokeStyle = css(mix(shade, shadeAt(shades, 0), 0.4));
  pen.lineWidth = 0.028 * length;
  pen.beginPath();
  pen.moveTo(0, 0);
  pen.quadraticCurveTo(0, 0.5 * start, 0.04 * droop, start);
  pen.stroke();
  // Both halves run back along the same inner curve, and the midrib drawn last covers that seam. A
  // droop of 0 counts as bending right, or both halves would get the same tone.
  for (const half of [1, -1]) {
    // The half that faces the lamp is lighter.
    const tone = half * Math.sign(droop || 1) > 0 ? mix(shade, shadeAt(shades, 0), 0.3) : shade;
    const blade = pen.createLinearGradient(0, start, 0, -length);
    blade.addColorStop(0, css(mix(tone, shadeAt(shades, 0), 0.35)));
    blade.addColorStop(1, css(mix(tone, shadeAt(shades, 4), 0.45)));
    pen.fillStyle = blade;
    pen.beginPath();
    pen.moveTo(0.04 * droop, start);
    pen.bezierCurveTo(half * w * 1.25, 1.35 * start, half * w * 1.1 + mid, -0.8 * length, droop, -length);
    pen.quadraticCurveTo(mid * 0.7, -0.68 * length, 0.04 * droop, start);
    pen.fill();
  }
  pen.strokeStyle = css(shadeAt(shades, 4), 0.5);
  pen.lineWidth = 0.012 * length;
  pen.beginPath();
  pen.moveTo(0.04 * droop, start);
  pen.quadraticCurveTo(mid * 0.7, -0.68 * length, droop * 0.97, -0.97 * length);
  pen.stroke();
}

/** A thicket of leafy stems, olive below and glowing at the tops. */
function paintStems(pen: Pen, random: Random, plant: Plant, shades: Shades, tall: number, size: number): void {
  const count = plant.blades;
  for (let i = 0; i < count; i++) {
    const front = (i + 1) / count;
    const u = between(random, -1, 1);
    const length =
      tall * lerp(0.5, 0.96, 1 - Math.abs(u) ** 1.4) * between(random, 0.72, 1) * lerp(1, 0.72, front * 0.8);
    const foot = 11 * u * size;
    const tip = foot + (0.3 * plant.lean + 0.1 * u) * length;
    // The same curve as the stroke below: its control point lies straight above the foot at half
    // the height, so x follows t squared and y follows t. That keeps the leaves on the stem.
    const at = (t: number) => ({ x: lerp(foot, tip, t * t), y: -length * t });
    pen.strokeStyle = css(shadeAt(shades, 1));
    pen.lineWidth = 1.1 * size;
    pen.beginPath();
    pen.moveTo(foot, 0);
    pen.quadraticCurveTo(foot, -length / 2, tip, -length);
    pen.stroke();
    const pairs = Math.max(4, Math.round(length / (4.6 * size)));
    for (let p = 1; p <= pairs; p++) {
      const t = p / pairs;
      const { x, y } = at(t);
      // Leaves are longest about halfway up the stem, near 9.8 * size, and shorter towards both
      // ends.
      const reach = (3.4 + 6.4 * Math.sin(Math.PI * (0.12 + 0.74 * t))) * size * between(random, 0.85, 1.1);
      const tone = mix(toneAlong(shades, t), shadeAt(shades, 0), 0.45 * (1 - front));
      for (const side of [-1, 1]) {
        const lift = lerp(0.15, 0.75, t) + between(random, -0.12, 0.12);
        pen.fillStyle = css(side < 0 ? mix(tone, shadeAt(shades, 4), 0.25) : tone);
        leaf(pen, x, y, x + side * reach, y - reach * lift, 1.5 * size, side);
      }
    }
  }
}

/** From the root's olive to the light of the tip. */
function toneAlong(shades: Shades, t: number): Rgb {
  // With five shades, t = 0.6 gives 2.4: 40 percent of the way from shade 2 to shade 3. The cap on
  // i makes t = 1 end on the last shade instead of reaching past it.
  const at = t * (shades.length - 1);
  const i = Math.min(shades.length - 2, Math.floor(at));
  return mix(shadeAt(shades, i), shadeAt(shades, i + 1), at - i);
}

/** A small pointed leaf between two points, bowing to one side. */
function leaf(pen: Pen, x: number, y: number, tipX: number, tipY: number, w: number, bow: number): void {
  const mx = (x + tipX) / 2;
  const my = (y + tipY) / 2;
  const length = Math.hypot(tipX - x, tipY - y) || 1;
  const nx = (-(tipY - y) / length) * w;
  const ny = ((tipX - x) / length) * w;
  // bow is only compared with 0. Any other value raises both control points, so leaves on either
  // side of a stem arch upward.
  const lift = bow === 0 ? 0 : -0.14 * length;
  pen.beginPath();
  pen.moveTo(x, y);
  pen.quadraticCurveTo(mx + nx, my + ny + lift, tipX, tipY);
  pen.quadraticCurveTo(mx - nx, my - ny + lift, x, y);
  pen.fill();
}

function shadeAt(shades: Shades, i: number): Rgb {
  return shades[i] ?? [0, 0, 0];
}
