import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/data-client.ts';
import {
  type GrowthTarget,
  type NewHonor,
  type NewKeyword,
  panoramaPath,
  type RecordRemoval,
  STUDENT_PROFILE,
  type StudentProfile360,
  type TermSelection,
} from '../contract.ts';

const request = createDataClient('学生全景档案服务暂时不可用');

const studentPath = (studentId: string) => `${STUDENT_PROFILE}/students/${encodeURIComponent(studentId)}`;

/** The lists and maps that screens walk through, by section. */
const LISTS = {
  attendance: ['leavePlans'],
  grades: ['recent'],
  growth: ['recentTransactions', 'dimensions', 'monthlyTrend'],
  observations: ['items'],
  termComment: [],
  guardianBinding: [],
  attention: ['items'],
  timeline: ['items'],
  keywords: ['items'],
  honors: ['items'],
};

export async function getStudentProfile360(
  studentId: string,
  term: TermSelection,
  signal?: AbortSignal,
): Promise<StudentProfile360> {
  if (isGuestPreview()) {
    const { demoStudentProfile360 } = await import('#core/guest/demo-data.ts');
    const profile = demoStudentProfile360(studentId);
    if (profile) return profile;
  }
  const answer = await request(panoramaPath(studentId, term), { signal });
  if (!isRecord(answer) || answer.studentId !== studentId || !Array.isArray(answer.allowedActions)) {
    throw new Error('学生全景档案服务返回格式无效');
  }
  const sections = Object.entries(LISTS).map(([name, lists]) => [name, readSection(answer[name], lists)]);
  return { ...answer, ...Object.fromEntries(sections) } as StudentProfile360;
}

/** An odd section never hides the others: it counts as one that could not be read. */
function readSection(section: unknown, lists: string[]) {
  if (!isRecord(section) || typeof section.state !== 'string') return { state: 'UNAVAILABLE', data: null };
  if (section.data === undefined || section.data === null) return { ...section, data: null };
  if (!isRecord(section.data)) return { state: 'UNAVAILABLE', data: null };
  const data = { ...section.data };
  for (const name of lists) if (!Array.isArray(data[name])) data[name] = [];
  if (lists.includes('leavePlans') && !isRecord(data.counts)) data.counts = {};
  return { ...section, data };
}

/** Each call is a write of its own; whoever may have to repeat one passes its key. */
const write = (path: string, body: unknown, idempotencyKey: string = randomUuidV4()): Promise<unknown> =>
  request(path, { method: 'POST', headers: { 'Idempotency-Key': idempotencyKey }, body: JSON.stringify(body) });

export const addStudentKeyword = (studentId: string, body: NewKeyword) =>
  write(`${studentPath(studentId)}/keywords`, body);

export const removeStudentKeyword = (studentId: string, keywordId: string, body: RecordRemoval) =>
  write(`${studentPath(studentId)}/keywords/${encodeURIComponent(keywordId)}/delete`, body);

export const createStudentHonor = (studentId: string, body: NewHonor, idempotencyKey?: string) =>
  write(`${studentPath(studentId)}/honors`, body, idempotencyKey);

export const archiveStudentHonor = (studentId: string, honorId: string, body: RecordRemoval) =>
  write(`${studentPath(studentId)}/honors/${encodeURIComponent(honorId)}/archive`, body);

export const setGrowthDimensionTarget = (classId: string, body: GrowthTarget) =>
  write(`${STUDENT_PROFILE}/classes/${encodeURIComponent(classId)}/growth-dimension-targets`, body);
