/** The subjects that a score sheet is searched for, the first match first. The codes are those of the grades alone. */
const CODES = {
  语文: 'CHINESE',
  数学: 'MATH',
  英语: 'ENGLISH',
  物理: 'PHYSICS',
  化学: 'CHEMISTRY',
  生物: 'BIOLOGY',
  历史: 'HISTORY',
  地理: 'GEOGRAPHY',
  道德与法治: 'MORALITY_LAW',
  政治: 'POLITICS',
  科学: 'SCIENCE',
  体育: 'PE',
  信息技术: 'IT',
  班会: 'CLASS_MEETING',
};

export const GRADE_SUBJECTS: readonly { name: string; code: string }[] = Object.entries(CODES).map(([name, code]) => ({
  name,
  code,
}));

/** Exams of this code are told apart by the name of their subject. */
export const CUSTOM_SUBJECT = 'CUSTOM';

export const subjectCodeOf = (subjectName: string): string =>
  GRADE_SUBJECTS.find(({ name }) => name === subjectName)?.code ?? CUSTOM_SUBJECT;
