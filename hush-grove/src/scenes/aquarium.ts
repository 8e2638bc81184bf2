/*
 * Puts the aquarium together and gives it to the driver as a scene. One seeded generator feeds
 * plants, rocks, lawn, shoal, motes and bubbles in turn, and tank and water are single objects
 * that the moving parts and the picture share. `update` moves things without drawing; `render`
 * hands the same contents to a `TankPicture`.
 */
import { mulberry32, randomSeed } from '../noise.ts';
import type { Scene } from '../scene.ts';
import { Bubbles, Motes } from './aquarium/drift.ts';
import { growLawn } from './aquarium/lawn.ts';
import { type Contents, TankPicture } from './aquarium/picture.ts';
import { growPlants } from './aquarium/plants.ts';
import { placeRocks } from './aquarium/rocks.ts';
import { Shoal } from './aquarium/shoal.ts';
import { Tank, Water } from './aquarium/tank.ts';

export interface Aquarium extends Scene {
  fishCount(): number;
}

export function createAquarium(seed = randomSeed()): Aquarium {
  // Everything below draws from this one generator, so changing the order of these calls changes
  // what a given seed grows.
  const random = mulberry32(seed);
  // Without a window, or with one of size 0, the tank starts at 1600 by 900; `fit` corrects it
  // with each frame.
  const tank = new Tank(globalThis.innerWidth || 1600, globalThis.innerHeight || 900);
  const water = new Water();
  const plants = growPlants(random);
  const rocks = placeRocks(random);
  const lawn = growLawn(random);
  const shoal = new Shoal(random, tank, plants);
  const motes = new Motes(random);
  const bubbles = new Bubbles(random);
  const contents: Contents = { tank, water, plants, rocks, lawn, shoal, bubbles, motes };
  // Made at the first `render`, so that a scene can be created and updated where there is no
  // canvas.
  let picture: TankPicture | undefined;

  return {
    name: 'aquarium',
    stages: [
      [0.1, '空缸'],
      [0.3, '新水'],
      [0.55, '抽芽'],
      [0.75, '成群'],
      [0.92, '繁盛'],
      [2, '满缸'],
    ],
    toasts: [
      '水清了一点',
      '来了新品种',
      '水草抽芽了',
      '过半了',
      '又来了新伙伴',
      '虾也进来了',
      '最后一段',
      '满缸都是生气',
    ],
    alertWarn: '鱼都躲起来了，安静一点它们就回来',
    alertPause: (secondsLeft) => `鱼缸暂停生长 · 安静 ${secondsLeft} 秒后自动继续`,
    endTitle: (g) => (g > 0.92 ? '一缸都活起来了' : g > 0.6 ? '鱼缸热闹起来了' : '还是一缸新水'),
    // A plant counts once growth has passed its threshold; at exactly the threshold it does not
    // yet.
    grownNote: (g) =>
      `这一程游进来 ${shoal.fish.length} 条鱼，长起 ${plants.filter((plant) => plant.threshold < g).length} 株水草`,
    fishCount: () => shoal.fish.length,
    milestone: (index) => shoal.letIn(index),

    // Tank and water come first, because what follows reads the tank's present size.
    update(dt, frame) {
      tank.fit(frame.vw, frame.vh);
      water.update(frame.growth, frame.warnGlow);
      shoal.update(dt, frame);
      bubbles.update(dt, tank, frame.gust, frame.time);
      motes.update(dt, frame.time);
    },

    render(surface, frame) {
      tank.fit(frame.vw, frame.vh);
      picture ??= new TankPicture(contents);
      picture.render(surface, frame);
    },
  };
}
