/*
 * Builds the starting data of the reference page from one small table. A row's position gives the
 * student's number, and from that number follow the ids, the seat, the long leave, the assignment
 * status and the score. Reordering or inserting rows therefore shifts all of these together. The
 * label tables also define the attendance and assignment status types through their keys.
 */
import { padTwoDigits } from '#core/time/school-dates.ts';

// What the reference page starts from: a class that exists nowhere.

export interface ReferenceStudent {
  id: string;
  name: string;
  number: number;
  group: string;
  /** Growth value; never below 0. */
  points: number;
  /** In 星粒; never below 0. */
  beans: number;
  /** The colour behind the student's name, in place of a picture. */
  avatarTone: string;
  /**
   * Left out, not false, for students who are not on long leave.
   */
  longLeave?: true;
}

export interface ReferenceBehaviorRule {
  id: string;
  label: string;
  description: string;
  scoreDelta: number;
  beanDelta: number;
  tone: 'positive' | 'warning';
}

export interface ReferenceSeat {
  id: string;
  /** Row and column; row 1 is nearest to the teacher. */
  label: string;
  studentId: string | null;
  /** It can't be chosen, and so not be swapped. */
  fixed: boolean;
}

const studentIdOf = (number: number) => `student-${padTwoDigits(number)}`;

/**
 * The order counts: the first row becomes `student-01` and sits on `seat-01`.
 */
const CLASS: [name: string, group: string, points: number, beans: number][] = [
  ['顾清禾', '向阳组', 36, 18],
  ['沈亦舟', '向阳组', 31, 15],
  ['许知夏', '向阳组', 28, 14],
  ['陆星野', '远航组', 26, 12],
  ['江予安', '远航组', 24, 11],
  ['苏念晴', '远航组', 23, 10],
  ['周砚秋', '星火组', 22, 9],
  ['叶思源', '星火组', 20, 8],
  ['何嘉树', '星火组', 18, 7],
  ['温书瑶', '知行组', 17, 6],
  ['唐景行', '知行组', 15, 5],
  ['程若溪', '知行组', 14, 5],
];
/**
 * Like `FIXED_SEAT`, a student number counted from 1, not an index.
 */
const LONG_LEAVE = 7;
const FIXED_SEAT = 2;
const COLUMNS = 4;

/**
 * Spreading `false` adds nothing, so `longLeave` appears on one student. Steps of 30 degrees give
 * twelve rows twelve different hues, 0 to 330.
 */
export const referenceStudents: readonly ReferenceStudent[] = CLASS.map(([name, group, points, beans], index) => ({
  ...{ id: studentIdOf(index + 1), name, number: index + 1, group, points, beans },
  avatarTone: `hsl(${index * 30} 55% 88%)`,
  ...(index + 1 === LONG_LEAVE && { longLeave: true }),
}));

/**
 * Each seat starts with the student of the same number; swaps later change `studentId` while the
 * seat id stays. Index 5 gives the label 2-2: floor(5 / 4) + 1 and 5 % 4 + 1.
 */
export const referenceSeats: readonly ReferenceSeat[] = referenceStudents.map(({ id, number }, index) => ({
  id: `seat-${padTwoDigits(number)}`,
  label: `${Math.floor(index / COLUMNS) + 1}-${(index % COLUMNS) + 1}`,
  studentId: id,
  fixed: number === FIXED_SEAT,
}));

export const referenceRules: readonly ReferenceBehaviorRule[] = [
  {
    ...{ id: 'rule-focus', label: '课堂专注', description: '认真倾听并主动回应' },
    ...{ scoreDelta: 2, beanDelta: 1, tone: 'positive' },
  },
  {
    ...{ id: 'rule-collaboration', label: '合作互助', description: '主动帮助同学完成任务' },
    ...{ scoreDelta: 3, beanDelta: 2, tone: 'positive' },
  },
  {
    ...{ id: 'rule-progress', label: '明显进步', description: '本节课表现较上次提升' },
    ...{ scoreDelta: 2, beanDelta: 1, tone: 'positive' },
  },
  {
    ...{ id: 'rule-reminder', label: '需要提醒', description: '记录一次课堂提醒' },
    ...{ scoreDelta: 0, beanDelta: 0, tone: 'warning' },
  },
];

export const attendanceLabels = { NORMAL: '正常', LATE: '迟到', LEAVE: '请假', ABSENT: '缺勤' };
export type ReferenceAttendance = keyof typeof attendanceLabels;

export const assignmentLabels = { PENDING: '待交', SUBMITTED: '已交', LATE: '补交', EXEMPT: '免交' };
export type ReferenceAssignment = keyof typeof assignmentLabels;

/**
 * Keyed by student number; a number not listed here counts as submitted.
 */
const NOT_SUBMITTED: Record<number, ReferenceAssignment> = { 8: 'PENDING', 9: 'PENDING', 10: 'LATE', 11: 'EXEMPT' };
const SCORED = 9;

/**
 * Keys the result by student id, as the state's records are looked up.
 */
const byStudent = <Value>(choose: (student: ReferenceStudent) => Value): Record<string, Value> =>
  Object.fromEntries(referenceStudents.map((student) => [student.id, choose(student)]));

export const referenceAssignments = byStudent(({ number }) => NOT_SUBMITTED[number] ?? 'SUBMITTED');
/**
 * Numbers 1 to 9 get 82, 85, 88, 91, 94 and then start again at 82; 10 to 12 have no score yet.
 */
export const referenceScores = byStudent(({ number }) => (number <= SCORED ? 82 + ((3 * (number - 1)) % 15) : null));
