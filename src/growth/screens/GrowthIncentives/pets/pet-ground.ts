import { classNames } from '#core/kit/class-names.ts';
import type { PetSpecies } from '../../../model/pet-species.ts';

/** A colour from which each pet stands out. */
const tones: Record<PetSpecies['key'], string> = {
  'orange-cat': '[--tone:var(--color-chart-6)]',
  shiba: '[--tone:var(--color-chart-3)]',
  'lop-rabbit': '[--tone:var(--color-chart-4)]',
  hamster: '[--tone:var(--color-chart-1)]',
  fox: '[--tone:var(--color-chart-3)]',
  panda: '[--tone:var(--color-chart-1)]',
  penguin: '[--tone:var(--color-chart-2)]',
  unicorn: '[--tone:var(--color-chart-5)]',
  turtle: '[--tone:var(--color-chart-2)]',
  owl: '[--tone:var(--color-chart-6)]',
};

/** The ground behind the picture of a pet. */
export const petGround = ({ key }: PetSpecies) =>
  classNames(
    tones[key],
    'bg-[color-mix(in_oklab,var(--tone)_16%,var(--color-sheet))] dark:bg-[color-mix(in_oklab,var(--tone)_45%,var(--color-sheet))]',
  );
