/*
 * Ties the forest's world, plants, fire, lamps, fireflies, leaves, mist, camera and night into one
 * scene. `update` takes the frame's values into shared variables and moves the parts; `render`
 * draws from those variables, so it shows whatever the last `update` left. A picture is built in
 * three passes: the scene itself, then the night's light multiplied over it, then the things that
 * shine, added on top.
 */
import { clamp, mulberry32, randomSeed } from '../noise.ts';
import type { Scene, SceneFrame } from '../scene.ts';
import { buildSpriteBank } from '../sprites.ts';
import { iso, type Lantern, World } from '../world.ts';
import { FallingLeaves, Mist } from './forest/air.ts';
import { Camera, lookThrough } from './forest/camera.ts';
import { Campfire } from './forest/campfire.ts';
import { Fireflies } from './forest/fireflies.ts';
import { lightGlow, NightLight } from './forest/light.ts';
import { Wood } from './forest/wood.ts';
import { drawGlow, paintGlow } from './glow.ts';

export function createForest(seed = randomSeed()): Scene {
  const bank = buildSpriteBank();
  const world = new World(seed, bank);
  // `lampY` is read once, from the sprite the lantern has at the start. The lit sprite put in by
  // `milestone` does not move the glow.
  const lamps = world.lanterns.map((lantern) => {
    const foot = iso(lantern.x, lantern.y);
    return { lantern, x: foot.x, foot: foot.y, y: foot.y + (lantern.e?.sp.lampY ?? 0) };
  });
  // One generator with a fixed seed serves all particles, so the order of these constructors
  // matters: fireflies, leaves and mist draw from it in turn, and another order would place them
  // all differently.
  const particles = mulberry32(99);
  const fireflies = new Fireflies(world.fireflyHosts, particles);
  const leaves = new FallingLeaves(particles);
  const mist = new Mist(particles);
  const campfire = new Campfire(iso(world.campfire.x, world.campfire.y), particles);
  const wood = new Wood(world, campfire);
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
    // Plants with `grow` 0 stand at full size from the start, so they do not count as newly grown.
    grownNote: (g) => `这一程新长出 ${world.entities.filter((e) => e.grow > 0 && e.grow <= g).length} 株草木`,

    // An index without a lantern, or a lantern without an entity, changes nothing. `render` passes
    // over a lamp until `lit` is set here.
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
      // The three weights add up to 1, so `flicker` stays between 0.56 and 1, and `shine` at full
      // fire level only between 0.694 and 0.87.
      const flicker =
        0.78 + 0.22 * (0.5 * Math.sin(11.3 * time) + 0.3 * Math.sin(19.7 * time) + 0.2 * Math.sin(6.1 * time));
      const flame = flicker * fireLevel;
      // The light on the ground breathes more softly than the flames: nobody can read beside a strobe.
      const shine = (0.47 + 0.4 * flicker) * fireLevel;
      // All fireflies may be out from growth 0.8 on; at growth 0.4 the share is 0.5.
      const share = clamp(1.25 * growth, 0, 1);
      // Everything below reads the zoom and half sizes set here, so this comes before any drawing.
      camera.fit(vw, vh);

      wood.draw(surface, camera, dpr, { time, growth, wind, flame });
      lookThrough(surface, camera, dpr);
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
      // `layOver` fills `vw` × `vh` from the corner, which needs plain screen pixels instead of
      // the world's.
      surface.setTransform(dpr, 0, 0, dpr, 0, 0);
      night.layOver(surface, vw, vh);

      lookThrough(surface, camera, dpr);
      // Added after the multiply, these glows are not dimmed by the night.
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
