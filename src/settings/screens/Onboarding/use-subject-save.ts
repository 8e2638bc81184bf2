import { useEffect, useRef } from 'react';
import { setTeacherSubjects } from '#core/classes/teacher-subjects.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { useSaveProfile } from '../../parts/use-save-profile.ts';

/** Stores the subject as soon as it is chosen. Of several only the last one says anything. */
export function useSubjectSave(setMessage: (message: string) => void) {
  const { session } = useSession();
  const saveProfile = useSaveProfile();
  const latest = useRef<string | null>(null);
  useEffect(
    () => () => {
      latest.current = null;
    },
    [],
  );

  return async (subject: string) => {
    latest.current = subject;
    if (isDemoBuild || !session) return void setTeacherSubjects(session && sessionOwnerId(session), [subject]);
    try {
      const { defaultSubject } = await saveProfile({ defaultSubject: subject });
      if (latest.current === subject)
        setTeacherSubjects(sessionOwnerId(session), defaultSubject ? [defaultSubject] : []);
    } catch {
      if (latest.current === subject) setMessage('任教学科保存失败，可稍后在个人信息中重试。');
    }
  };
}
