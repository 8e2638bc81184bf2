import { defaultSubjectCatalog, type Subject } from '#core/classes/subject-catalogue.ts';
import type { OwnerId } from '../preferences/browser-copies.ts';
import { changePreference, loadPreferences, type PreferenceSaveResult } from '../preferences/store.ts';

/** The teacher's own list; the usual subjects for who has none. Never rejects. */
export async function loadPersonalSubjects(ownerId: OwnerId, signal?: AbortSignal): Promise<Subject[]> {
  const { values } = await loadPreferences(ownerId, signal);
  const own = values['personal.subjectList'];
  return own.length > 0 ? own : defaultSubjectCatalog.map((subject) => ({ ...subject }));
}

/** Does one thing to the teacher's own list as the account holds it by then; for who has none, to the usual subjects. */
export function changePersonalSubjects(
  ownerId: OwnerId,
  make: (stored: readonly Subject[]) => readonly Subject[],
): Promise<PreferenceSaveResult> {
  return changePreference(ownerId, 'personal.subjectList', (own) =>
    make(own.length > 0 ? own : defaultSubjectCatalog).map(({ code, name, shortName }) => ({ code, name, shortName })),
  );
}
