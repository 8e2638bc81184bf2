import type { AccessCases } from '#service/access-cases.ts';

const GRADES = '/api/kelvo/v1/grades';
const EXAM = `${GRADES}/exams/:examId`;
const SCORE = `${GRADES}/scores/:scoreId`;
const IMPORT = `${GRADES}/imports/:importId`;

const newExam = {
  ...{ code: 'E20261010', title: '月考', academicYear: '2026-2027', termName: '第一学期', occurredOn: '2026-10-10' },
  ...{ subjectCode: 'MATH', subjectName: '数学', fullScore: 100 },
};
const written = {
  status: 'ABSENT',
  scores: { raw: null, objective: null, subjective: null, standard: null },
  items: [],
  reason: '不应生效的操作',
};
const source = { sourceFilename: '月考.xlsx', sourceFingerprint: 'b'.repeat(64) };

export const examAccess: AccessCases = {
  [`GET ${GRADES}/context`]: { for: 'ANYONE' },
  [`GET ${GRADES}/exams`]: { for: 'ANYONE' },
  [`GET ${GRADES}/exams/waiting`]: { for: 'ANYONE' },
  // The cases before have given everybody who asks a class of her own, and so the right to make an exam.
  [`POST ${GRADES}/exams`]: { for: 'ANYONE', inEveryRole: true, body: newExam },
  [`DELETE ${EXAM}`]: { for: 'LEADERS', body: { reason: '不应生效的操作' } },
  [`POST ${EXAM}/publish`]: { for: 'LEADERS' },
  [`POST ${EXAM}/withdraw`]: { for: 'LEADERS' },
  [`GET ${EXAM}/items`]: { for: 'LEADERS' },
  [`GET ${EXAM}/scores`]: { for: 'LEADERS' },
  [`POST ${EXAM}/scores`]: {
    for: 'LEADERS',
    body: { studentId: ':studentId', classGroupId: ':classId', expectedVersion: 0, ...written },
  },
  [`GET ${SCORE}`]: { for: 'LEADERS' },
  [`PATCH ${SCORE}`]: { for: 'LEADERS', body: { expectedVersion: 1, ...written } },
  [`GET ${SCORE}/revisions`]: { for: 'LEADERS' },
  [`GET ${GRADES}/students/:studentId/history`]: { for: 'LEADERS' },

  // An import belongs to whoever began it.
  [`POST ${EXAM}/imports`]: { for: 'LEADERS', body: source },
  [`PUT ${IMPORT}/rows`]: { for: 'LEADERS', inEveryRole: true, body: { rows: [{ rowNumber: 2 }] } },
  [`GET ${IMPORT}/rows`]: { for: 'LEADERS', inEveryRole: true },
  [`POST ${IMPORT}/precheck`]: { for: 'LEADERS' },
  [`POST ${IMPORT}/commit`]: { for: 'LEADERS' },

  [`POST ${GRADES}/access/unlock`]: { for: 'ANYONE' },
  [`GET ${GRADES}/access/:token/status`]: { for: 'HOLDER' },
  [`POST ${GRADES}/access/:token/confirm`]: { for: 'HOLDER' },
};
