import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { usePainted } from '#core/kit/use-painted.ts';
import {
  type AvatarPreference,
  isPhotoData,
  parseAvatarPreference,
  storedAvatarPreference,
  subscribeAvatarPreference,
} from '../../client/avatar-preference.ts';
import { fetchStudentPhoto, photoRevision } from '../../client/student-avatar.ts';
import { syncStudentAvatar } from '../../client/sync-student-avatar.ts';

/** The browser's copy is drawn meanwhile, and stays when the service cannot be asked. */
const bringInStep = (studentId: string) => void syncStudentAvatar(studentId).catch(() => {});

/**
 * Reads the faces of a list in one request once its names are on the screen, however its rows come after that. Each is a
 * `StudentAvatar` that is `readByList`.
 */
export function useStudentAvatars(students: readonly { studentId: string }[]): void {
  const isPainted = usePainted();
  const ids = students
    .map(({ studentId }) => studentId)
    .sort() // a list in another order has no other faces
    .join();
  useEffect(() => {
    if (isPainted && ids) ids.split(',').forEach(bringInStep);
  }, [isPainted, ids]);
}

export function useStudentAvatarPreference(studentId: string, readByList = false): AvatarPreference {
  const subscribe = useCallback((onChange: () => void) => subscribeAvatarPreference(studentId, onChange), [studentId]);
  const stored = useSyncExternalStore(subscribe, () => storedAvatarPreference(studentId));
  useEffect(() => {
    if (!readByList) bringInStep(studentId);
  }, [studentId, readByList]);
  return useMemo(() => parseAvatarPreference(stored), [stored]);
}

/** What an image can show of the student's photo; null until it has come, or when the drawn face is wanted. */
export function useStudentPhoto(studentId: string, { customAvatarUrl, useRealAvatar }: AvatarPreference) {
  const subscribe = useCallback((onChange: () => void) => subscribeAvatarPreference(studentId, onChange), [studentId]);
  const revision = useSyncExternalStore(subscribe, () => photoRevision(studentId));
  const [shown, setShown] = useState<{ path: string; address: string }>();
  const photo = useRealAvatar ? customAvatarUrl : null;
  const path = isPhotoData(photo) ? null : photo;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new revision is a new photo at the same path
  useEffect(() => {
    if (!path) return;
    const leaving = new AbortController();
    let address = '';
    fetchStudentPhoto(path, leaving.signal).then(
      (bytes) => {
        if (leaving.signal.aborted) return;
        address = URL.createObjectURL(bytes);
        setShown({ path, address });
      },
      () => {},
    );
    return () => {
      leaving.abort();
      URL.revokeObjectURL(address);
      setShown(undefined);
    };
  }, [path, revision]);

  return path ? (shown?.address ?? null) : photo;
}
