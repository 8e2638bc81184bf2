import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { useStudentAvatarPreference, useStudentPhoto } from './use-student-avatar.ts';

/** A student's face, wherever students are shown. It fills the box that `className` gives it. */
export function StudentAvatar({
  studentId,
  studentName,
  gender,
  readByList,
  className,
}: {
  studentId: string;
  studentName: string;
  gender?: string | null;
  /** Its list reads it with all others: see `useStudentAvatars`. */
  readByList?: boolean;
  className?: string;
}) {
  const preference = useStudentAvatarPreference(studentId, readByList);
  const photo = useStudentPhoto(studentId, preference);
  return (
    <AvatarImage
      src={photo}
      seed={preference.randomSeed ?? studentId}
      gender={gender}
      fallback={[...studentName.trim()][0] ?? '生'}
      alt={`${studentName}的头像`}
      className={className}
    />
  );
}
