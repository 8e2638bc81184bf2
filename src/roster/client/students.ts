/*
 * Reads and changes students over the roster's service. The two reads go through `rosterRequest`
 * and are checked by `readAnswer` against the contract's schemas; in guest preview they are
 * answered from demo data where it knows the student or class. The changes go through
 * `rosterWrite` and carry the versions the caller last read, so a caller must hold a fresh record
 * before it writes. The class list also feeds the desktop cache, or locks its scope when access is
 * refused.
 */
import { desktopScopeToken, lockDesktopScope, writeDesktopCache } from '#core/desktop/desktop.ts';
import { DEMO_CLASS_ID } from '#core/guest/demo-class.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { hasStatus } from '#core/request/errors.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { type BasicInfo, type RosterStudent, rosterStudents, type StudentRecord, studentRecord } from '../contract.ts';
import { classPath, rosterRequest, rosterWrite, studentPath } from './request.ts';

export async function getStudentRecord(studentId: string, signal?: AbortSignal): Promise<StudentRecord> {
  // The demo data is imported on demand, so it is loaded in preview alone. An id that it does not
  // know falls through to the service.
  if (isGuestPreview()) {
    const { demoStudentRecord } = await import('#core/guest/demo-data.ts');
    const student = demoStudentRecord(studentId);
    if (student) return student;
  }
  return readAnswer(studentRecord, await rosterRequest(studentPath(studentId), { signal }), '学生档案数据格式无效');
}

/** In the order of the roster. */
export async function listClassStudents(
  classId: string,
  signal?: AbortSignal,
  status: 'ACTIVE' | 'ARCHIVED' = 'ACTIVE',
): Promise<RosterStudent[]> {
  if (isGuestPreview()) {
    const { demoClassStudents } = await import('#core/guest/demo-data.ts');
    if (classId === DEMO_CLASS_ID) return demoClassStudents(status);
  }
  // Taken before the request, so that the cache write and the lock below both use the scope as it
  // stood when the request began.
  const offlineScope = desktopScopeToken(classId);
  try {
    const answer = await rosterRequest(`${classPath(classId)}/students?status=${status}`, { signal });
    const students = readAnswer(rosterStudents, answer, '学生数据格式无效');
    writeDesktopCache('roster', { kind: 'ready', students }, offlineScope); // installed programs know this shape
    return students;
  } catch (error) {
    // 401 and 403 say that this user may not read the class, so the cached scope is locked. Other
    // failures, such as a lost connection, leave it alone. The caller gets the error in both
    // cases.
    if (hasStatus(error, 401, 403)) lockDesktopScope(offlineScope);
    throw error;
  }
}

/** Only the fields given are changed; null empties one. With `report` the caller shows failures itself. */
export async function updateStudentBasicInfo(
  studentId: string,
  expectedVersion: number,
  fields: BasicInfo,
  report?: (error: unknown) => void,
): Promise<{ version: number }> {
  // `expectedVersion` comes after the spread, so a key of that name among the fields cannot
  // replace it.
  const body = { ...fields, expectedVersion };
  const answer = await rosterWrite('PATCH', `${studentPath(studentId)}/basic-info`, body, undefined, undefined, report);
  return answer as { version: number };
}

/**
 * Positions belong to the membership in a class, not to the student: hence the path under the
 * class, and the membership's version in place of the student's. The answer carries the next
 * `membershipVersion`.
 */
export async function updateStudentClassPositions(
  classId: string,
  studentId: string,
  expectedMembershipVersion: number,
  classPositions: string[],
): Promise<{ classPositions: string[]; membershipVersion: number }> {
  const path = `${classPath(classId)}/students/${encodeURIComponent(studentId)}/class-positions`;
  const answer = await rosterWrite('PATCH', path, { expectedMembershipVersion, classPositions });
  return answer as { classPositions: string[]; membershipVersion: number };
}

/**
 * Needs both versions, since a move touches the student and the membership; archiving and
 * restoring send the student's alone.
 */
export async function transferStudent(
  studentId: string,
  body: {
    targetClassId: string;
    expectedStudentVersion: number;
    expectedMembershipVersion: number;
    reason: string;
  },
): Promise<void> {
  await rosterWrite('POST', `${studentPath(studentId)}/transfer`, body);
}

export async function archiveStudent(
  studentId: string,
  body: { expectedStudentVersion: number; reason: string },
): Promise<void> {
  await rosterWrite('POST', `${studentPath(studentId)}/archive`, body);
}

export async function restoreStudent(
  studentId: string,
  body: { targetClassId: string; expectedStudentVersion: number; reason: string },
): Promise<void> {
  await rosterWrite('POST', `${studentPath(studentId)}/restore`, body);
}

/** `confirmationName` is the student's full name as the teacher typed it. */
export async function permanentlyDeleteStudent(
  studentId: string,
  body: { expectedStudentVersion: number; confirmationName: string },
): Promise<void> {
  await rosterWrite('POST', `${studentPath(studentId)}/permanent-delete`, body);
}
