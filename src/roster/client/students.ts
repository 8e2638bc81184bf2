import { desktopScopeToken, lockDesktopScope, writeDesktopCache } from '#core/desktop/desktop.ts';
import { DEMO_CLASS_ID } from '#core/guest/demo-class.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { hasStatus, isAbortError, KelvoApiError, messageOf } from '#core/request/errors.ts';
import { type BasicInfo, type RosterStudent, rosterStudents, type StudentRecord, studentRecord } from '../contract.ts';
import { classPath, rosterRequest, rosterWrite, studentPath } from './request.ts';

export type StudentRecordResult = { kind: 'ready'; student: StudentRecord } | { kind: 'unavailable'; message: string };

export type ClassStudentsResult =
  { kind: 'ready'; students: RosterStudent[] } | { kind: 'unavailable'; message: string; httpStatus?: number };

/** Never throws but for aborts. */
export async function getStudentRecord(studentId: string, signal?: AbortSignal): Promise<StudentRecordResult> {
  if (isGuestPreview()) {
    const { demoStudentRecord } = await import('#core/guest/demo-data.ts');
    const student = demoStudentRecord(studentId);
    if (student) return { kind: 'ready', student };
  }
  try {
    const result = studentRecord.safeParse(await rosterRequest(studentPath(studentId), { signal }));
    if (!result.success) return { kind: 'unavailable', message: '学生档案数据格式无效' };
    return { kind: 'ready', student: result.data };
  } catch (error) {
    if (isAbortError(error)) throw error;
    return { kind: 'unavailable', message: messageOf(error, '暂时无法读取学生档案') };
  }
}

export async function readStudent(studentId: string, signal?: AbortSignal): Promise<StudentRecord> {
  const result = await getStudentRecord(studentId, signal);
  if (result.kind === 'ready') return result.student;
  throw new Error(result.message);
}

/** Never throws but for aborts. */
export async function listClassStudents(
  classId: string,
  signal?: AbortSignal,
  status: 'ACTIVE' | 'ARCHIVED' = 'ACTIVE',
): Promise<ClassStudentsResult> {
  if (isGuestPreview()) {
    const { demoClassStudents } = await import('#core/guest/demo-data.ts');
    if (classId === DEMO_CLASS_ID) return { kind: 'ready', students: demoClassStudents(status) };
  }
  const offlineScope = desktopScopeToken(classId);
  try {
    const path = `${classPath(classId)}/students?status=${status}`;
    const answer = rosterStudents.safeParse(await rosterRequest(path, { signal }));
    if (!answer.success) return { kind: 'unavailable', message: '学生数据格式无效' };
    const result: ClassStudentsResult = { kind: 'ready', students: answer.data };
    writeDesktopCache('roster', result, offlineScope);
    return result;
  } catch (error) {
    if (isAbortError(error)) throw error;
    const message = messageOf(error, '暂时无法连接学生服务');
    if (!(error instanceof KelvoApiError) || error.status === null) return { kind: 'unavailable', message };
    if (hasStatus(error, 401, 403)) lockDesktopScope(offlineScope);
    return { kind: 'unavailable', message, httpStatus: error.status };
  }
}

export async function readClassStudents(classId: string, signal?: AbortSignal): Promise<RosterStudent[]> {
  const result = await listClassStudents(classId, signal);
  if (result.kind === 'ready') return result.students;
  throw Object.assign(new Error(result.message), { httpStatus: result.httpStatus });
}

/** Only the fields given are changed; null empties one. With `report` the caller shows failures itself. */
export async function updateStudentBasicInfo(
  studentId: string,
  expectedVersion: number,
  fields: BasicInfo,
  report?: (error: unknown) => void,
): Promise<{ version: number }> {
  const body = { ...fields, expectedVersion };
  const answer = await rosterWrite('PATCH', `${studentPath(studentId)}/basic-info`, body, undefined, undefined, report);
  return answer as { version: number };
}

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
