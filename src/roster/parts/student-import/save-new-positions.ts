import { mergeClassPositions } from '../../model/class-positions.ts';

const KEY = 'personal.classPositions';

/** Offices that a list brings along are offered from then on wherever the teacher chooses one. */
export async function saveNewPositions(ownerId: string, imported: string[][]): Promise<void> {
  const added = mergeClassPositions(...imported);
  if (added.length === 0) return;
  const { loadPreferences, savePreference } = await import('#shell/preferences/store.ts');
  const { values } = await loadPreferences(ownerId);
  const merged = mergeClassPositions(values[KEY], added);
  if (merged.length > values[KEY].length) await savePreference(ownerId, KEY, merged);
}
