/*
 * Scatters rocks over the bed, paints each onto a canvas of its own and stamps that canvas into
 * the frame. placeRocks fixes shape, colour and seed once and sorts from far to near. paintRock
 * can then run again for a new scale or water colour and give the same stone, as its random stream
 * starts afresh from the seed. drawRock shows nothing until a first picture exists.
 */
import { ellipse, newPicture, PAD, type Pen, roundedOutline, stamp } from '../../brush.ts';
import { css, mix, type Rgb } from '../../colour.ts';
import { between, clamp, lerp, mulberry32, pick, type Random } from '../../noise.ts';
import type { Tank, Water } from './tank.ts';

const GREYS: readonly Rgb[] = [
  [116, 124, 126],
  [98, 110, 120],
  [132, 124, 112],
];
const LIGHT_GREY: Rgb = [198, 208, 200];
const DARK_GREY: Rgb = [34, 44, 54];
const ALGAE: Rgb = [92, 134, 74];

/**
 * In Rock.corners these are multiples of the radius; in the outline that paintRock derives they
 * are tank pixels.
 */
interface Corner {
  x: number;
  y: number;
}

export interface Rock {
  /** Part of the view's width. */
  x: number;
  r: number;
  z: number;
  colour: Rgb;
  corners: Corner[];
  seed: number;
  picture?: { image: HTMLCanvasElement; scale: number };
}

export function placeRocks(random: Random): Rock[] {
  return Array.from({ length: 7 }, (): Rock => {
    const count = 6 + Math.floor(4 * random());
    return {
      x: lerp(0.05, 0.95, random()),
      r: lerp(16, 62, random()),
      z: random(),
      colour: pick(random, GREYS),
      corners: Array.from({ length: count }, (_, k) => {
        // Corners follow one another round the rock, so neighbours in the list share a side. The
        // smaller range for y makes a rock wider than it is high.
        const angle = (k / count) * Math.PI * 2;
        return { x: Math.cos(angle) * lerp(0.7, 1.2, random()), y: Math.sin(angle) * lerp(0.5, 0.9, random()) };
      }),
      seed: Math.floor(random() * 1e6),
    };
  }).sort((a, b) => a.z - b.z);
}

/** Paints a rock in the water's present colour. */
export function paintRock(rock: Rock, water: Water, scale: number): void {
  const r = rock.r * lerp(0.7, 1.3, rock.z);
  const random = mulberry32(rock.seed);
  const width = 2.8 * r + 2 * PAD;
  const height = 1.9 * r + 2 * PAD;
  const { image, pen } = newPicture(width * scale, height * scale, 1);
  // Distance blends in the water: a share of 0.168 at z = 0, falling to none at z = 1.
  const tone = (colour: Rgb, alpha = 1) => css(mix(colour, water.middle, (0.4 - 0.4 * rock.z) * 0.42), alpha);
  pen.setTransform(scale, 0, 0, scale, (width / 2) * scale, (height / 2) * scale);

  const shadow = pen.createRadialGradient(0, 0, 0.2, 0, 0, 1);
  shadow.addColorStop(0, 'rgba(8,20,26,0.6)');
  shadow.addColorStop(1, 'rgba(8,20,26,0)');
  pen.save();
  pen.translate(0.12 * r, 0.16 * r);
  pen.scale(1.3 * r, 0.28 * r);
  pen.fillStyle = shadow;
  pen.fillRect(-1, -1, 2, 2);
  pen.restore();

  // The stone gets a canvas of its own because its foot is erased further down; on the shared
  // canvas that would take the shadow away too.
  const { image: body, pen: chisel } = newPicture(width * scale, height * scale, 1);
  chisel.setTransform(pen.getTransform());
  // The part below the centre is pressed flatter. With r = 40 a corner at -0.9 lands at about -31,
  // one at 0.9 at 21.6.
  const outline = rock.corners.map((c) => ({ x: c.x * r, y: c.y * r * (c.y < 0 ? 0.86 : 0.6) }));
  const stone = new Path2D();
  roundedOutline(stone, outline, 0.3);
  const shade = chisel.createLinearGradient(-0.5 * r, -0.7 * r, 0.3 * r, 0.3 * r);
  shade.addColorStop(0, tone(mix(rock.colour, LIGHT_GREY, 0.6)));
  shade.addColorStop(1, tone(mix(rock.colour, DARK_GREY, 0.5)));
  chisel.fillStyle = shade;
  chisel.fill(stone);
  chisel.save();
  chisel.clip(stone);
  carveFaces(chisel, random, rock, outline, r, tone);
  chisel.restore();
  roughen(chisel, random, r);
  growAlgae(chisel, random, r, tone);
  // Its foot is buried: the sand laps over the lowest part.
  chisel.globalCompositeOperation = 'destination-out';
  // Erasing starts at 0.1 * r below the centre and is complete from 0.2 * r down: with r = 40,
  // from 4 to 8 tank pixels.
  const buried = chisel.createLinearGradient(0, 0.1 * r, 0, 0.2 * r);
  buried.addColorStop(0, 'rgba(0,0,0,0)');
  buried.addColorStop(1, 'rgba(0,0,0,1)');
  chisel.fillStyle = buried;
  chisel.fillRect(-width, 0.1 * r, 2 * width, height);

  // The body is already in picture pixels, so the pen must drop its scale or the stone would be
  // enlarged twice.
  pen.setTransform(1, 0, 0, 1, 0, 0);
  pen.drawImage(body, 0, 0);
  rock.picture = { image, scale };
}

/** Every side of a rock is a face of its own, light where it looks up to the lamp. */
function carveFaces(
  pen: Pen,
  random: Random,
  rock: Rock,
  outline: readonly Corner[],
  r: number,
  tone: (colour: Rgb, alpha?: number) => string,
): void {
  const ridge = { x: between(random, -0.35, 0.1) * r, y: between(random, -0.3, -0.12) * r };
  outline.forEach((corner, i) => {
    const next = outline[(i + 1) % outline.length] ?? corner;
    const out = { x: (corner.x + next.x) / 2 - ridge.x, y: (corner.y + next.y) / 2 - ridge.y };
    // Compares the way a side faces, seen from the ridge, with a light from above and slightly
    // left. Straight up gives 0.9, straight down -0.9.
    const facing = (-0.45 * out.x - 0.9 * out.y) / (Math.hypot(out.x, out.y) || 1);
    const light = clamp(0.5 + 0.5 * facing + between(random, -0.08, 0.08), 0, 1);
    // Both branches meet at light 0.5 in the rock's own colour, so no jump shows between faces. A
    // light of 0.95 goes 0.675 of the way to the light grey.
    const colour =
      light > 0.5 ? mix(rock.colour, LIGHT_GREY, 1.5 * (light - 0.5)) : mix(DARK_GREY, rock.colour, 0.25 + 1.5 * light);
    pen.fillStyle = tone(colour, 0.72);
    pen.beginPath();
    pen.moveTo(ridge.x, ridge.y);
    // Faces run past the corners, and the clip set in paintRock trims them to the stone.
    pen.lineTo(1.2 * corner.x, 1.2 * corner.y);
    pen.lineTo(1.2 * next.x, 1.2 * next.y);
    pen.fill();
  });
  pen.lineWidth = 0.9;
  for (let i = 0; i < 5; i++) {
    const x = between(random, -0.8, 0.8) * r;
    const y = between(random, -0.5, 0.2) * r;
    pen.strokeStyle = tone(DARK_GREY, 0.35);
    pen.beginPath();
    pen.moveTo(x, y);
    pen.lineTo(x + between(random, 0.05, 0.25) * r, y + between(random, 0.02, 0.16) * r);
    pen.lineTo(x + between(random, 0.1, 0.4) * r, y + between(random, 0.1, 0.3) * r);
    pen.stroke();
  }
}

/** Grain and small pits, finer than the eye can count. */
function roughen(pen: Pen, random: Random, r: number): void {
  pen.save();
  // Paints only where the stone already is, so specks that fall outside its outline leave no
  // trace. growAlgae relies on the same mode.
  pen.globalCompositeOperation = 'source-atop';
  for (let i = 0; i < 7 * r; i++) {
    const at = { x: between(random, -1.2, 1.2) * r, y: between(random, -0.8, 0.4) * r };
    const size = between(random, 0.5, 1.9);
    ellipse(pen, at.x, at.y, size, 0.7 * size, css(random() < 0.6 ? DARK_GREY : LIGHT_GREY, between(random, 0.1, 0.3)));
  }
  pen.restore();
}

function growAlgae(pen: Pen, random: Random, r: number, tone: (colour: Rgb, alpha?: number) => string): void {
  pen.save();
  pen.globalCompositeOperation = 'source-atop';
  for (let patch = 0; patch < 4; patch++) {
    const x = between(random, -0.8, 0.6) * r;
    const y = between(random, -0.7, -0.25) * r;
    for (let dab = 0; dab < 16; dab++) {
      const colour = mix(ALGAE, [150, 186, 100], random() * 0.6);
      const at = { x: x + between(random, -0.3, 0.3) * r, y: y + between(random, -0.12, 0.14) * r };
      ellipse(pen, at.x, at.y, between(random, 0.03, 0.09) * r, 0.045 * r, tone(colour, 0.4));
    }
  }
  pen.restore();
}

/** `scale` is the surface's pixels for one of the tank. */
export function drawRock(surface: CanvasRenderingContext2D, rock: Rock, tank: Tank, scale: number): void {
  if (!rock.picture) return;
  const { image } = rock.picture;
  // A picture painted at another scale is stretched to fit until paintRock replaces it; one at the
  // present scale gives 1.
  const size = scale / rock.picture.scale;
  const x = rock.x * tank.width;
  const y = tank.bedAt(x) + 6 + tank.slope(rock.z);
  stamp(surface, image, x * scale - (size * image.width) / 2, y * scale - (size * image.height) / 2, size);
}
