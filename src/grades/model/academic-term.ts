export const TERM_NAMES = ['第一学期', '第二学期'] as const;

/** What is wrong with a school year as it was typed, or null. */
export function academicYearProblem(text: string): string | null {
  const [, from, to] = /^(\d{4})-(\d{4})$/.exec(text.trim()) ?? [];
  return Number(to) === Number(from) + 1 ? null : '学年请写成“2026-2027”这样的形式。';
}

/** When the term of a day began, for a school that has not said so. */
export function usualTermStart(day: string): string {
  const [year = '', month = ''] = day.split('-');
  if (month >= '09') return `${year}-09-01`;
  return month >= '02' ? `${year}-02-01` : `${Number(year) - 1}-09-01`;
}

/** The school year begins in September; its second term in February. */
export function currentAcademicTerm(date = new Date()): { academicYear: string; termName: string } {
  const month = date.getMonth() + 1;
  const start = month >= 9 ? date.getFullYear() : date.getFullYear() - 1;
  return {
    academicYear: `${start}-${start + 1}`,
    termName: TERM_NAMES[month >= 9 || month === 1 ? 0 : 1],
  };
}
