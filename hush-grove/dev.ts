/*
 * The scenes without the session: open dev.html in the development server with
 *   scene=forest|aquarium  seed=7  growth=0.6  t=20     the scene after t seconds, one frame
 *   rise=60                                             growth rises to its value over so many seconds
 *   gust=0.85  warn=1  alarm=15                         a loud room, all the time or for the last seconds
 *   sheet=sprites|fish                                  everything the scenes are drawn from
 *   measure=240                                         runs so many frames and leaves their times in the page
 */
import type { Scene, SceneFrame } from './src/scene.ts';
import { FishPictures } from './src/scenes/aquarium/fish-pictures.ts';
import { SPECIES } from './src/scenes/aquarium/species.ts';
import { Water } from './src/scenes/aquarium/tank.ts';
import { createAquarium } from './src/scenes/aquarium.ts';
import { createForest } from './src/scenes/forest.ts';
import { buildSpriteBank } from './src/sprites.ts';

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

function startSheet(zoom: number, colour: string) {
  surface.setTransform(dpr * zoom, 0, 0, dpr * zoom, 0, 0);
  surface.fillStyle = colour;
  surface.fillRect(0, 0, vw, vh);
}

function showSprites() {
  const zoom = number('zoom', 1);
  startSheet(zoom, 'rgb(114,136,106)');
  let x = 10;
  let y = 10;
  let row = 0;
  for (const sprite of Object.values(buildSpriteBank()).flat()) {
    if ((x + sprite.width) * zoom > vw) {
      x = 10;
      y += row;
      row = 0;
    }
    surface.drawImage(sprite.image, x, y, sprite.width, sprite.height);
    x += sprite.width;
    row = Math.max(row, sprite.height);
  }
}

/** Each species at three depths and once facing left and rising. */
function showFish() {
  const zoom = number('zoom', 2.5);
  startSheet(zoom, 'rgb(22,70,84)');
  const water = new Water();
  water.update(1, 0);
  const pictures = new FishPictures(water);
  pictures.prepare(dpr * zoom);
  for (const [row, species] of SPECIES.entries()) {
    for (const [column, z] of [0, 0.5, 1, 1].entries()) {
      const left = column === 3;
      const at = { x: (row % 3) * 250 + 40 + column * 62, y: 50 + Math.floor(row / 3) * 90 };
      const way = { vx: left ? -20 : 20, vy: left ? -40 : 0, facing: left ? -1 : 1 };
      const fish = { species, z, size: 1, ...at, ...way, tailPhase: 1 + row + column, fade: 1, hue: 0.3 };
      pictures.draw(surface, fish, 0);
    }
  }
}

/** Steps a scene to its moment and answers how to go on from there. */
function play(): { scene: Scene; frame: SceneFrame } {
  const scene = (query.get('scene') === 'aquarium' ? createAquarium : createForest)(number('seed', 7));
  const growth = number('growth', 0);
  const rise = number('rise', 0);
  const seconds = number('t', 20);
  const alarmFrom = seconds - number('alarm', seconds);
  const frame = { vw, vh, dpr, time: 0, growth: 0, gust: 0, warnGlow: 0, progress: 0, wind: 0.55 };
  let milestones = 0;
  for (let step = 1; step <= seconds * 60; step++) {
    frame.time = step / 60;
    frame.growth = rise > 0 ? growth * Math.min(1, frame.time / rise) : growth;
    frame.progress = frame.growth;
    frame.gust = frame.time > alarmFrom ? number('gust', 0) : 0;
    frame.warnGlow = frame.time > alarmFrom ? number('warn', 0) : 0;
    while (milestones < Math.floor(frame.growth * 8 + 1e-6)) scene.milestone(milestones++);
    scene.update(1 / 60, frame);
  }
  // Scenes paint their pictures when they are first needed, some in every frame.
  for (let i = 0; i < 100; i++) scene.render(surface, frame);
  return { scene, frame };
}

/** What the page lays over every scene. */
function drawVignette() {
  surface.setTransform(dpr, 0, 0, dpr, 0, 0);
  const r = 0.62 * Math.hypot(vw, vh);
  const shade = surface.createRadialGradient(vw / 2, 0.52 * vh, 0.36 * r, vw / 2, 0.52 * vh, r);
  shade.addColorStop(0, 'rgba(3,7,10,0)');
  shade.addColorStop(0.7, 'rgba(3,7,10,0.22)');
  shade.addColorStop(1, 'rgba(3,7,10,0.62)');
  surface.fillStyle = shade;
  surface.fillRect(0, 0, vw, vh);
}

async function measure(frames: number) {
  const { scene, frame } = play();
  const script: number[] = [];
  const whole: number[] = [];
  let last = 0;
  for (let i = 0; i < frames; i++) {
    const now = await new Promise(requestAnimationFrame);
    const begun = performance.now();
    frame.time += 1 / 60;
    scene.update(1 / 60, frame);
    scene.render(surface, frame);
    const scripted = performance.now();
    // Reading one pixel waits until everything is drawn: only so is drawing on the processor part of the time.
    surface.getImageData(0, 0, 1, 1);
    script.push(scripted - begun);
    whole.push(Math.max(performance.now() - begun, i > 0 ? now - last : 0));
    last = now;
  }
  document.body.dataset.times = JSON.stringify({ script: script.slice(10), whole: whole.slice(10) });
}

if (query.get('sheet') === 'sprites') showSprites();
else if (query.get('sheet') === 'fish') showFish();
else if (query.has('measure')) await measure(number('measure', 240));
else {
  const { scene, frame } = play();
  scene.render(surface, frame);
  drawVignette();
}
document.title = 'ready';
