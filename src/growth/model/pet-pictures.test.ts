/*
 * Checks the cut tables against the sheet size and the species catalog, for each of the three
 * forms.
 */
import { expect, test } from 'vitest';
import { PET_SHEET, petPicture } from './pet-pictures.ts';
import { PetSpeciesCatalog } from './pet-species.ts';

test.each(['baby', 'growing', 'evolved'] as const)(
  'on the sheet of the form %s every pet has a place of its own',
  (form) => {
    const places = PetSpeciesCatalog.map((species) => petPicture(species, form));
    for (const [index, { x, y, width, height }] of places.entries()) {
      // The tolerance absorbs rounding errors from multiples of 396.6.
      expect(x + width).toBeLessThanOrEqual(PET_SHEET.width + 1e-9);
      expect(y + height).toBeLessThanOrEqual(PET_SHEET.height);
      const middle = { x: x + width / 2, y: y + height / 2 };
      // Compares middles because cuts may overlap at their edges: on the evolved sheet one ends at
      // 794 while the next begins at 781.
      const owners = places.filter(
        (place) =>
          middle.x > place.x &&
          middle.x < place.x + place.width &&
          middle.y > place.y &&
          middle.y < place.y + place.height,
      );
      expect(owners).toEqual([places[index]]);
    }
  },
);
