import { defaultSubjectCatalog, type Subject } from '#core/subject-catalogue.ts';
import type { OwnerId } from '../preferences/browser-copies.ts';
import { loadPreferences, type PreferenceSaveResult, savePreference } from '../preferences/store.ts';

/** The teacher's own list; the usual subjects for who has none. Never rejects. */
export async function loadPersonalSubjects(ownerId: OwnerId, signal?: AbortSignal): Promise<Subject[]> {
  const { values } = await loadPreferences(ownerId, signal);
  const own = values['personal.subjectList'];
  return own.length > 0 ? own : defaultSubjectCatalog.map((subject) => ({ ...subject }));
}

export function savePersonalSubjects(ownerId: OwnerId, subjects: readonly Subject[]): Promise<PreferenceSaveResult> {
  const list = subjects.map(({ code, name, shortName }) => ({ code, name, shortName }));
  return savePreference(ownerId, 'personal.subjectList', list);
}
