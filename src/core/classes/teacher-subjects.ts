/** The subjects a teacher teaches, first the usual one. Kept in this browser for each user. */
const TEACHER_SUBJECTS_EVENT = 'kelvo:teacher-subjects-change';

type OwnerId = string | number | null | undefined;

/**
 * 7 and "7" share a key; null, undefined and blank owners share the anonymous one.
 */
function storageKey(ownerId: OwnerId): string {
  return `kelvo.teacher-subjects.v1.${String(ownerId ?? '').trim() || 'anonymous'}`;
}

/**
 * Trims before measuring and removing duplicates, and keeps the order, since the first name is the
 * default subject. Anything but an array counts as empty.
 */
function normalizeSubjects(subjects: unknown): string[] {
  if (!Array.isArray(subjects)) return [];
  const names = subjects.filter((subject) => typeof subject === 'string').map((subject) => subject.trim());
  return [...new Set(names.filter((name) => name.length <= 100))];
}

/**
 * Stored text is cleaned again, as it may be anything; broken JSON or missing storage gives an
 * empty list.
 */
function readSubjects(ownerId: OwnerId): string[] {
  try {
    return normalizeSubjects(JSON.parse(localStorage.getItem(storageKey(ownerId)) ?? '[]'));
  } catch {
    return [];
  }
}

export function getDefaultTeacherSubject(ownerId: OwnerId): string | null {
  return readSubjects(ownerId)[0] ?? null;
}

/**
 * Returns the cleaned list even when it could not be stored. The event comes after the write, so
 * listeners read the new list, and a failed write announces nothing.
 */
export function setTeacherSubjects(ownerId: OwnerId, subjects: unknown): string[] {
  const normalized = normalizeSubjects(subjects);
  try {
    localStorage.setItem(storageKey(ownerId), JSON.stringify(normalized));
    window.dispatchEvent(new CustomEvent(TEACHER_SUBJECTS_EVENT, { detail: { ownerId: String(ownerId ?? '') } }));
  } catch {
    // A browser that keeps nothing still lets the teacher work.
  }
  return normalized;
}

/**
 * Replaces the whole list with this one subject, or with none. Comparing first avoids a write and
 * an event when nothing changes.
 */
export function syncTeacherSubjects(ownerId: OwnerId, defaultSubject: string | null | undefined): void {
  const wanted = normalizeSubjects(defaultSubject ? [defaultSubject] : []);
  if (JSON.stringify(readSubjects(ownerId)) !== JSON.stringify(wanted)) setTeacherSubjects(ownerId, wanted);
}

/**
 * The event stays within this page; other tabs don't hear it. It fires for whichever owner
 * changed.
 */
export function onTeacherSubjectsChanged(listener: () => void): () => void {
  window.addEventListener(TEACHER_SUBJECTS_EVENT, listener);
  return () => window.removeEventListener(TEACHER_SUBJECTS_EVENT, listener);
}
