import type { Rgb } from './src/colour.ts';
import { drawFish } from './src/fish.ts';
import type { Scene, SceneFrame } from './src/scene.ts';
import { SPECIES } from './src/scenes/aquarium/species.ts';
import { Water } from './src/scenes/aquarium/tank.ts';
import { createAquarium } from './src/scenes/aquarium.ts';
import { createForest } from './src/scenes/forest.ts';
import { buildSpriteBank, type Sprite } from './src/sprites.ts';

const query = new URLSearchParams(location.search);
const number = (name: string, fallback: number) => Number(query.get(name) ?? fallback);

const canvas = document.querySelector('canvas') as HTMLCanvasElement;
const surface = canvas.getContext('2d', { alpha: false }) as CanvasRenderingContext2D;
const vw = innerWidth;
const vh = innerHeight;
const dpr = Math.min(2, devicePixelRatio || 1);
canvas.width = Math.round(vw * dpr);
canvas.height = Math.round(vh * dpr);
canvas.style.width = `${vw}px`;
canvas.style.height = `${vh}px`;

function sprites() {
  const zoom = number('zoom', 1);
  surface.setTransform(dpr * zoom, 0, 0, dpr * zoom, 0, 0);
  surface.fillStyle = 'rgb(100,108,84)';
  surface.fillRect(0, 0, vw, vh);
  let x = 10;
  let y = 10;
  let row = 0;
  const only = query.get('kind');
  for (const [kind, list] of Object.entries(buildSpriteBank()) as [string, Sprite[]][]) {
    if (only && !only.split(',').includes(kind)) continue;
    for (const s of list) {
      if ((x + s.width) * zoom > vw) {
        x = 10;
        y += row + 4;
        row = 0;
      }
      surface.drawImage(s.image, x, y, s.width, s.height);
      x += s.width + 4;
      row = Math.max(row, s.height);
    }
  }
  if (query.get('night')) {
    surface.globalCompositeOperation = 'multiply';
    surface.fillStyle = 'rgb(120,142,176)';
    surface.fillRect(0, 0, vw, vh);
  }
}

/** All nine species at three depths, and once facing left and rising; 2.5 times as large as life. */
function fishSheet() {
  const zoom = number('zoom', 2.5);
  surface.setTransform(dpr * zoom, 0, 0, dpr * zoom, 0, 0);
  surface.fillStyle = 'rgb(22,70,84)';
  surface.fillRect(0, 0, vw, vh);
  const water = new Water();
  water.update(1, 0);
  SPECIES.forEach((species, row) => {
    [0, 0.5, 1, 1].forEach((z, column) => {
      const left = column === 3;
      const tint = (colour: Rgb) => water.depthColour(colour, z);
      drawFish(
        surface,
        {
          species,
          z,
          size: species.length,
          x: (row % 3) * 250 + 40 + column * 62,
          y: 50 + Math.floor(row / 3) * 90,
          vx: left ? -20 : 20,
          vy: left ? -40 : 0,
          facing: left ? -1 : 1,
          tailPhase: 1 + row + column,
          fade: 1,
          hue: 0.3,
          colours: {
            body: tint(species.bodyColour),
            back: tint(species.backColour),
            belly: tint(species.bellyColour),
            accent: tint(species.accentColour),
            edge: tint([18, 30, 38]),
          },
          shading: undefined,
        },
        0,
        zoom,
      );
    });
  });
}

function vignette() {
  surface.setTransform(dpr, 0, 0, dpr, 0, 0);
  const r = 0.62 * Math.hypot(vw, vh);
  const shade = surface.createRadialGradient(vw / 2, 0.52 * vh, 0.36 * r, vw / 2, 0.52 * vh, r);
  shade.addColorStop(0, 'rgba(3,7,10,0)');
  shade.addColorStop(0.7, 'rgba(3,7,10,0.22)');
  shade.addColorStop(1, 'rgba(3,7,10,0.62)');
  surface.fillStyle = shade;
  surface.fillRect(0, 0, vw, vh);
}

function frameAt(time: number, growth: number, gust: number, warnGlow: number): SceneFrame {
  return { vw, vh, dpr, time, growth, gust, warnGlow, progress: growth, wind: 0.55 };
}

function show(make: (seed: number) => Scene) {
  const begun = performance.now();
  const scene = make(number('seed', 7));
  const made = performance.now();
  const growth = number('growth', 0);
  const rise = number('rise', 0);
  const seconds = number('t', 20);
  const alarm = seconds - number('alarm', seconds);
  let milestones = 0;
  let frame = frameAt(0, 0, 0, 0);
  for (let step = 1; step <= seconds * 60; step++) {
    const time = step / 60;
    const g = rise > 0 ? growth * Math.min(1, time / rise) : growth;
    while (milestones < Math.floor(g * 8 + 1e-6)) scene.milestone(milestones++);
    const loud = time > alarm;
    frame = frameAt(time, g, loud ? number('gust', 0) : 0, loud ? number('warn', 0) : 0);
    scene.update(1 / 60, frame);
  }
  const stepped = performance.now();
  scene.render(surface, frame);
  vignette();
  console.log('make', made - begun, 'steps', stepped - made, 'first frame', performance.now() - stepped);
}

if (query.get('sheet') === 'sprites') sprites();
else if (query.get('sheet') === 'fish') fishSheet();
else show(query.get('scene') === 'aquarium' ? createAquarium : createForest);
document.title = 'ready';
