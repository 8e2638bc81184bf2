import type { Exam } from '../contract/exams.ts';
import { comparableEarlierExams, subjectKeyOf } from './statistics/related-exams.ts';

const shareClass = (a: Exam, b: Exam) => a.classGroupIds.some((classId) => b.classGroupIds.includes(classId));

/**
 * The exams that an analysis of the current one may draw on: none without scores, and of each other subject those of the
 * same classes if there are any, or else 初二 would stand beside 初一.
 */
export function examsForAnalysis(exams: readonly Exam[], current: Exam): Exam[] {
  const scored = exams.filter(({ id, scoreCount }) => id === current.id || scoreCount > 0);
  const ownSubject = subjectKeyOf(current);
  const ofSameClasses = new Set(
    scored
      .filter(
        (exam) => exam.status !== 'ARCHIVED' && exam.occurredOn <= current.occurredOn && shareClass(exam, current),
      )
      .map(subjectKeyOf),
  );
  return scored.filter((exam) => {
    const subject = subjectKeyOf(exam);
    return subject === ownSubject || !ofSameClasses.has(subject) || shareClass(exam, current);
  });
}

/** What the current exam is compared with until the teacher chooses. `exams` are those for its analysis. */
export function defaultComparison(exams: readonly Exam[], current: Exam): Exam | undefined {
  const earlier = comparableEarlierExams(exams, current);
  return earlier.find((exam) => shareClass(exam, current)) ?? earlier[0];
}
