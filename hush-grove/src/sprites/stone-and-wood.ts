import { ellipse, newPicture, PAD, type Pen, roundedOutline, speckle } from '../brush.ts';
import { css, mix } from '../colour.ts';
import { between, pick, type Random } from '../noise.ts';
import type { Painting } from '../sprites.ts';
import { footGrass } from './foliage.ts';
import { BARKS, GLASS_LIT, GLASS_UNLIT, GRASS, IRON, LIGHT_STONE, MOSS, ROCK, STONE } from './palette.ts';

export function paintRock(random: Random): Painting {
  const r = between(random, 12, 34);
  const { image, width, height, pen } = newPicture(2.6 * r + 2 * PAD, 2 * r + 2 * PAD);
  const x = width / 2;
  const y = height - 0.5 * r - PAD;
  const corners = 7 + Math.floor(random() * 4);
  const cy = y - 0.22 * r;
  const outline = Array.from({ length: corners }, (_, i) => {
    const angle = (i / corners) * Math.PI * 2;
    const out = between(random, 0.72, 1.12) * r;
    return { x: x + Math.cos(angle) * out, y: cy + Math.sin(angle) * out * 0.6 };
  });
  const stone = new Path2D();
  roundedOutline(stone, outline, 0.24);

  const shade = pen.createLinearGradient(x - 0.7 * r, cy - 0.6 * r, x + 0.7 * r, cy + 0.6 * r);
  shade.addColorStop(0, css(ROCK.light));
  shade.addColorStop(0.45, css(ROCK.mid));
  shade.addColorStop(1, css(ROCK.dark));
  pen.fillStyle = shade;
  pen.fill(stone);

  pen.save();
  pen.clip(stone);
  // The flat top catches the moon; the flank under it stays in the dark.
  const top = new Path2D();
  roundedOutline(
    top,
    outline.map((p) => ({ x: x - 0.1 * r + (p.x - x) * 0.78, y: cy - 0.17 * r + (p.y - cy) * 0.62 })),
    0.2,
  );
  const light = pen.createLinearGradient(x - 0.7 * r, cy - 0.6 * r, x + 0.6 * r, cy + 0.3 * r);
  light.addColorStop(0, css(mix(ROCK.light, [232, 236, 226], 0.4), 0.9));
  light.addColorStop(1, css(ROCK.mid, 0.35));
  pen.fillStyle = light;
  pen.fill(top);
  for (let i = 0; i < 3; i++) {
    const mx = x + between(random, -0.7, 0.5) * r;
    const my = cy + between(random, -0.4, 0.2) * r;
    for (let dab = 0; dab < 9; dab++) {
      const dx = between(random, -0.3, 0.3) * r;
      const dy = between(random, -0.12, 0.12) * r;
      ellipse(pen, mx + dx, my + dy, between(random, 0.06, 0.16) * r, 0.07 * r, css(MOSS, 0.24));
    }
  }
  pen.strokeStyle = css(ROCK.dark, 0.4);
  pen.lineWidth = 0.9;
  const crack = x + between(random, -0.3, 0.3) * r;
  pen.beginPath();
  pen.moveTo(crack, cy - 0.4 * r);
  pen.lineTo(crack + 0.12 * r, cy - 0.12 * r);
  pen.lineTo(crack + 0.02 * r, cy + 0.16 * r);
  pen.stroke();
  pen.restore();
  speckle(pen, random, Math.round(r), x, cy, 0.9 * r, 0.5 * r, [ROCK.dark, ROCK.light]);
  pen.strokeStyle = css(ROCK.dark, 0.45);
  pen.lineWidth = 1.1;
  pen.stroke(stone);
  footGrass(pen, random, x, cy + 0.5 * r, 0.8 * r, GRASS);
  return { image, width, height, ax: x, ay: y, r: r > 26 ? r : 0, sway: 0 };
}

export function paintStump(random: Random): Painting {
  const r = between(random, 11, 17);
  const tall = between(random, 12, 22);
  const { image, width, height, pen } = newPicture(2.8 * r + 2 * PAD, tall + 1.5 * r + 2 * PAD);
  const x = width / 2;
  const y = height - 0.5 * r - PAD;
  const bark = pick(random, BARKS);
  const shade = pen.createLinearGradient(x - r, 0, x + r, 0);
  shade.addColorStop(0, css(bark.light));
  shade.addColorStop(0.4, css(bark.mid));
  shade.addColorStop(1, css(bark.dark));
  pen.fillStyle = shade;
  pen.beginPath();
  pen.moveTo(x - r, y - tall);
  pen.quadraticCurveTo(x - r, y - 3, x - 1.22 * r, y + 0.12 * r);
  pen.quadraticCurveTo(x - 0.5 * r, y + 0.62 * r, x, y + 0.5 * r);
  pen.quadraticCurveTo(x + 0.6 * r, y + 0.66 * r, x + 1.22 * r, y + 0.12 * r);
  pen.quadraticCurveTo(x + r, y - 3, x + r, y - tall);
  pen.fill();
  for (let i = 0; i < 9; i++) {
    const u = between(random, -0.92, 0.92);
    pen.strokeStyle = css(bark.dark, 0.5);
    pen.lineWidth = 0.9;
    pen.beginPath();
    pen.moveTo(x + u * r, y - tall + 0.5 * r * Math.sqrt(1 - u * u) + 1);
    pen.lineTo(x + u * 1.06 * r, y + 0.4 * r * Math.sqrt(1 - u * u) - between(random, 0, 5));
    pen.stroke();
  }
  const wood = mix(bark.light, [232, 204, 160], 0.55);
  ellipse(pen, x, y - tall, r, 0.5 * r, css(bark.mid));
  ellipse(pen, x, y - tall, 0.9 * r, 0.43 * r, css(wood));
  pen.lineWidth = 0.8;
  for (const ring of [0.7, 0.5, 0.3, 0.14]) {
    pen.strokeStyle = css(bark.mid, 0.6);
    pen.beginPath();
    pen.ellipse(x + 0.04 * r, y - tall, ring * r, 0.48 * ring * r, 0, 0, Math.PI * 2);
    pen.stroke();
  }
  ellipse(pen, x - 0.6 * r, y - tall + 0.42 * r, 0.36 * r, 0.16 * r, css(MOSS, 0.7), 0.4);
  footGrass(pen, random, x, y + 0.42 * r, r, GRASS);
  return { image, width, height, ax: x, ay: y, r, sway: 0 };
}

export function paintLog(random: Random): Painting {
  const length = between(random, 52, 90);
  const r = between(random, 8, 12);
  const { image, width, height, pen } = newPicture(length + 2 * PAD, 3 * r + 2 * PAD);
  const x = width / 2;
  const y = height - r - PAD;
  const bark = pick(random, BARKS);
  const end = 0.45 * r;
  const left = -length / 2 + end;
  const right = length / 2 - end;
  pen.save();
  pen.translate(x, y - r);
  pen.rotate(between(random, -0.05, 0.05));
  const shade = pen.createLinearGradient(0, -r, 0, r);
  shade.addColorStop(0, css(bark.light));
  shade.addColorStop(0.55, css(bark.mid));
  shade.addColorStop(1, css(bark.dark));
  pen.fillStyle = shade;
  pen.beginPath();
  pen.moveTo(left, -r);
  pen.lineTo(right, -r);
  pen.ellipse(right, 0, end, r, 0, -Math.PI / 2, Math.PI / 2);
  pen.lineTo(left, r);
  pen.ellipse(left, 0, end, r, 0, Math.PI / 2, (Math.PI * 3) / 2);
  pen.fill();
  pen.lineWidth = 0.9;
  for (let i = 0; i < 13; i++) {
    const ly = between(random, -0.8, 0.9) * r;
    const lx = between(random, left + 4, right - 16);
    pen.strokeStyle = css(bark.dark, between(random, 0.25, 0.55));
    pen.beginPath();
    pen.moveTo(lx, ly);
    pen.quadraticCurveTo(lx + 7, ly + between(random, -1, 1), lx + between(random, 9, 20), ly);
    pen.stroke();
  }
  for (let i = 0; i < 16; i++) {
    const mx = between(random, left + 5, right);
    ellipse(pen, mx, -0.82 * r + between(random, 0, 2), between(random, 2.5, 6), 1.5, css(MOSS, 0.28));
  }
  const wood = mix(bark.light, [232, 204, 160], 0.6);
  ellipse(pen, left, 0, end, 0.98 * r, css(bark.dark));
  ellipse(pen, left, 0, 0.86 * end, 0.88 * r, css(wood));
  pen.strokeStyle = css(bark.mid, 0.65);
  for (const ring of [0.62, 0.34]) {
    pen.beginPath();
    pen.ellipse(left, 0, ring * end, ring * r, 0, 0, Math.PI * 2);
    pen.stroke();
  }
  pen.restore();
  footGrass(pen, random, x, y + 1, 0.42 * length, GRASS);
  return { image, width, height, ax: x, ay: y, r, sway: 0 };
}

/** The lamp's centre above the foot of a lantern, where its light goes out from. */
const LAMP_Y = -52;

export function paintLantern(lit: boolean): Painting {
  const { image, width, height, pen } = newPicture(58, 92);
  const x = 29;
  const y = 85;
  ellipse(pen, x, y - 2, 13, 5.6, css(IRON, 0.85));
  cylinder(pen, x, y - 5, 11, 4.6, 4);
  const post = pen.createLinearGradient(x - 4.5, 0, x + 4.5, 0);
  post.addColorStop(0, css(LIGHT_STONE));
  post.addColorStop(0.45, css(STONE));
  post.addColorStop(1, css(mix(STONE, IRON, 0.7)));
  pen.fillStyle = post;
  pen.beginPath();
  pen.moveTo(x - 5.2, y - 6);
  pen.quadraticCurveTo(x - 3.4, y - 20, x - 4.2, y - 40);
  pen.lineTo(x + 4.2, y - 40);
  pen.quadraticCurveTo(x + 3.4, y - 20, x + 5.2, y - 6);
  pen.fill();
  cylinder(pen, x, y - 40, 10.5, 4.4, 3);

  trapezoid(pen, x, y - 43, 16, y - 60, 12.4);
  pen.fillStyle = css(lit ? GLASS_LIT : GLASS_UNLIT);
  pen.fill();
  if (lit) {
    const glow = pen.createRadialGradient(x, y + LAMP_Y, 0, x, y + LAMP_Y, 15);
    glow.addColorStop(0, 'rgba(255,250,224,0.95)');
    glow.addColorStop(0.4, 'rgba(255,206,122,0.5)');
    glow.addColorStop(1, 'rgba(255,150,60,0)');
    pen.fillStyle = glow;
    pen.fillRect(x - 18, y + LAMP_Y - 18, 36, 36);
  } else {
    ellipse(pen, x - 3, y - 54, 1.6, 4, 'rgba(220,236,240,0.35)', 0.2);
  }
  pen.strokeStyle = css(IRON);
  pen.lineWidth = 1.8;
  trapezoid(pen, x, y - 43, 16, y - 60, 12.4);
  pen.moveTo(x, y - 43);
  pen.lineTo(x, y - 60);
  pen.stroke();

  const roof = pen.createLinearGradient(x - 11, 0, x + 11, 0);
  roof.addColorStop(0, css(mix(IRON, LIGHT_STONE, 0.5)));
  roof.addColorStop(0.5, css(mix(IRON, STONE, 0.25)));
  roof.addColorStop(1, css(IRON));
  pen.fillStyle = roof;
  pen.beginPath();
  pen.moveTo(x - 12.5, y - 59);
  pen.quadraticCurveTo(x - 8, y - 61.5, x - 6.5, y - 67.5);
  pen.lineTo(x + 6.5, y - 67.5);
  pen.quadraticCurveTo(x + 8, y - 61.5, x + 12.5, y - 59);
  pen.quadraticCurveTo(x, y - 62, x - 12.5, y - 59);
  pen.fill();
  ellipse(pen, x, y - 69, 2.3, 2.3, css(IRON));
  ellipse(pen, x - 0.7, y - 69.7, 0.8, 0.8, css(LIGHT_STONE, 0.7));
  return { image, width, height, ax: x, ay: y, r: 13, sway: 0, lampY: LAMP_Y };
}

function cylinder(pen: Pen, x: number, y: number, rx: number, ry: number, tall: number): void {
  ellipse(pen, x, y, rx, ry, css(mix(STONE, IRON, 0.55)));
  const top = pen.createLinearGradient(x - rx, 0, x + rx, 0);
  top.addColorStop(0, css(LIGHT_STONE));
  top.addColorStop(1, css(mix(STONE, IRON, 0.25)));
  pen.fillStyle = top;
  pen.beginPath();
  pen.ellipse(x, y - tall, rx * 0.96, ry * 0.92, 0, 0, Math.PI * 2);
  pen.fill();
}

function trapezoid(pen: Pen, x: number, low: number, wide: number, high: number, narrow: number): void {
  pen.beginPath();
  pen.moveTo(x - wide / 2, low);
  pen.lineTo(x - narrow / 2, high);
  pen.lineTo(x + narrow / 2, high);
  pen.lineTo(x + wide / 2, low);
  pen.closePath();
}
