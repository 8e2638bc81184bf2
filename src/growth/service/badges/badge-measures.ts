/*
 * Turns the praise and the roll calls of one class into the numbers its badges are judged by. Both
 * are read once; the returned functions then compute the measures of a student or of the class
 * from that shared data, without further queries.
 */
import { punctualDays } from '#attendance/service/punctual-days.ts';
import { todayIn } from '#core/service/catalogue.ts';
import { mondayOf } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { BadgeMeasures } from '../../model/badge-book.ts';
import { runsOf } from '../../model/badge-runs.ts';
import { growthDimensionKeys } from '../../model/growth-dimensions.ts';
import { readPraise } from '../ledger/praise.ts';

type Praise = Awaited<ReturnType<typeof readPraise>>;

const sumOf = (praise: Praise, part: 'times' | 'growthValue') => praise.reduce((sum, row) => sum + row[part], 0);
const weeksOf = (praise: Praise) => new Set(praise.flatMap(({ weeks }) => weeks));

/** By what the badges of a class and of its students are judged. */
export async function readMeasures(db: Db, timeZone: string, classId: string) {
  const praise = await readPraise(db, timeZone, classId);
  // The entry under the key null holds the marks of the class as a whole.
  const punctuality = new Map((await punctualDays(db, classId)).map(({ studentId, marks }) => [studentId, marks]));
  const attendance = (studentId: string | null) => {
    const marks = punctuality.get(studentId);
    // Null means that there was no roll call at all, which differs from a run of length zero.
    return marks ? runsOf(marks) : null;
  };

  // Weeks in which nobody was praised are holidays, and in this one there is still time.
  const thisWeek = mondayOf(todayIn(timeZone));
  const schoolWeeks = [...weeksOf(praise)].sort();
  const ofStudent = (studentId: string): BadgeMeasures => {
    const own = praise.filter((row) => row.studentId === studentId);
    const weeks = weeksOf(own);
    const dimensions = growthDimensionKeys.map((key) => {
      const times = sumOf(
        own.filter(({ dimensionKey }) => dimensionKey === key),
        'times',
      );
      return [key.toLowerCase(), [times]];
    });
    // With school weeks 1, 2 and 3 and praise in 1 and 3, the runs are taken from true, false,
    // true. The current week is included just when this student already has praise in it.
    return {
      ...Object.fromEntries(dimensions),
      growth: [sumOf(own, 'growthValue')],
      attendance: attendance(studentId),
      weeks: runsOf(schoolWeeks.filter((week) => week < thisWeek || weeks.has(week)).map((week) => weeks.has(week))),
    };
  };

  const weeksByDimension = growthDimensionKeys.map((key) =>
    weeksOf(praise.filter(({ dimensionKey }) => dimensionKey === key)),
  );
  // A week counts for the class when each dimension was praised in it, no matter which students
  // received the praise.
  const fullWeeks = schoolWeeks.filter((week) => weeksByDimension.every((weeks) => weeks.has(week)));
  return {
    studentIds: new Set(
      [...praise.map(({ studentId }) => studentId), ...punctuality.keys()].filter((id) => id !== null),
    ),
    ofStudent,
    // The caller supplies the medals, since reading counts the stored awards and confirming counts
    // those just reached.
    ofClass: (medals: number): BadgeMeasures => ({
      growth: [sumOf(praise, 'growthValue')],
      attendance: attendance(null),
      dimensions: [fullWeeks.length],
      medals: [medals],
    }),
  };
}
