import { isDemoData } from '#core/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/transport.ts';
import type { SectionState } from '#roster/contract/roster-overview.ts';

/** A part of the profile that is read, and may be forbidden or fail, on its own. */
interface ProfileSection<Data> {
  state: SectionState;
  data: Data | null;
}

/** One student from all sides. */
export interface StudentProfile360 {
  studentId: string;
  allowedActions: string[];
  termComment: ProfileSection<{ status: string }>;
}

export const DEFAULT_ACADEMIC_YEAR = '2026-2027';
export const DEFAULT_TERM_NAME = '第一学期';

const request = createDataClient('学生全景档案服务暂时不可用');

export async function getStudentProfile360(
  studentId: string,
  { academicYear, termName }: { academicYear: string; termName: string },
  signal?: AbortSignal,
): Promise<StudentProfile360> {
  if (isDemoData()) {
    const { demoStudentProfile360 } = await import('#core/demo-data.ts');
    const profile = demoStudentProfile360(studentId);
    if (profile) return profile;
  }
  const query = new URLSearchParams({ academicYear, termName });
  const path = `/api/kelvo/v1/student-profile/students/${encodeURIComponent(studentId)}?${query}`;
  const answer = await request(path, { signal });
  if (!isRecord(answer) || answer.studentId !== studentId || !Array.isArray(answer.allowedActions)) {
    throw new Error('学生全景档案服务返回格式无效');
  }
  return { ...(answer as unknown as StudentProfile360), termComment: readSection(answer.termComment) };
}

function readSection<Data>(section: unknown): ProfileSection<Data> {
  if (!isRecord(section) || typeof section.state !== 'string') return { state: 'UNAVAILABLE', data: null };
  const data = section.data ?? null;
  if (data !== null && !isRecord(data)) return { state: 'UNAVAILABLE', data: null };
  return { state: section.state as SectionState, data: data as Data | null };
}
