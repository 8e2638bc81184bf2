import { newPicture } from '../brush.ts';
import { drawGround, paintGround } from '../ground.ts';
import { clamp, mulberry32, randomSeed } from '../noise.ts';
import type { Scene, SceneFrame } from '../scene.ts';
import { buildSpriteBank, drawSprite, type Sprite } from '../sprites.ts';
import { type Entity, iso, type Lantern, World } from '../world.ts';
import { FallingLeaves, Mist } from './forest/air.ts';
import { Camera } from './forest/camera.ts';
import { Campfire } from './forest/campfire.ts';
import { Fireflies } from './forest/fireflies.ts';
import { lightGlow, NightLight } from './forest/light.ts';
import { drawGlow, paintGlow } from './glow.ts';

interface Placed {
  e: Entity;
  /** Anchor in world pixels. */
  sx: number;
  sy: number;
}

/** At its plain strength the sway of a tree stays below one pixel: nobody would feel the wind. */
const SWAY = 2.2;

export function createForest(seed = randomSeed()): Scene {
  const bank = buildSpriteBank();
  const world = new World(seed, bank);
  const placed: Placed[] = world.entities.map((e) => ({ e, sx: iso(e.x, e.y).x, sy: iso(e.x, e.y).y }));
  const shadow = paintShadow();
  const ground = paintGround(world, (pen) => {
    for (const p of placed) if (p.e.grow === 0) drawShadow(pen, shadow, p.e.sp, p.sx, p.sy, 1);
  });
  const shimmer = world.shimmer.map((s) => ({ ...s, ...iso(s.x, s.y) }));
  const lamps = world.lanterns.map((lantern) => {
    const foot = iso(lantern.x, lantern.y);
    return { lantern, x: foot.x, foot: foot.y, y: foot.y + (lantern.e?.sp.lampY ?? 0) };
  });
  const particles = mulberry32(99);
  const fireflies = new Fireflies(world.fireflyHosts, particles);
  const leaves = new FallingLeaves(particles);
  const mist = new Mist(particles);
  const campfire = new Campfire(iso(world.campfire.x, world.campfire.y), particles);
  const fireDepth = world.campfire.x + world.campfire.y;
  const camera = new Camera();
  const night = new NightLight();
  const fireLight = lightGlow([255, 176, 92]);
  const lampLight = lightGlow([255, 198, 128]);
  // Fire and lamps warm the air and the ground around them.
  const warmth = paintGlow(
    [
      [0, [255, 150, 62], 0.9],
      [0.25, [255, 142, 56], 0.5],
      [0.6, [240, 120, 50], 0.13],
      [1, [220, 100, 50], 0],
    ],
    256,
  );
  const lampCore = paintGlow([
    [0, [255, 236, 184], 0.62],
    [0.3, [255, 206, 130], 0.3],
    [1, [255, 170, 80], 0],
  ]);
  let wind = 0.55;
  let fireLevel = 1;
  let growth = 0;
  let gust = 0;
  let time = 0;

  function drawEntity(surface: CanvasRenderingContext2D, p: Placed, scale: number, k: number): void {
    const { sp, ph, grow } = p.e;
    if (grow > 0) drawShadow(surface, shadow, sp, p.sx, p.sy, scale);
    const bow =
      SWAY * sp.sway * ((2 + 6 * wind) * Math.sin(1.05 * time + ph) + 1.6 * wind * Math.sin(2.7 * time + 1.7 * ph));
    const s = k * scale;
    surface.setTransform(
      s,
      0,
      (-bow / sp.height) * s,
      s,
      (p.sx - camera.x + camera.halfW) * k,
      (p.sy - camera.y + camera.halfH) * k,
    );
    drawSprite(surface, sp);
  }

  function drawEntities(surface: CanvasRenderingContext2D, k: number, flame: number): void {
    let burning = false;
    for (const p of placed) {
      if (!burning && p.e.depth > fireDepth) {
        campfire.draw(surface, shadow, flame, time);
        burning = true;
      }
      const scale = growthScale(growth, p.e.grow);
      const { width, height } = p.e.sp;
      if (
        scale === 0 ||
        Math.abs(p.sx - camera.x) > camera.halfW + 0.7 * width ||
        p.sy < camera.y - camera.halfH - 40 ||
        p.sy - height > camera.y + camera.halfH + 40
      )
        continue;
      drawEntity(surface, p, scale, k);
      surface.setTransform(k, 0, 0, k, (camera.halfW - camera.x) * k, (camera.halfH - camera.y) * k);
    }
    if (!burning) campfire.draw(surface, shadow, flame, time);
  }

  function drawShimmer(surface: CanvasRenderingContext2D): void {
    surface.globalCompositeOperation = 'lighter';
    surface.strokeStyle = 'rgb(168,212,240)';
    surface.lineWidth = 1.3;
    for (const s of shimmer) {
      const alpha = 0.14 + 0.14 * Math.sin(0.8 * time + s.p);
      if (alpha <= 0 || !camera.near(s.x, s.y, 1)) continue;
      surface.globalAlpha = alpha;
      surface.beginPath();
      surface.ellipse(s.x, s.y, s.s * (0.8 + 0.2 * Math.sin(0.5 * time + s.p)), 2.2, 0, 0, Math.PI * 2);
      surface.stroke();
    }
    surface.globalAlpha = 1;
    surface.globalCompositeOperation = 'source-over';
  }

  const lampFlicker = (lantern: Lantern) => 0.86 + 0.14 * Math.sin(5 * time + lantern.flick);

  return {
    name: 'forest',
    stages: [
      [0.1, '空地'],
      [0.3, '幼苗'],
      [0.55, '新绿'],
      [0.75, '疏林'],
      [0.92, '密林'],
      [2, '成林'],
    ],
    toasts: [
      '第一盏灯亮了',
      '苗都出来了',
      '萤火虫来了',
      '过半了',
      '树影密了一点',
      '再安静一会儿',
      '最后一段',
      '整片林子都亮着',
    ],
    alertWarn: '林子还在长，别让它停下来',
    alertPause: (secondsLeft) => `森林已暂停生长 · 安静 ${secondsLeft} 秒后自动继续`,
    endTitle: (g) => (g > 0.92 ? '林子长成了' : g > 0.6 ? '林子长起来了' : '还是一片幼林'),
    grownNote: (g) => `这一程新长出 ${world.entities.filter((e) => e.grow > 0 && e.grow <= g).length} 株草木`,

    milestone(index) {
      const lantern = world.lanterns[index];
      const [lit] = bank.lanternOn;
      if (!lantern?.e || !lit) return;
      lantern.lit = true;
      lantern.e.sp = lit;
    },

    update(dt, frame) {
      ({ time, growth, gust } = frame);
      wind = frame.wind * (1 + 2.4 * gust);
      fireLevel = 0.8 + 0.2 * growth;
      night.update(frame.progress, frame.warnGlow);
      camera.update(dt, time);
      fireflies.update(dt);
      leaves.update(dt, wind, gust);
      mist.update(dt);
      campfire.update(dt);
    },

    render(surface, { vw, vh, dpr }: SceneFrame) {
      const flicker =
        0.78 + 0.22 * (0.5 * Math.sin(11.3 * time) + 0.3 * Math.sin(19.7 * time) + 0.2 * Math.sin(6.1 * time));
      const flame = flicker * fireLevel;
      // The light on the ground breathes more softly than the flames: nobody can read beside a strobe.
      const shine = (0.47 + 0.4 * flicker) * fireLevel;
      const share = clamp(1.25 * growth, 0, 1);
      camera.fit(vw, vh);

      surface.setTransform(dpr, 0, 0, dpr, 0, 0);
      surface.fillStyle = 'rgb(10,17,20)';
      surface.fillRect(0, 0, vw, vh);
      camera.apply(surface, dpr);
      drawGround(surface, ground);
      drawShimmer(surface);
      drawEntities(surface, dpr * camera.zoom, flame);
      leaves.draw(surface, camera);
      mist.draw(surface, camera, gust);

      const buffer = night.begin(vw, vh, camera);
      const { x, y } = campfire.at;
      drawGlow(buffer, fireLight, x, y - 12, 430 * shine, 270 * shine, 1);
      for (const lamp of lamps) {
        if (!lamp.lantern.lit) continue;
        const r = 240 * lampFlicker(lamp.lantern);
        drawGlow(buffer, lampLight, lamp.x, lamp.y + 20, r, 0.7 * r, 1);
      }
      fireflies.drawLights(buffer, camera, share);
      surface.setTransform(dpr, 0, 0, dpr, 0, 0);
      night.layOver(surface, vw, vh);

      camera.apply(surface, dpr);
      surface.globalCompositeOperation = 'lighter';
      drawGlow(surface, warmth, x, y - 8, 400 * shine, 230 * shine, 0.3);
      campfire.drawCore(surface, flame, time);
      for (const lamp of lamps) {
        if (!lamp.lantern.lit) continue;
        const r = 38 * lampFlicker(lamp.lantern);
        drawGlow(surface, lampCore, lamp.x, lamp.y, r, r, 1);
        drawGlow(surface, warmth, lamp.x, lamp.foot - 8, 4.6 * r, 2.4 * r, 0.2);
      }
      fireflies.drawCores(surface, camera, share, gust);
      surface.globalAlpha = 1;
      surface.globalCompositeOperation = 'source-over';
    },
  };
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

/** Big things and tall ones lie in a soft shadow, a little to the right of their foot. */
function drawShadow(
  surface: CanvasRenderingContext2D,
  shadow: HTMLCanvasElement,
  sprite: Sprite,
  x: number,
  y: number,
  scale: number,
): void {
  if (sprite.r <= 0 && sprite.height <= 40) return;
  const width = 0.62 * sprite.width * scale;
  surface.globalAlpha = 0.5 * (0.4 + 0.6 * scale);
  surface.drawImage(shadow, x + 3 - width / 2, y - 1 - 0.17 * width, width, 0.34 * width);
  surface.globalAlpha = 1;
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
