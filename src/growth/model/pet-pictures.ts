import type { PetStage } from './pet-growth.ts';
import { type PetSpecies, PetSpeciesCatalog } from './pet-species.ts';

/** Each form has a sheet on which all kinds of pets stand, in two rows of five. */
export const PET_SHEET = { width: 1983, height: 793 };

interface Cut {
  x: number;
  y: number;
  width: number;
  height: number;
}

const cut = (x: number, y: number, width: number, height: number): Cut => ({ x, y, width, height });

const YOUNG = PetSpeciesCatalog.map((_, index) =>
  index < 5 ? cut(index * 396.6, 0, 396.6, 373) : cut((index - 5) * 396.6, 376, 396.6, 417),
);

// biome-ignore format: a table, one row a line
const SHEETS: Record<PetStage['key'], { name: string; cuts: readonly Cut[] }> = {
  baby: { name: 'animal-atlas', cuts: YOUNG },
  growing: {
    name: 'animal-growing-3d',
    cuts: [
      cut(0, 0, 382, 376), cut(387, 0, 378, 376), cut(797, 0, 343, 376), cut(1169, 0, 384, 376), cut(1572, 0, 411, 376),
      cut(0, 387, 372, 406), cut(384, 385, 408, 408), cut(797, 381, 348, 412), cut(1149, 384, 443, 409), cut(1595, 382, 388, 411),
    ],
  },
  evolved: {
    name: 'animal-evolved-3d',
    cuts: [
      cut(0, 0, 382, 380), cut(383, 0, 390, 380), cut(773, 0, 362, 381), cut(1138, 0, 428, 381), cut(1569, 0, 414, 382),
      cut(0, 381, 380, 412), cut(381, 383, 413, 410), cut(781, 383, 368, 410), cut(1149, 383, 417, 410), cut(1567, 380, 416, 413),
    ],
  },
};

/** Where the picture of a pet stands: on which sheet, and what to cut out of it. */
export function petPicture(species: PetSpecies, stage: PetStage['key']): Cut & { sheet: string } {
  const { name, cuts } = SHEETS[stage];
  const place = cuts[PetSpeciesCatalog.findIndex(({ key }) => key === species.key)] ?? (cuts[0] as Cut);
  return { sheet: `/workbench/pets/${name}.png`, ...place };
}
