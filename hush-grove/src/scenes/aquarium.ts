import { drawFish } from '../fish.ts';
import { mulberry32, randomSeed } from '../noise.ts';
import type { Scene } from '../scene.ts';
import { drawRocks, placeRocks, SandBed, tintRocks } from './aquarium/bed.ts';
import { Bubbles, Motes } from './aquarium/drift.ts';
import { WaterLight } from './aquarium/light.ts';
import { drawPlant, growPlants, tintPlants } from './aquarium/plants.ts';
import { Shoal } from './aquarium/shoal.ts';
import { Tank, Water } from './aquarium/tank.ts';
import { paintGlow } from './glow.ts';

export interface Aquarium extends Scene {
  fishCount(): number;
}

export function createAquarium(seed = randomSeed()): Aquarium {
  const random = mulberry32(seed);
  const tank = new Tank(globalThis.innerWidth || 1600, globalThis.innerHeight || 900);
  const water = new Water();
  const plants = growPlants(random);
  const rocks = placeRocks(random);
  const shoal = new Shoal(random, tank, water, plants);
  const motes = new Motes(random);
  const bubbles = new Bubbles(random);
  let painted: { bed: SandBed; light: WaterLight; shadow: HTMLCanvasElement; step: number } | undefined;
  let growth = 0;
  let gust = 0;
  let time = 0;

  /** Pictures are painted when they are first needed and rocks again whenever the water changes its colour. */
  function pictures() {
    painted ??= { bed: new SandBed(), light: new WaterLight(), shadow: paintShadow(), step: -1 };
    if (painted.step !== water.step) {
      tintRocks(rocks, water);
      painted.step = water.step;
    }
    return painted;
  }

  function drawPlants(surface: CanvasRenderingContext2D, beyond: number, upTo: number): void {
    const { shadow } = pictures();
    for (const plant of plants) {
      if (plant.z > beyond && plant.z <= upTo) drawPlant(surface, plant, tank, growth, gust, time, shadow);
    }
  }

  function drawShoal(surface: CanvasRenderingContext2D, beyond: number, upTo: number): void {
    for (const fish of shoal.fish) {
      if (fish.z <= beyond || fish.z > upTo || fish.x <= -80 || fish.x >= tank.width + 80) continue;
      drawFish(surface, fish, gust, tank.zoom);
    }
  }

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
    grownNote: (g) =>
      `这一程游进来 ${shoal.fish.length} 条鱼，长起 ${plants.filter((plant) => plant.threshold < g).length} 株水草`,
    fishCount: () => shoal.fish.length,
    milestone: (index) => shoal.letIn(index),

    update(dt, frame) {
      ({ growth, gust, time } = frame);
      tank.fit(frame.vw, frame.vh);
      if (water.update(growth, frame.warnGlow)) {
        shoal.tint();
        tintPlants(plants, water);
      }
      shoal.update(dt, frame);
      bubbles.update(dt, tank, gust, time);
      motes.update(dt, time);
    },

    render(surface, { vw, vh, dpr }) {
      tank.fit(vw, vh);
      const { bed, light, shadow } = pictures();
      const scale = dpr * tank.zoom;
      surface.setTransform(scale, 0, 0, scale, 0, 0);
      light.drawWater(surface, tank, water, dpr);
      light.drawShafts(surface, tank, water, time);
      drawPlants(surface, -1, 0.3);
      bed.draw(surface, tank, dpr);
      light.drawHaze(surface, tank, water);
      light.drawCaustics(surface, tank, water, time);
      drawRocks(surface, rocks, tank, shadow);
      drawPlants(surface, 0.3, 0.62);
      drawShoal(surface, -1, 0.62);
      drawPlants(surface, 0.62, 1);
      drawShoal(surface, 0.62, 1);
      surface.globalAlpha = 1;
      bubbles.draw(surface);
      surface.globalCompositeOperation = 'lighter';
      motes.draw(surface, tank, time);
      light.drawGlint(surface, tank, water, time);
      surface.globalCompositeOperation = 'source-over';
    },
  };
}

function paintShadow(): HTMLCanvasElement {
  return paintGlow(
    [
      [0, [8, 20, 26], 0.7],
      [0.5, [8, 20, 26], 0.4],
      [1, [8, 20, 26], 0],
    ],
    64,
  );
}
