import { readdirSync, readFileSync } from 'node:fs';

const SIZE = 72;

/** The middle of each medal, from bronze to legendary, and how large a sign it holds. */
const FIELDS = [
  { x: 36, y: 36, size: 0.95 },
  { x: 36, y: 36, size: 0.93 },
  { x: 36, y: 32, size: 0.93 },
  { x: 36, y: 35, size: 0.85 },
  { x: 36, y: 34, size: 0.9 },
  { x: 36, y: 39, size: 0.87 },
];

function drawings(folder) {
  const place = new URL(`badges/${folder}/`, import.meta.url);
  const names = readdirSync(place).sort();
  return names.map((name) => readFileSync(new URL(name, place), 'utf8'));
}

/** Every sign on the medal of every tier, numbered in the order of their files. */
export function badges() {
  const medals = drawings('tiers');
  return drawings('signs').flatMap((sign, place) =>
    medals.map((medal, tier) => {
      const { x, y, size } = FIELDS[tier];
      const side = SIZE * size;
      const frame = `<svg x="${x - side / 2}" y="${y - side / 2}" width="${side}" height="${side}" `;
      return {
        file: `badges/career/${place * medals.length + tier}.png`,
        width: SIZE,
        height: SIZE,
        content: medal + sign.replace('<svg ', frame),
        isPixelArt: true,
      };
    }),
  );
}
