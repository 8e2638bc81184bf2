/*
 * Fills the tank with fish as growth rises and moves them on every update. One update adds fish,
 * lists the plants fit for hiding, finds the centre of each school, moves each fish and last
 * pushes neighbours apart. The centres must be ready before the fish steer by them, while the
 * pushes change only speeds and show in the next update. A fish is one object held both in the
 * depth-sorted list and in its school, so a change through either is seen in both.
 */
import { clamp, lerp, pick, type Random } from '../../noise.ts';
import type { SceneFrame } from '../../scene.ts';
import type { Fish } from './fish-pictures.ts';
import { middleOf, type Plant } from './plants.ts';
import { SPECIES, type Species } from './species.ts';
import type { Tank } from './tank.ts';

/** Fish that full growth adds to the three of the start. */
const FULL_TANK = 150;

interface Swimmer extends Fish {
  /** Depth position within its species' band. */
  depth: number;
  targetX: number;
  targetY: number;
  retargetIn: number;
  wobble: number;
  /** The side it turns to: -1 or 1. Every turn is finished, however slowly the fish then drifts. */
  heading: number;
  /** Keeps fish that hide in one plant apart. */
  hideX: number;
  hideY: number;
  refuge: Plant | undefined;
  /** Its place in the school, so that a school stays a loose cloud. */
  slotX: number;
  slotY: number;
}

/**
 * Every species has one, as keepApart works on these lists too. The centre is kept up to date only
 * for species that swim in schools.
 */
interface School {
  species: Species;
  members: Swimmer[];
  x: number;
  y: number;
}

export class Shoal {
  /** From far to near. */
  readonly fish: Swimmer[] = [];
  readonly #schools: School[] = SPECIES.map((species) => ({ species, members: [], x: 0, y: 0 }));
  readonly #random: Random;
  readonly #tank: Tank;
  readonly #plants: readonly Plant[];
  readonly #refuges: Plant[] = [];
  #unlocked = 1;
  #spawnIn = 0;

  constructor(random: Random, tank: Tank, plants: readonly Plant[]) {
    this.#random = random;
    this.#tank = tank;
    this.#plants = plants;
  }

  /**
   * Milestone 0 opens two species, each further one adds another until the list is used up. The
   * three newcomers ignore the waiting time and count towards the number that #fill aims for.
   */
  letIn(milestone: number): void {
    this.#unlocked = Math.min(SPECIES.length, milestone + 2);
    for (let i = 0; i < 3; i++) this.#spawn();
  }

  update(dt: number, frame: SceneFrame): void {
    this.#fill(dt, frame.growth);
    this.#findRefuges(frame);
    for (const school of this.#schools) centre(school);
    for (const school of this.#schools) for (const fish of school.members) this.#swim(fish, school, dt, frame);
    for (const school of this.#schools) keepApart(school, dt);
  }

  #fill(dt: number, growth: number): void {
    this.#spawnIn -= dt;
    // Growth 0.5 aims for 92 fish, full growth for 153. Too many fish give a negative number, and
    // then none is added or removed.
    const missing = Math.round(3 + FULL_TANK * growth ** 0.75) - this.fish.length;
    if (this.#spawnIn > 0 || missing <= 0) return;
    for (let burst = missing > 20 ? 4 : missing > 8 ? 2 : 1; burst > 0; burst--) this.#spawn();
    this.#spawnIn = 0.35;
  }

  #spawn(): void {
    const random = this.#random;
    const tank = this.#tank;
    const species = this.#chooseSpecies();
    const depth = lerp(species.band[0], species.band[1], random());
    const side = random() < 0.5 ? -1 : 1;
    const inside = lerp(8, 34, random());
    const y = tank.heightOf(depth);
    const fish: Swimmer = {
      species,
      z: species.onBed ? lerp(0.35, 0.85, random()) : random(),
      size: lerp(0.85, 1.2, random()),
      x: side < 0 ? inside : tank.width - inside,
      y,
      vx: -side * species.speed,
      vy: 0,
      facing: -side,
      tailPhase: random() * 6.28,
      fade: 0,
      hue: random(),
      depth,
      targetX: lerp(0.15, 0.85, random()) * tank.width,
      targetY: y,
      retargetIn: 3 * random(),
      wobble: random() * 6.28,
      heading: -side,
      hideX: random() - 0.5,
      hideY: random() - 0.5,
      refuge: undefined,
      slotX: lerp(-1, 1, random()),
      slotY: lerp(-1, 1, random()),
    };
    // Goes in before the first fish that is as near or nearer, which keeps the list sorted without
    // a new sort. With none nearer it goes to the end.
    const place = this.fish.findIndex((other) => other.z >= fish.z);
    this.fish.splice(place < 0 ? this.fish.length : place, 0, fish);
    this.#schools.find((school) => school.species === species)?.members.push(fish);
  }

  #chooseSpecies(): Species {
    const open = SPECIES.slice(0, this.#unlocked);
    // A draw by weight: with weights 3 and 1, a ticket of 3.5 becomes 0.5, then -0.5, and picks
    // the second species.
    let ticket = this.#random() * open.reduce((sum, species) => sum + species.weight, 0);
    for (const species of open) {
      ticket -= species.weight;
      if (ticket < 0) return species;
    }
    return SPECIES[0];
  }

  /**
   * The list is emptied in calm water and rebuilt in each update with a strong gust. Its limit of
   * 0.25 has to match the one in #swim.
   */
  #findRefuges({ growth, gust }: SceneFrame): void {
    this.#refuges.length = 0;
    if (gust <= 0.25) return;
    for (const plant of this.#plants) if (plant.z > 0.25 && plant.threshold < growth) this.#refuges.push(plant);
  }

  #swim(fish: Swimmer, school: School, dt: number, frame: SceneFrame): void {
    const tank = this.#tank;
    const { species } = fish;
    fish.fade = Math.min(1, fish.fade + 0.8 * dt);
    fish.retargetIn -= dt;
    if (fish.retargetIn <= 0) this.#retarget(fish);

    let x = fish.targetX;
    let y = fish.targetY;
    let boost = 1;
    const hiding = frame.gust > 0.25;
    if (!hiding) fish.refuge = undefined;
    if (hiding && species.onBed) {
      boost = 1 + 0.7 * frame.gust;
    } else if (hiding && this.#refuges.length > 0) {
      // The plant is kept until #retarget clears it; a new choice in each update would send the
      // fish back and forth.
      const plant = fish.refuge ?? this.#nearestRefuge(fish);
      fish.refuge = plant;
      x = clamp(plant.x * tank.width + 80 * fish.hideX, 44, tank.width - 44);
      y = clamp(middleOf(plant, tank) + 54 * fish.hideY, tank.surface + 20, tank.sand - 8);
      // It darts there and then keeps still among the leaves.
      boost = (1 + 1.6 * frame.gust) * Math.min(1, Math.hypot(x - fish.x, y - fish.y) / 50);
    } else if (species.schools) {
      // A school grows wider with its members, 130 tank pixels for 10 fish, up to 0.32 of the
      // tank's width. The goal then moves 60 percent of the way to the fish's slot, so its own
      // target still counts.
      const spread = Math.min(0.32 * tank.width, 60 + 7 * school.members.length);
      x += (school.x + fish.slotX * spread - x) * 0.6;
      y += (school.y + fish.slotY * spread * 0.45 - y) * 0.6;
    }

    const dx = x - fish.x;
    const dy = y - fish.y;
    // Turns the way to the goal into a velocity of the wanted speed. Within one pixel the divisor
    // stays at 1, so the fish slows down instead of dividing by almost nothing.
    const pace = (species.speed * boost) / Math.max(1, Math.hypot(dx, dy));
    fish.vx += (dx * pace - fish.vx) * 1.6 * dt;
    fish.vy += (dy * pace * 0.7 + 4 * Math.sin(1.3 * frame.time + fish.wobble) - fish.vy) * 1.6 * dt;
    fish.x += fish.vx * dt;
    fish.y += fish.vy * dt;
    // Fish may leave the view by 50 pixels and are then sent back inward, whichever way they were
    // heading.
    if (fish.x < -50) {
      fish.x = -50;
      fish.vx = Math.abs(fish.vx);
    } else if (fish.x > tank.width + 50) {
      fish.x = tank.width + 50;
      fish.vx = -Math.abs(fish.vx);
    }
    fish.y = clamp(fish.y, tank.surface + 14, tank.sand - 4 + (species.onBed ? tank.slope(fish.z) : 0));
    // Below this speed the old heading stays, so a fish that drifts does not flip from side to
    // side.
    if (Math.abs(fish.vx) > 3) fish.heading = Math.sign(fish.vx);
    fish.facing += (fish.heading - fish.facing) * 4 * dt;
    const beat = 2.5 + 0.09 * Math.hypot(fish.vx, fish.vy);
    fish.tailPhase += dt * beat * (species.key === 'snail' ? 0.2 : 1);
  }

  #retarget(fish: Swimmer): void {
    const random = this.#random;
    const tank = this.#tank;
    const { onBed } = fish.species;
    fish.retargetIn = onBed ? lerp(2, 6, random()) : lerp(1.6, 5, random());
    fish.targetX = lerp(0.05, 0.95, random()) * tank.width;
    fish.targetY = onBed
      ? tank.sand + tank.slope(fish.z) - lerp(6, 20, random())
      : tank.heightOf(clamp(fish.depth + lerp(-0.15, 0.15, random()), 0.05, 0.95));
    fish.refuge = undefined; // one that hides looks for another plant
  }

  /** The nearest of three plants that catch its eye. */
  #nearestRefuge(fish: Swimmer): Plant {
    // The list must not be empty, which #swim checks before it calls. The same plant may be picked
    // more than once.
    let nearest = pick(this.#random, this.#refuges);
    let least = Number.POSITIVE_INFINITY;
    for (let i = 0; i < 3; i++) {
      const plant = pick(this.#random, this.#refuges);
      const distance = Math.hypot(plant.x * this.#tank.width - fish.x, middleOf(plant, this.#tank) - fish.y);
      if (distance < least) {
        least = distance;
        nearest = plant;
      }
    }
    return nearest;
  }
}

function centre(school: School): void {
  const count = school.members.length;
  // An empty school keeps its old centre, as a mean of no fish would divide by zero.
  if (!school.species.schools || count === 0) return;
  let x = 0;
  let y = 0;
  for (const fish of school.members) {
    x += fish.x;
    y += fish.y;
  }
  school.x = x / count;
  school.y = y / count;
}

/** Pushes close neighbours apart. Each fish looks at the next three of its kind only, so the cost stays small. */
function keepApart({ species, members }: School, dt: number): void {
  const count = members.length;
  if (count < 2) return;
  const room = 1.9 * species.length;
  for (let i = 0; i < count; i++) {
    const a = members[i];
    for (let k = 1; k <= 3; k++) {
      // The list wraps round, so in a school of two or three a fish also meets itself. Its
      // distance of 0 is skipped below, where it could not be divided by.
      const b = members[(i + k) % count];
      if (!a || !b) continue;
      const dx = b.x - a.x;
      const dy = b.y - a.y;
      const distance = Math.hypot(dx, dy);
      if (distance >= room || distance <= 0.1) continue;
      // Dividing by the distance makes each push 30 * dt strong, however close the two are. Both
      // get the same push in opposite directions.
      const push = (30 * dt) / distance;
      a.vx -= dx * push;
      a.vy -= dy * push;
      b.vx += dx * push;
      b.vy += dy * push;
    }
  }
}
