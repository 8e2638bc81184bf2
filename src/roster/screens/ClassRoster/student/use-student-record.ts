import { useQueryClient } from '@tanstack/react-query';
import { useLoad } from '#core/load.tsx';
import { isStale } from '../../../client/request.ts';
import { getStudentRecord, updateStudentBasicInfo } from '../../../client/students.ts';
import type { BasicInfo, StudentRecord } from '../../../contract.ts';

async function readStudent(studentId: string, signal: AbortSignal): Promise<StudentRecord> {
  const result = await getStudentRecord(studentId, signal);
  if (result.kind === 'ready') return result.student;
  throw new Error(result.message);
}

/** The full record of a student, and a way to save changes of it. */
export function useStudentRecord(studentId: string) {
  const queryClient = useQueryClient();
  const queryKey = ['student-record', studentId];
  const { data: record, isError, refetch } = useLoad(queryKey, (signal) => readStudent(studentId, signal));

  async function save(change: BasicInfo) {
    if (!record) return;
    const fields = { ...basicInfoOf(record), ...change };
    const { version } = await updateStudentBasicInfo(studentId, record.version, fields).catch((error) => {
      if (isStale(error)) void refetch(); // shows what somebody else saved, and lets the teacher decide again
      throw error;
    });
    queryClient.setQueryData<StudentRecord>(queryKey, (present) => present && { ...present, ...change, version });
  }

  return { record, isError, save };
}

/** What goes along with every change, as it was read. */
function basicInfoOf(record: StudentRecord): BasicInfo {
  const { nationalStudentId, guardianName, guardianRelation, guardianPhone, dormitory } = record;
  const { birthDate, gender, enrollmentStatus, residencyType, extendedInfo } = record;
  return {
    nationalStudentId,
    guardianName,
    guardianRelation,
    guardianPhone,
    dormitory,
    birthDate,
    gender,
    enrollmentStatus,
    residencyType,
    extendedInfo,
  };
}
