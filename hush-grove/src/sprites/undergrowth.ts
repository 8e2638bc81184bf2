/*
 * Paints the low growth of a wood, one picture for each call. A painter takes its variation from
 * the given random source, opens a picture and paints from back to front, because later strokes
 * cover earlier ones. Everything is placed from one ground point near the lower edge, which goes
 * back with the picture as ax and ay. The draws form one running sequence, so adding, removing or
 * reordering one changes what is drawn after it.
 */
import { ellipse, newPicture, PAD, type Pen } from '../brush.ts';
import { css, mix } from '../colour.ts';
import { between, pick, type Random } from '../noise.ts';
import type { Painting } from '../sprites.ts';
import { footGrass, layeredCrown, modelVolume, punchHoles } from './foliage.ts';
import { BLOOMS, GRASS, GREENS, MUSHROOM, REED, SEED_HEAD } from './palette.ts';

export function paintBush(random: Random, seed: number): Painting {
  const r = between(random, 18, 34);
  const { image, width, height, pen } = newPicture(2.8 * r + 2 * PAD, 2 * r + 2 * PAD);
  const x = width / 2;
  const y = height - PAD;
  const ramp = pick(random, GREENS);
  // From dark to light, each pass is smaller and lies farther up and to the left, so the bush
  // seems lit from there. The order matters: a dark pass painted late would cover the lights.
  const passes = [
    { colour: ramp.deep, right: 2.4, down: 4, scale: 1 },
    { colour: ramp.dark, right: 0.6, down: 1, scale: 0.95 },
    { colour: ramp.mid, right: -1.8, down: -3, scale: 0.8 },
    { colour: ramp.light, right: -3, down: -5, scale: 0.6 },
    { colour: ramp.sunlit, right: -4.2, down: -7, scale: 0.4 },
  ];
  layeredCrown(pen, seed + 13, x, y - 0.4 * r, r, passes, 7, 2.7, (layout, k, scale) => {
    // Y grows downward, so negative angles point up and the blobs fan over the upper half: k = 3
    // with a draw of 0.5 gives -π/2, straight up.
    const angle = -Math.PI * ((k + layout()) / 7);
    // Even blobs make the rim, odd ones fill the middle.
    const distance = r * (k % 2 === 0 ? between(layout, 0.55, 0.8) : between(layout, 0.1, 0.4));
    // Blobs shrink less than the scale does: 0.4 still gives 0.64.
    const grown = 0.4 + 0.6 * scale;
    return {
      x: Math.cos(angle) * distance,
      y: 0.6 * Math.sin(angle) * distance,
      rx: r * between(layout, 0.42, 0.62) * grown,
      ry: r * between(layout, 0.34, 0.5) * grown,
      turn: 0,
    };
  });
  punchHoles(pen, random, 3, x, y - 0.5 * r, 0.7 * r, 0.5 * r);
  modelVolume(pen, x, y - 0.5 * r, r, 0.8);
  // Berries come after the shading, so that it does not dull them.
  if (random() < 0.4) berries(pen, random, x, y - 0.6 * r, r);
  footGrass(pen, random, x, y + 2, 0.8 * r, GRASS);
  return { image, width, height, ax: x, ay: y, r, sway: 0.26 };
}

/**
 * Scatters six berries of one colour, each a darkened disc with a smaller bright one set half a
 * pixel up and left.
 */
function berries(pen: Pen, random: Random, x: number, y: number, r: number): void {
  const colour = pick(random, BLOOMS);
  for (let i = 0; i < 6; i++) {
    const bx = x + between(random, -0.7, 0.6) * r;
    const by = y + between(random, -0.35, 0.35) * r;
    ellipse(pen, bx, by, 2.1, 2.1, css(mix(colour, [60, 30, 50], 0.3)));
    ellipse(pen, bx - 0.5, by - 0.5, 1.2, 1.2, css(colour));
  }
}

export function paintFern(random: Random): Painting {
  const h = between(random, 24, 42);
  // The longest frond measures 1.2 h, so 1.2 h on either side of the root holds it at any angle.
  const { image, width, height, pen } = newPicture(2.4 * h + 2 * PAD, 1.3 * h + 2 * PAD);
  const x = width / 2;
  const y = height - PAD - 4;
  const ramp = pick(random, GREENS);
  const fronds = 7 + Math.floor(random() * 4);
  ellipse(pen, x, y, 0.5 * h, 0.16 * h, css(ramp.deep, 0.45));
  for (let i = 0; i < fronds; i++) {
    // From the sides inward, so that the upright fronds lie in front.
    const order = i % 2 === 0 ? i / 2 : fronds - 1 - (i - 1) / 2;
    // The fan spans 2.2 radians around upright. Seven fronds come in the order 0, 6, 1, 5, 2, 4,
    // 3, and 3 gives exactly -π/2. There are at least seven, so the divisor is never zero.
    const angle = -Math.PI / 2 + (order / (fronds - 1) - 0.5) * 2.2;
    const length = h * between(random, 0.75, 1.2);
    const tipX = Math.cos(angle) * length;
    const tipY = Math.sin(angle) * length * 0.72;
    // Even fronds are the left half of the fan, with the upright one if there is one; odd fronds
    // lean right and get the brighter stem.
    const even = i % 2 === 0;
    // A frond rises first and then bows under its own weight.
    const along = (t: number) => ({
      x: x + tipX * (0.55 * t + 0.45 * t * t),
      y: y + tipY * t + (Math.abs(Math.cos(angle)) * 0.34 * length + 0.06 * h) * t * t - 0.2 * h * t * (1 - t),
    });
    const end = along(1);
    const middle = along(0.55);
    pen.strokeStyle = css(even ? ramp.mid : ramp.sunlit);
    pen.lineWidth = 1.5;
    pen.beginPath();
    pen.moveTo(x, y);
    pen.quadraticCurveTo(middle.x, middle.y, end.x, end.y);
    pen.stroke();
    const leaflets = 9;
    for (let k = 1; k <= leaflets; k++) {
      // The extra 0.6 keeps the last leaflet short of the tip: t ends at 9 / 9.6, about 0.94, and
      // the look ahead by 0.05 stays below 1.
      const t = k / (leaflets + 0.6);
      const at = along(t);
      const next = along(t + 0.05);
      const lean = Math.atan2(next.y - at.y, next.x - at.x);
      // Leaflets taper towards the tip: at h = 34 from about 4.3 down to 1.8.
      const size = (4.6 - 3 * t) * (h / 34);
      for (const side of [-1, 1]) {
        const turn = lean + side * 1.05;
        // The centre lies 0.8 of the leaflet's half length from the stem, so its inner end
        // overlaps the stem and leaves no gap.
        const px = at.x + Math.cos(turn) * size * 0.8;
        const py = at.y + Math.sin(turn) * size * 0.8;
        // The product is positive for the side that hangs below the frond, left or right; that
        // side takes the darker tone.
        const shade = mix(even ? ramp.light : ramp.sunlit, side * Math.cos(angle) > 0 ? ramp.mid : ramp.tip, 0.4);
        ellipse(pen, px, py, size, 1.25, css(shade), turn);
      }
    }
  }
  return { image, width, height, ax: x, ay: y, r: 0, sway: 0.32 };
}

export function paintFlowers(random: Random): Painting {
  const { image, width, height, pen } = newPicture(58, 46);
  const x = width / 2;
  const y = height - PAD / 2;
  const bloom = pick(random, BLOOMS);
  footGrass(pen, random, x, y - 2, 13, GRASS);
  for (let i = 0; i < 9; i++) {
    const bx = x + between(random, -14, 14);
    const by = y - between(random, 0, 9);
    const tx = bx + between(random, -1.5, 1.5);
    const ty = by - between(random, 7, 17);
    pen.strokeStyle = css(GRASS);
    pen.lineWidth = 1.2;
    pen.beginPath();
    pen.moveTo(bx, by);
    pen.quadraticCurveTo(bx, (by + ty) / 2, tx, ty);
    pen.stroke();
    ellipse(pen, tx + 2, (by + ty) / 2 + 1, 2.4, 0.9, css(GRASS), -0.7);
    for (let petal = 0; petal < 5; petal++) {
      // Adding i turns each flower by one more radian, so that neighbours do not look stamped.
      const angle = (petal / 5) * Math.PI * 2 + i;
      const shade = mix(bloom, [70, 60, 110], petal > 2 ? 0.22 : 0);
      ellipse(pen, tx + 1.5 * Math.cos(angle), ty + 1.2 * Math.sin(angle), 1.5, 1.1, css(shade), angle);
    }
    ellipse(pen, tx, ty, 0.8, 0.7, 'rgb(250,214,120)');
  }
  return { image, width, height, ax: x, ay: y, r: 0, sway: 0.38 };
}

export function paintMushrooms(random: Random): Painting {
  const { image, width, height, pen } = newPicture(44, 38);
  const x = width / 2;
  const y = height - PAD / 2;
  // The middle one comes last and stands in front of its neighbours.
  for (const at of [-7, 6, 0]) {
    const size = between(random, 0.55, 1.05);
    pen.save();
    pen.translate(x + at + between(random, -1, 1), y - between(random, 0, 3));
    // Scaling after the move keeps the foot at the origin, so all that follows is measured from
    // there. Without the restore below, moves and scales would pile up from one mushroom to the
    // next.
    pen.scale(size, size);
    ellipse(pen, 1, 0, 5, 1.6, 'rgba(10,16,24,0.4)');
    const stem = pen.createLinearGradient(-1.5, 0, 1.5, 0);
    stem.addColorStop(0, css(MUSHROOM.stem));
    stem.addColorStop(1, css(mix(MUSHROOM.stem, [70, 66, 80], 0.6)));
    pen.fillStyle = stem;
    pen.fillRect(-1.5, -7, 3, 6.6);
    pen.fillStyle = css(MUSHROOM.cap);
    // The cap's lower edge sags to -5.5 in the middle and so hides the stem's top at -7.
    pen.beginPath();
    pen.moveTo(-5.4, -6.4);
    pen.bezierCurveTo(-5, -12.4, 5, -12.4, 5.4, -6.4);
    pen.quadraticCurveTo(0, -4.6, -5.4, -6.4);
    pen.fill();
    ellipse(pen, -1.6, -9.1, 2.4, 1.2, css(MUSHROOM.highlight, 0.8), -0.35);
    ellipse(pen, 1.9, -8.2, 0.9, 0.7, css(MUSHROOM.stem));
    ellipse(pen, -3.2, -7.5, 0.6, 0.5, css(MUSHROOM.stem, 0.8));
    pen.restore();
  }
  return { image, width, height, ax: x, ay: y, r: 0, sway: 0.1 };
}

export function paintGrass(random: Random): Painting {
  const h = between(random, 11, 24);
  const { image, width, height, pen } = newPicture(48, h + PAD);
  const x = width / 2;
  const y = height - PAD / 2;
  const ramp = pick(random, GREENS);
  for (let i = 0; i < 9; i++) {
    const bx = x + between(random, -5, 5);
    const tx = bx + between(random, -9, 9);
    // The limit keeps the tip of a tall blade from running out at the top of the picture.
    const ty = Math.max(y - h * between(random, 0.7, 1.2), 1);
    blade(pen, bx, y, tx, ty, 1.4, css(i % 3 === 0 ? ramp.tip : i % 3 === 1 ? ramp.light : ramp.mid));
  }
  return { image, width, height, ax: x, ay: y, r: 0, sway: 0.42 };
}

export function paintReeds(random: Random): Painting {
  const h = between(random, 24, 44);
  const { image, width, height, pen } = newPicture(48, h + PAD);
  const x = width / 2;
  const y = height - PAD / 2;
  for (let i = 0; i < 6; i++) {
    const bx = x + between(random, -4, 4);
    const tx = bx + between(random, -7, 7);
    // The limit of 8 leaves room for the seed head, which reaches 5.8 above the tip.
    const ty = Math.max(y - h * between(random, 0.6, 1.1), 8);
    blade(pen, bx, y, tx, ty, 1.6, css(REED[i % 2] ?? GRASS));
    if (random() < 0.6) {
      ellipse(pen, tx, ty - 2, 1.6, 3.8, css(SEED_HEAD));
      ellipse(pen, tx - 0.5, ty - 2.8, 0.6, 2.2, css(mix(SEED_HEAD, [240, 210, 160], 0.45)));
    }
  }
  return { image, width, height, ax: x, ay: y, r: 0, sway: 0.46 };
}

/** A grass blade: broad at the root, running out to a point. */
function blade(pen: Pen, x: number, y: number, tx: number, ty: number, w: number, colour: string): void {
  // Both edges bend around a point only a fifth of the way over, so a blade rises steeply and
  // leans mostly near its tip: from 20 to 30 the bow lies at 22.
  const bow = x + (tx - x) * 0.2;
  pen.fillStyle = colour;
  pen.beginPath();
  pen.moveTo(x - w * 0.8, y);
  pen.quadraticCurveTo(bow - w * 0.7, (y + ty) / 2, tx, ty);
  pen.quadraticCurveTo(bow + w * 0.9, (y + ty) / 2, x + w * 0.8, y);
  pen.fill();
}
