import { useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { isVersionConflictError, STALE } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { getStudentRecord, updateStudentBasicInfo } from '../../../client/students.ts';
import type { BasicInfo, StudentRecord } from '../../../contract.ts';

/** The full record of a student, and a way to save changes of it. */
export function useStudentRecord(studentId: string) {
  const queryClient = useQueryClient();
  const queryKey = ['student-record', studentId];
  const {
    data: record,
    isError,
    refetch: readAgain,
  } = useLoad(queryKey, (signal) => getStudentRecord(studentId, signal));

  const lastSave = useRef<Promise<StudentRecord | undefined>>(Promise.resolve(undefined));

  /** One after the other: each change goes along with the record that the one before it left. */
  async function save(change: BasicInfo): Promise<void> {
    if (!record) return;
    const saving = lastSave.current.then((saved) =>
      write(saved && saved.version > record.version ? saved : record, change),
    );
    lastSave.current = saving.catch(() => undefined);
    await saving;
  }

  async function write(present: StudentRecord, change: BasicInfo): Promise<StudentRecord> {
    const fields = { ...basicInfoOf(present), ...change };
    const { version } = await updateStudentBasicInfo(studentId, present.version, fields).catch(async (error) => {
      if (!isVersionConflictError(error)) throw error;
      await readAgain(); // shows what somebody else saved, and lets the teacher decide again
      throw new Error(STALE);
    });
    const next = { ...present, ...change, version };
    queryClient.setQueryData<StudentRecord>(queryKey, next);
    return next;
  }

  return { record, isError, readAgain, save };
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
