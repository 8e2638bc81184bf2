/*
 * Gives each species its background classes for light and dark mode. The class names are written
 * out in full because Tailwind finds them by scanning the source and would miss names put together
 * at run time.
 */
import type { PetSpecies } from '../../../model/pet-species.ts';

/** Behind the picture of a pet: a colour from which it stands out. */
const grounds: Record<PetSpecies['key'], string> = {
  'orange-cat': 'bg-chart-6/16 dark:bg-chart-6/45',
  shiba: 'bg-chart-3/16 dark:bg-chart-3/45',
  'lop-rabbit': 'bg-chart-4/16 dark:bg-chart-4/45',
  hamster: 'bg-chart-1/16 dark:bg-chart-1/45',
  fox: 'bg-chart-3/16 dark:bg-chart-3/45',
  panda: 'bg-chart-1/16 dark:bg-chart-1/45',
  penguin: 'bg-chart-2/16 dark:bg-chart-2/45',
  unicorn: 'bg-chart-5/16 dark:bg-chart-5/45',
  turtle: 'bg-chart-2/16 dark:bg-chart-2/45',
  owl: 'bg-chart-6/16 dark:bg-chart-6/45',
};

export const petGround = ({ key }: PetSpecies): string => grounds[key];
