import { runnerImport } from 'vite';
import { drawPet } from './pets.mjs';

const load = async (file) => (await runnerImport(`./src/growth/model/${file}`)).module;

/** A sheet for each form, with every pet in the middle of what the workbench cuts out for it. */
export async function petSheets() {
  const { PET_SHEET, petPicture } = await load('pet-pictures.ts');
  const { PetSpeciesCatalog } = await load('pet-species.ts');
  return ['baby', 'growing', 'evolved'].map((form) => {
    const places = PetSpeciesCatalog.map((species) => ({ species, ...petPicture(species, form) }));
    const drawn = places.map(({ species, x, y, width, height }) => {
      const size = Math.min(width, height) - 8;
      const corner = `x="${x + (width - size) / 2}" y="${y + (height - size) / 2}"`;
      return `<svg ${corner} width="${size}" height="${size}" viewBox="0 0 200 200">${drawPet(species.key, form)}</svg>`;
    });
    return { file: places[0].sheet.replace('/workbench/', ''), ...PET_SHEET, content: drawn.join('') };
  });
}
