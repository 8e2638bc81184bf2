/*
 * Puts a student's avatar behind Later, with a plain circle as its place meanwhile. The circle
 * gets the same className as the avatar, and so the same size, which keeps the name beside it from
 * moving when the face arrives.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Later } from '#core/kit/Later.tsx';
import type { CockpitStudentRow } from '../../../contract/roster-overview.ts';
import { StudentAvatar } from '../../../parts/student-avatar/StudentAvatar.tsx';

/** A student's face beside the name; the names come first. */
export function RowFace({ student, className }: { student: CockpitStudentRow; className: string }) {
  const { studentId, fullName, gender } = student;
  return (
    <Later place={<span className={classNames('shrink-0 rounded-full bg-sunken', className)} />}>
      <StudentAvatar readByList studentId={studentId} studentName={fullName} gender={gender} className={className} />
    </Later>
  );
}
