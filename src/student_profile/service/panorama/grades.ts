import { defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import { scoreStatusLabel } from '#grades/model/score-status.ts';
import { visiblePublishedScores } from '#grades/service/published-scores.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import type { RecentScore } from '../../contract.ts';

const MOST_EXAMS = 10;

/** What a school calls one exam, with one entry for each subject. */
export interface SatExam {
  title: string;
  occurredOn: string;
  publishedAt: Date | null;
  scores: RecentScore[];
}

/** The latest published exams of a student, in the subjects that the asker may see. */
export async function readExams(db: Db, ctx: AccountContext, studentId: string): Promise<SatExam[]> {
  const exams = new Map<string, SatExam>();
  for (const row of await visiblePublishedScores(db, ctx, studentId)) {
    const { examId, examTitle: title, occurredOn, publishedAt, subjectName, rawScore, fullScore } = row;
    const key = `${occurredOn} ${title}`;
    const exam = exams.get(key) ?? { title, occurredOn, publishedAt, scores: [] };
    exams.set(key, exam);
    if (publishedAt && publishedAt > (exam.publishedAt ?? 0)) exam.publishedAt = publishedAt;
    const scoreStatus = scoreStatusLabel(row.scoreStatus);
    exam.scores.push({ examId, examTitle: title, subjectName, occurredOn, scoreStatus, rawScore, fullScore });
  }
  for (const exam of exams.values()) exam.scores.sort((a, b) => placeOf(a) - placeOf(b));
  return [...exams.values()].slice(0, MOST_EXAMS);
}

/** As subjects are always named; those of a school's own come last. */
function placeOf({ subjectName }: RecentScore): number {
  const place = defaultSubjectNames.indexOf(subjectName ?? '');
  return place === -1 ? defaultSubjectNames.length : place;
}
