/** The school year begins in September; its second term in February. */
export function currentAcademicTerm(date = new Date()): { academicYear: string; termName: string } {
  const month = date.getMonth() + 1;
  const start = month >= 9 ? date.getFullYear() : date.getFullYear() - 1;
  return {
    academicYear: `${start}-${start + 1}`,
    termName: month >= 9 || month === 1 ? '第一学期' : '第二学期',
  };
}
