import type { Exam } from '../../contract/exams.ts';
import { CUSTOM_SUBJECT } from '../grade-subjects.ts';

const isOpen = ({ status }: Exam) => status !== 'ARCHIVED';
const newestFirst = (a: Exam, b: Exam) => (a.occurredOn === b.occurredOn ? 0 : a.occurredOn < b.occurredOn ? 1 : -1);

/** What the exams of one subject share. */
export const subjectKeyOf = ({ subjectCode, subjectName }: Pick<Exam, 'subjectCode' | 'subjectName'>) =>
  subjectCode === CUSTOM_SUBJECT ? `${CUSTOM_SUBJECT}:${subjectName}` : subjectCode || subjectName;

/** Earlier exams of the same subject, the latest first. */
export function comparableEarlierExams(exams: readonly Exam[], current: Exam | null | undefined): Exam[] {
  if (!current) return [];
  const isComparable = (exam: Exam) =>
    exam.id !== current.id &&
    exam.subjectCode === current.subjectCode &&
    (exam.subjectCode !== CUSTOM_SUBJECT || exam.subjectName === current.subjectName) &&
    exam.occurredOn < current.occurredOn &&
    isOpen(exam);
  return exams.filter(isComparable).sort((a, b) => newestFirst(a, b) || a.id.localeCompare(b.id));
}

/** The newest exam of every subject up to the day of the current one, which stands for its own. */
export function latestExamPerSubject(exams: readonly Exam[], current: Exam): Exam[] {
  const upToNow = exams
    .filter((exam) => isOpen(exam) && exam.occurredOn <= current.occurredOn)
    .sort(
      (a, b) =>
        newestFirst(a, b) || Number(b.id === current.id) - Number(a.id === current.id) || a.id.localeCompare(b.id),
    );
  const latest = new Map<string, Exam>();
  for (const exam of upToNow) if (!latest.has(subjectKeyOf(exam))) latest.set(subjectKeyOf(exam), exam);
  return [...latest.values()];
}
