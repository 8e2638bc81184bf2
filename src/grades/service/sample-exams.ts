/*
 * Makes a term of exams with scores for the sample teacher's own account and for the sample
 * school. sampleExams goes through the classes grade by grade and has sampleExam insert one exam
 * for each round and subject, with its total item. The members' scores are then drawn and handed
 * to writeScores as decisions that are already made, so no sheet is matched. Draws start from a
 * member's position in the grade, so the order that membersByGrade returns decides who is strong
 * and who is absent.
 */
import { and, eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { gradeLevels } from '#core/service/tables.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { drawer } from '#roster/service/sample.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { TOTAL_ITEM } from '../contract/exams.ts';
import { currentAcademicTerm } from '../model/academic-term.ts';
import { subjectCodeOf } from '../model/grade-subjects.ts';
import type { RowDecision } from './score-import/decide-rows.ts';
import { writeScores } from './score-import/write-scores.ts';
import { examItems, exams } from './tables.ts';

/**
 * Full score by subject. The order of the keys counts too: it becomes `place` in sampleExam, which
 * shifts the draws, the absences and the creation times.
 */
const SUBJECTS = { 语文: 120, 英语: 120, 历史: 100, 道德与法治: 100, 物理: 100, 数学: 120 };
type SampleSubject = keyof typeof SUBJECTS;

interface SampleRound {
  title: string;
  /** Days from today. */
  day: number;
  subjects: SampleSubject[];
  isPublished?: boolean;
  /** Its scores are still to come. */
  isEmpty?: boolean;
}

/**
 * Days must not be positive: sampleExam subtracts them to get a remainder, which could turn
 * negative and miss the turns it looks for. A round without isPublished ends up READY.
 */
const ROUNDS: SampleRound[] = [
  { title: '第一次月考', day: -76, subjects: ['语文', '英语', '数学'], isPublished: true },
  { title: '期中考试', day: -46, subjects: ['语文', '英语', '历史', '道德与法治', '物理', '数学'], isPublished: true },
  { title: '听说测验', day: -15, subjects: ['英语'], isEmpty: true },
  { title: '第二次月考', day: -9, subjects: ['语文', '英语', '数学'] },
];

/** A share of the full score: a good student stays a good one, with better and worse days. */
function sampleScore(index: number, exam: number, fullScore: number) {
  // Depends on the index alone, so a student keeps the same ability in every exam.
  const ability = drawer(index * 7919 + 13);
  // The added 3 and 7 keep both factors above zero; otherwise the student at index 0 would have
  // the same day in each exam.
  const day = drawer((index + 3) * (exam + 7) * 7919);
  // Three draws added together gather around the middle, and 150 centres them: 40, 50 and 90 give
  // 30. As ability that is worth about 0.07 of the full score, as the day's form about 0.02.
  const around = (draw: typeof day) => draw.below(100) + draw.below(100) + draw.below(100) - 150;
  const ease = ((exam * 5) % 12) / 100; // no two papers are equally hard
  const share = 0.73 + ease + around(ability) / 420 + around(day) / 1400;
  // Halves whatever exceeds 0.85, without a jump at that point: 0.95 becomes 0.90.
  const reached = share > 0.85 ? 0.85 + (share - 0.85) / 2 : share; // the last points are the hardest
  // Doubling before rounding gives steps of half a point: 0.873 of 100 is 174.6 doubled, rounded
  // to 175, so 87.5.
  return Math.round(Math.min(0.99, reached) * fullScore * 2) / 2;
}

interface SampleMember {
  studentId: string;
  classId: string;
  className: string;
}

async function membersByGrade(db: Db, accountId: string): Promise<Map<string, SampleMember[]>> {
  const rows = await db
    .select({ studentId: students.id, classId: classes.id, className: classes.name, grade: gradeLevels.name })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .innerJoin(gradeLevels, eq(gradeLevels.id, classes.gradeLevelId))
    .where(and(eq(classes.accountId, accountId), eq(classes.type, 'CLASS')))
    .orderBy(gradeLevels.sequence, students.studentNo);
  const grades = new Map<string, SampleMember[]>();
  // A Map keeps the order of insertion, so grades follow their sequence and members their student
  // numbers.
  for (const { grade, ...member } of rows) grades.set(grade, [...(grades.get(grade) ?? []), member]);
  return grades;
}

/** A term of exams: in the teacher's own class, and in every grade of the school. */
export async function sampleExams(db: Db, { school, lin }: SamplePeople) {
  const makers = [
    { account: { id: lin.accountId }, user: { id: lin.userId }, rounds: ROUNDS },
    { account: { id: school.accountId }, user: { id: lin.userId }, rounds: ROUNDS.filter(({ isEmpty }) => !isEmpty) },
  ];
  for (const { rounds, ...maker } of makers) {
    for (const members of (await membersByGrade(db, maker.account.id)).values()) {
      for (const round of rounds) {
        for (const subjectName of round.subjects) await sampleExam(db, maker, members, round, subjectName);
      }
    }
  }
}

async function sampleExam(
  db: Db,
  maker: { account: { id: string }; user: { id: number } },
  members: SampleMember[],
  { title, day, isPublished, isEmpty }: SampleRound,
  subjectName: SampleSubject,
) {
  // Counted from today, so the exams keep their distance from whichever day the sample is made.
  const occurredOn = addCalendarDays(shanghaiToday(), day);
  const fullScore = SUBJECTS[subjectName];
  // The first two characters of a class name stand for the grade: 初二7班 gives 初二.
  const grade = members[0]?.className.slice(0, 2);
  const place = Object.keys(SUBJECTS).indexOf(subjectName);
  const examId = await insertRow(db, exams, {
    ...currentAcademicTerm(new Date(`${occurredOn}T12:00:00`)),
    accountId: maker.account.id,
    code: `${occurredOn.replaceAll('-', '')}-${grade}-${subjectName}`,
    title: grade + title,
    occurredOn,
    subjectCode: subjectCodeOf(subjectName),
    subjectName,
    fullScore,
    createdBy: maker.user.id,
    createdAt: new Date(Date.now() + place), // 数学 is listed first
    status: isPublished ? 'PUBLISHED' : 'READY',
  });
  await db.insert(examItems).values({ examId, code: TOTAL_ITEM, sequence: 1, itemType: 'OTHER', fullScore });
  if (isEmpty) return;

  const decisions = members.flatMap(({ studentId, ...member }, index): RowDecision[] => {
    // Spreads the exceptions over students and exams. For 语文 46 days ago, index 14 gives 60 % 53 =
    // 7 and is absent, while index 38 gives 31 and is exempt.
    const turn = (index - day + place * 3) % 53;
    if (turn === 20 && !isPublished) return []; // somebody is always forgotten at first
    const scoreStatus = turn === 7 ? 'ABSENT' : turn === 31 ? 'EXEMPT' : 'PRESENT';
    const raw = scoreStatus === 'PRESENT' ? sampleScore(index, -day + place, fullScore) : null;
    // With a studentId the decision is for an existing student, so none has to be made.
    return [{ row: sampleRow(member, scoreStatus, raw), ...member, studentId, action: 'CREATE', errors: [] }];
  });
  await writeScores(db, maker, { examId, reason: `导入成绩：${grade}${title}.xlsx · ${subjectName}` }, decisions);
}

const sampleRow = (
  { classId, className }: Omit<SampleMember, 'studentId'>,
  scoreStatus: string,
  raw: number | null,
) => ({
  rowNumber: 0,
  fullName: '',
  classGroupId: classId,
  className,
  identifiers: { schoolStudentNo: '' },
  scoreStatus,
  scores: { raw },
  items: [],
});
