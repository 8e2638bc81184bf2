/*
 * Holds the whole state of the reference page and the one reducer that changes it. An action goes
 * into `reduceLedgerReference`, which answers with a new state, handing behaviour events and seat
 * swaps to functions of their own. States are never changed in place, so the shared reference data
 * can serve directly as the start. Most actions also set or clear the notice, while the timer
 * leaves it as it is. The figures for assignments and scores are computed from the state when
 * asked for and are not stored in it.
 */
import { padTwoDigits } from '#core/time/school-dates.ts';
import {
  type ReferenceAssignment,
  type ReferenceAttendance,
  type ReferenceBehaviorRule,
  type ReferenceSeat,
  type ReferenceStudent,
  referenceAssignments,
  referenceScores,
  referenceSeats,
  referenceStudents,
} from './ledger-reference-data.ts';

// The reference page plays a teacher's day in memory. Nothing here reaches the class's real records, or is reached by them.

export type ReferenceView =
  | 'home'
  | 'roster'
  | 'evaluation'
  | 'attendance'
  | 'assignments'
  | 'grades'
  | 'seating'
  | 'tools'
  | 'insights'
  | 'profile';

/** A rule applied to some students. It stays when it is reversed. */
export interface ReferenceBehaviorEvent {
  id: string;
  ruleId: string;
  /**
   * Copied from the selection when the rule was applied, so a reversal reaches the same students
   * whatever is selected by then.
   */
  studentIds: string[];
  /**
   * Both deltas are kept with the event, so that a reversal needs no look at the rule.
   */
  scoreDelta: number;
  beanDelta: number;
  occurredAt: string;
  reversed: boolean;
}

export interface ReferenceAttendanceRow {
  studentId: string;
  status: ReferenceAttendance;
  /**
   * `TEACHER` marks a row that was set by hand, even if its status stayed the same; the other two
   * are given at the start.
   */
  source: 'DEFAULT' | 'LEAVE_PLAN' | 'TEACHER';
}

export interface LedgerReferenceState {
  activeView: ReferenceView;
  students: readonly ReferenceStudent[];
  /** In the order in which they were chosen. */
  selectedStudentIds: readonly string[];
  /** The newest first. */
  behaviorEvents: readonly ReferenceBehaviorEvent[];
  attendanceRows: readonly ReferenceAttendanceRow[];
  /**
   * Changing a row after submission leads back to `UNSAVED`, while a draft stays a draft. Changing
   * the remark leaves the phase alone.
   */
  attendancePhase: 'UNSAVED' | 'DRAFT' | 'SUBMITTED';
  attendanceRemark: string;
  /**
   * Each student once, in the order of the first change. Saving and submitting keep the list.
   */
  attendanceChangedStudentIds: readonly string[];
  assignmentStatuses: Readonly<Record<string, ReferenceAssignment>>;
  /** Null: not entered. */
  scores: Readonly<Record<string, number | null>>;
  /**
   * Entering or clearing a score sets this back to false.
   */
  gradesPublished: boolean;
  seats: readonly ReferenceSeat[];
  /**
   * Goes up by one with each swap and each dismissed conflict. A swap must name the current value.
   */
  seatingVersion: number;
  /**
   * Set by a swap with an outdated version; cleared by dismissing it or by a successful swap.
   */
  seatingConflict: boolean;
  pickedStudentId: string | null;
  /**
   * Seconds left, 0 to 3600 when set.
   */
  timerSeconds: number;
  timerRunning: boolean;
  notice: string | null;
}

/**
 * Time comes in with the action, as in `occurredAt` and `TICK_TIMER`: the reducer reads no clock,
 * so the same state and action give the same result.
 */
export type LedgerReferenceAction =
  | { type: 'NAVIGATE'; view: ReferenceView }
  | { type: 'TOGGLE_STUDENT'; studentId: string }
  | { type: 'SELECT_ALL_STUDENTS' | 'CLEAR_STUDENT_SELECTION' }
  | { type: 'APPLY_BEHAVIOR'; rule: ReferenceBehaviorRule; occurredAt: string }
  | { type: 'REVERSE_BEHAVIOR'; eventId: string }
  | { type: 'SET_ATTENDANCE'; studentId: string; status: ReferenceAttendance }
  | { type: 'SET_ATTENDANCE_REMARK'; remark: string }
  | { type: 'SAVE_ATTENDANCE_DRAFT' | 'SUBMIT_ATTENDANCE' }
  | { type: 'SET_ASSIGNMENT_STATUS'; studentId: string; status: ReferenceAssignment }
  | { type: 'SET_SCORE'; studentId: string; score: number | null }
  | { type: 'PUBLISH_GRADES' }
  | { type: 'SWAP_SEATS'; firstSeatId: string; secondSeatId: string; expectedVersion: number }
  | { type: 'DISMISS_SEATING_CONFLICT' }
  | { type: 'PICK_STUDENT'; studentId: string }
  | { type: 'SET_TIMER_SECONDS'; seconds: number }
  | { type: 'TOGGLE_TIMER' | 'TICK_TIMER' | 'DISMISS_NOTICE' };

const LONGEST_TIMER = 3600;

/**
 * Each call makes a new state, but students, statuses, scores and seats are the shared reference
 * objects. Writing into them would alter each later start.
 */
export const createLedgerReferenceState = (): LedgerReferenceState => ({
  activeView: 'home',
  students: referenceStudents,
  selectedStudentIds: [],
  behaviorEvents: [],
  attendanceRows: referenceStudents.map(({ id, longLeave }) => ({
    studentId: id,
    ...(longLeave ? { status: 'LEAVE', source: 'LEAVE_PLAN' } : { status: 'NORMAL', source: 'DEFAULT' }),
  })),
  attendancePhase: 'UNSAVED',
  attendanceRemark: '',
  attendanceChangedStudentIds: [],
  assignmentStatuses: referenceAssignments,
  scores: referenceScores,
  gradesPublished: false,
  seats: referenceSeats,
  seatingVersion: 3,
  seatingConflict: false,
  pickedStudentId: null,
  timerSeconds: 300,
  timerRunning: false,
  notice: null,
});

const within = (value: number, most: number) => Math.min(most, Math.max(0, value));

/** A score as it is kept: with one decimal, 0 to 100. */
export const keptScore = (score: number): number => within(Math.round(score * 10) / 10, 100);

/** Both balances always move together. */
const applyBalanceDelta = (
  students: readonly ReferenceStudent[],
  studentIds: readonly string[],
  scoreDelta: number,
  beanDelta: number,
): ReferenceStudent[] =>
  students.map((student) =>
    studentIds.includes(student.id)
      ? {
          ...student,
          points: Math.max(0, student.points + scoreDelta),
          beans: Math.max(0, student.beans + beanDelta),
        }
      : student,
  );

/**
 * The caller has to send `TICK_TIMER` once a second; nothing here starts a clock.
 */
export function reduceLedgerReference(
  state: LedgerReferenceState,
  action: LedgerReferenceAction,
): LedgerReferenceState {
  // Leaving out the notice clears the previous one, so an old message doesn't outlive the next
  // action. Cases that must keep it spread the state themselves.
  const changed = (fields: Partial<LedgerReferenceState>, notice: string | null = null) => ({
    ...state,
    ...fields,
    notice,
  });

  switch (action.type) {
    case 'NAVIGATE':
      return changed({ activeView: action.view });
    case 'TOGGLE_STUDENT': {
      // Filtering also answers whether the student was selected: the list gets shorter only if the
      // id was in it. A newly chosen student goes to the end.
      const others = state.selectedStudentIds.filter((id) => id !== action.studentId);
      const wasSelected = others.length < state.selectedStudentIds.length;
      return changed({ selectedStudentIds: wasSelected ? others : [...others, action.studentId] });
    }
    case 'SELECT_ALL_STUDENTS':
      return changed({ selectedStudentIds: state.students.map(({ id }) => id) });
    case 'CLEAR_STUDENT_SELECTION':
      return changed({ selectedStudentIds: [] });
    case 'APPLY_BEHAVIOR':
      return applyBehavior(state, action.rule, action.occurredAt);
    case 'REVERSE_BEHAVIOR':
      return reverseBehavior(state, action.eventId);
    case 'SET_ATTENDANCE': {
      const { studentId, status } = action;
      // A student without a row changes no row, yet is still added to the changed list. The set
      // drops repeats and keeps the first position.
      return changed({
        attendanceRows: state.attendanceRows.map((row) =>
          row.studentId === studentId ? { studentId, status, source: 'TEACHER' } : row,
        ),
        attendanceChangedStudentIds: [...new Set([...state.attendanceChangedStudentIds, studentId])],
        attendancePhase: state.attendancePhase === 'SUBMITTED' ? 'UNSAVED' : state.attendancePhase,
      });
    }
    case 'SET_ATTENDANCE_REMARK':
      return changed({ attendanceRemark: action.remark });
    case 'SAVE_ATTENDANCE_DRAFT':
      return changed({ attendancePhase: 'DRAFT' }, '已模拟暂存：当前全部状态视为教师确认，刷新页面不会保留。');
    case 'SUBMIT_ATTENDANCE':
      return changed({ attendancePhase: 'SUBMITTED' }, '已模拟提交本节考勤；本参考页没有产生数据库记录。');
    case 'SET_ASSIGNMENT_STATUS': {
      // Copied before the change, because the first state shares this record with the reference
      // data.
      const assignmentStatuses = { ...state.assignmentStatuses, [action.studentId]: action.status };
      return changed({ assignmentStatuses }, '已模拟更新作业状态。');
    }
    case 'SET_SCORE': {
      const { studentId, score } = action;
      // Checked before rounding, since clamping doesn't turn NaN into a number. The old score and
      // the published mark stay; null passes, as it means clearing the score.
      if (score !== null && !Number.isFinite(score)) return changed({}, '成绩格式无效，请输入 0 到 100 之间的数字。');
      // For example, 120 is kept as 100, -5 as 0 and 87.25 as 87.3.
      const scores = { ...state.scores, [studentId]: score === null ? null : keptScore(score) };
      const notice = score === null ? '已清空该生模拟成绩。' : '已暂存模拟成绩，发布前仍可修改。';
      return changed({ scores, gradesPublished: false }, notice);
    }
    case 'PUBLISH_GRADES':
      return changed({ gradesPublished: true }, '已模拟发布成绩；正式接入时必须经过服务端授权与审计。');
    case 'SWAP_SEATS':
      return swapSeats(state, action);
    case 'DISMISS_SEATING_CONFLICT':
      return changed(
        { seatingConflict: false, seatingVersion: state.seatingVersion + 1 },
        '已模拟重新加载最新座位版本，本地选择可以重新应用。',
      );
    case 'PICK_STUDENT':
      return changed({ pickedStudentId: action.studentId }, '已完成一次模拟随机点名。');
    // The timer leaves the notice alone: while it runs, one would never be read.
    case 'SET_TIMER_SECONDS':
      // Setting a time also stops the timer, so it has to be started again.
      return { ...state, timerSeconds: within(action.seconds, LONGEST_TIMER), timerRunning: false };
    case 'TOGGLE_TIMER':
      return { ...state, timerRunning: !state.timerRunning };
    case 'TICK_TIMER': {
      const { timerRunning, timerSeconds } = state;
      // A late tick after a stop takes no second away, and a timer started at zero is switched
      // off.
      if (!timerRunning || timerSeconds <= 0) return { ...state, timerRunning: false };
      // The tick from 1 to 0 stops the timer at once; no further tick is needed.
      return { ...state, timerSeconds: timerSeconds - 1, timerRunning: timerSeconds > 1 };
    }
    case 'DISMISS_NOTICE':
      // No fields change; the default null removes the notice.
      return changed({});
  }
}

function applyBehavior(
  state: LedgerReferenceState,
  { id: ruleId, label, scoreDelta, beanDelta }: ReferenceBehaviorRule,
  occurredAt: string,
): LedgerReferenceState {
  // Returns before an event is made, so the history holds no event without students.
  if (state.selectedStudentIds.length === 0) return { ...state, notice: '请先选择至少一名学生。' };
  const studentIds = [...state.selectedStudentIds];
  // Numbering by length stays unique because events are marked as reversed and never removed: with
  // two in the list, the next is `preview-event-3`.
  const id = `preview-event-${state.behaviorEvents.length + 1}`;
  // The new event goes in front of the list, and the selection is emptied so that a second press
  // doesn't apply the rule to the same students again.
  const event = { id, ruleId, studentIds, scoreDelta, beanDelta, occurredAt, reversed: false };
  return {
    ...state,
    behaviorEvents: [event, ...state.behaviorEvents],
    students: applyBalanceDelta(state.students, studentIds, scoreDelta, beanDelta),
    selectedStudentIds: [],
    notice: `已模拟记录“${label}”，可在最近记录中撤销。`,
  };
}

function reverseBehavior(state: LedgerReferenceState, eventId: string): LedgerReferenceState {
  // Events already reversed are not found, which is what stops the balances from being moved back
  // twice.
  const event = state.behaviorEvents.find(({ id, reversed }) => id === eventId && !reversed);
  // The same object, not a copy, tells the caller that nothing changed.
  if (!event) return state;
  // Applies the stored deltas with opposite signs: an event of +3 and +2 is taken back with -3 and
  // -2.
  return {
    ...state,
    behaviorEvents: state.behaviorEvents.map((each) => (each === event ? { ...event, reversed: true } : each)),
    students: applyBalanceDelta(state.students, event.studentIds, -event.scoreDelta, -event.beanDelta),
    notice: '已模拟撤销，成长值和星粒同步回滚。',
  };
}

function swapSeats(
  state: LedgerReferenceState,
  { firstSeatId, secondSeatId, expectedVersion }: Extract<LedgerReferenceAction, { type: 'SWAP_SEATS' }>,
): LedgerReferenceState {
  // The version is compared before the seats are looked up, so an outdated plan is reported as a
  // conflict even if its seats are fixed or unknown.
  if (expectedVersion !== state.seatingVersion) return { ...state, seatingConflict: true, notice: null };
  const [first, second] = [firstSeatId, secondSeatId].map((id) => state.seats.find((seat) => seat.id === id));
  // An unknown id finds no seat and gets the same notice as a fixed one; the version stays.
  if (!first || !second || first.fixed || second.fixed) {
    return { ...state, notice: '固定座位不能被交换，请先选择两个可调整座位。' };
  }
  // Only the occupants trade places; id, label and `fixed` belong to the seat. Both new values
  // come from `first` and `second` as found before the swap, so neither overwrites the other.
  const swapped = (seat: ReferenceSeat) => {
    if (seat === first) return { ...seat, studentId: second.studentId };
    return seat === second ? { ...seat, studentId: first.studentId } : seat;
  };
  // After a swap at version 3 the state has version 4, so a second swap that still expects 3 ends
  // in a conflict.
  return {
    ...state,
    seats: state.seats.map(swapped),
    seatingVersion: state.seatingVersion + 1,
    seatingConflict: false,
    notice: '已模拟交换座位，并生成新的本地版本。',
  };
}

/**
 * Starts each status at 0, so that one nobody has still appears in the result.
 */
export function countAssignmentStatuses({ assignmentStatuses }: LedgerReferenceState) {
  const counts: Record<ReferenceAssignment, number> = { PENDING: 0, SUBMITTED: 0, LATE: 0, EXEMPT: 0 };
  for (const status of Object.values(assignmentStatuses)) counts[status] += 1;
  return counts;
}

/** `average` has one decimal; null when nothing is entered. */
export function summarizeScores({ scores, students }: LedgerReferenceState) {
  // A score of 0 counts as entered; null is left out, as it would pull the average down.
  const entered = Object.values(scores).filter((score) => score !== null && Number.isFinite(score)) as number[];
  const sum = entered.reduce((total, score) => total + score, 0);
  // `missing` is measured against the class: 12 students with 9 scores leave 3.
  return {
    entered: entered.length,
    missing: students.length - entered.length,
    average: entered.length > 0 ? Math.round((sum / entered.length) * 10) / 10 : null,
  };
}

/**
 * Expects whole seconds from 0 up. Minutes are not split into hours, so 3600 becomes 60:00.
 */
export const formatTimerSeconds = (seconds: number): string =>
  `${padTwoDigits(Math.floor(seconds / 60))}:${padTwoDigits(seconds % 60)}`;
