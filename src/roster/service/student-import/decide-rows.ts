import {
  type ImportPrecheckSummary,
  type ImportRowAction,
  LONGEST_FULL_NAME,
  LONGEST_STUDENT_NO,
  type ReceivedRow,
} from '../../contract/student-import.ts';
import { LONGEST_STUDENT_TEXT, LONGEST_TAG, MOST_TAGS } from '../../contract.ts';
import {
  comparedStudentName,
  hasLostDigits,
  isName,
  isSchoolNumber,
  mayBeStudent,
} from '../../model/import/cell-values.ts';
import type { ImportErrorCode } from '../../model/import/import-errors.ts';

interface StudentDetails {
  gender: string | null;
  academicGroup: string | null;
  residencyType: string | null;
  dormitory: string | null;
}

/** A student of the class, or one of the account who has a number of the list. */
export interface KnownStudent extends StudentDetails {
  id: string;
  studentNo: string;
  fullName: string;
  isArchived: boolean;
  /** Known so far from a score sheet alone, or left over from a class that is gone: the import makes it a student again. */
  isProvisional: boolean;
  isLeftOver: boolean;
  archivedAt: Date | null;
  /** In the class of the import. */
  membership: { id: string; classPositions: string[] } | null;
  /** In another standard class, which a student has to leave to enter this one. */
  otherClassMembershipId: string | null;
  /** Whether the importing teacher may change the student's file. */
  mayChange: boolean;
}

/** What the import does with one row. */
export interface RowDecision {
  row: ReceivedRow;
  action: ImportRowAction;
  errorCodes: ImportErrorCode[];
  /** Who is updated. */
  student?: KnownStudent;
  /** The details that become others. */
  changes: Partial<StudentDetails>;
  /** The offices in this class that replace the present ones. */
  newPositions: string[] | null;
  /** TRANSFER: out of the other standard class, if the teacher wants it. */
  entry: 'JOIN' | 'TRANSFER' | null;
}

const GENDERS = ['MALE', 'FEMALE', 'UNKNOWN'];
const RESIDENCY_TYPES = ['BOARDING', 'DAY', 'HALF_DAY'];

function errorsOf({ studentNo, fullName, gender, residencyType, ...row }: ReceivedRow): ImportErrorCode[] {
  const errors: ImportErrorCode[] = [];
  if (!studentNo?.trim()) errors.push('STUDENT_NO_REQUIRED');
  if (hasLostDigits(studentNo ?? '')) errors.push('STUDENT_NO_SHORTENED');
  if (!fullName?.trim()) errors.push('FULL_NAME_REQUIRED');
  if (gender !== null && !GENDERS.includes(gender)) errors.push('GENDER_INVALID');
  if (residencyType !== null && !RESIDENCY_TYPES.includes(residencyType)) errors.push('BOARDING_STATUS_INVALID');
  const isInvalid =
    (studentNo ?? '').length > LONGEST_STUDENT_NO ||
    (fullName ?? '').length > LONGEST_FULL_NAME ||
    (Boolean(fullName?.trim()) && !isName(fullName ?? '')) ||
    [row.academicGroup, row.dormitory].some((text) => (text ?? '').length > LONGEST_STUDENT_TEXT) ||
    row.classPositions.length > MOST_TAGS ||
    row.classPositions.some((position) => !position || position.length > LONGEST_TAG);
  if (isInvalid) errors.push('ROW_INVALID');
  return errors;
}

/**
 * Whether a file with the row's number and name is that of another child, who has left. A number that runs from 1 tells
 * children apart in their own class alone, and the files of a boy and a girl are two.
 */
function isOfLeaver(row: ReceivedRow, student: KnownStudent, classType: 'CLASS' | 'CLUB') {
  const { isArchived, isLeftOver, otherClassMembershipId } = student;
  if (!isArchived && !isLeftOver) return false;
  const wasElsewhere = classType === 'CLASS' && otherClassMembershipId !== null;
  const areBoyAndGirl = [row.gender, student.gender].sort().join() === 'FEMALE,MALE';
  return areBoyAndGirl || (wasElsewhere && !isSchoolNumber(student.studentNo));
}

/** An empty cell never empties what is known, nor does an unknown gender replace a known one. */
function changesOf(row: ReceivedRow, student: KnownStudent): Partial<StudentDetails> {
  const details = ['gender', 'academicGroup', 'residencyType', 'dormitory'] as const;
  const changed = details.filter(
    (field) => row.fieldMask.includes(field) && row[field] && row[field] !== 'UNKNOWN' && row[field] !== student[field],
  );
  return Object.fromEntries(changed.map((field) => [field, row[field]]));
}

function positionsOf(row: ReceivedRow, present: string[] = []): string[] | null {
  const isSame = row.classPositions.join('\n') === present.join('\n');
  return row.fieldMask.includes('classPositions') && row.classPositions.length > 0 && !isSame
    ? row.classPositions
    : null;
}

/**
 * What becomes of each row. The same number and name is the same student; a number alone is not. A name that the class
 * has under a number that the list doesn't know is hardly a second child: the list counts in another way.
 */
export function decideRows(
  rows: readonly ReceivedRow[],
  known: readonly KnownStudent[],
  classType: 'CLASS' | 'CLUB',
): RowDecision[] {
  const byNumber = new Map<string, KnownStudent[]>();
  for (const student of known) {
    byNumber.set(student.studentNo, [...(byNumber.get(student.studentNo) ?? []), student]);
  }
  const listedNumbers = new Set(rows.map(({ studentNo }) => studentNo));
  const unlistedNames = new Set(
    known.flatMap(({ membership, studentNo, fullName }) =>
      membership && !listedNumbers.has(studentNo) ? comparedStudentName(fullName) : [],
    ),
  );
  const usedNumbers = new Set<string>();
  const usedRefs = new Set<string>();

  return rows.map((row): RowDecision => {
    const decide = (action: ImportRowAction, more: Partial<RowDecision> = {}): RowDecision => ({
      ...{ row, action, errorCodes: [], changes: {}, newPositions: null, entry: null },
      ...more,
    });
    const errorCodes = errorsOf(row);
    if (!row.sourceRowRef || usedRefs.has(row.sourceRowRef)) errorCodes.push('SOURCE_ROW_INVALID');
    usedRefs.add(row.sourceRowRef);
    // Shortened, the numbers of many are the same.
    const studentNo = errorCodes.includes('STUDENT_NO_SHORTENED') ? '' : (row.studentNo ?? '');
    if (usedNumbers.has(studentNo)) errorCodes.push('SOURCE_ROW_DUPLICATE');
    if (studentNo) usedNumbers.add(studentNo);
    if (errorCodes.length > 0) return decide('FAILED', { errorCodes });

    const fail = (code: ImportErrorCode) => decide('FAILED', { errorCodes: [code] });
    const name = comparedStudentName(row.fullName);
    const sameNumber = byNumber.get(studentNo) ?? [];
    const sameStudents = sameNumber.filter(
      (student) => comparedStudentName(student.fullName) === name && !isOfLeaver(row, student, classType),
    );
    const student =
      sameStudents.find(({ membership }) => membership) ??
      sameStudents.find(({ isArchived }) => !isArchived) ??
      sameStudents[0];
    if (!student) {
      if (sameNumber.some(({ membership }) => membership)) return fail('STUDENT_NO_TAKEN');
      const isTypedIn = row.duplicateAction === undefined;
      if (!isTypedIn && !mayBeStudent(studentNo, row.fullName)) return fail('NOT_A_STUDENT');
      if (!isTypedIn && unlistedNames.has(name)) return fail('STUDENT_NAME_TAKEN');
      return decide('CREATED', { newPositions: positionsOf(row), entry: 'JOIN' });
    }
    if (student.isArchived) return fail('STUDENT_ARCHIVED');

    const isUpdate = row.duplicateAction === 'UPDATE';
    const changes = isUpdate && student.mayChange ? changesOf(row, student) : {};
    const newPositions = isUpdate ? positionsOf(row, student.membership?.classPositions) : null;
    if (student.membership) {
      const isNews = isUpdate || student.isProvisional;
      return isNews ? decide('UPDATED', { student, changes, newPositions }) : decide('SKIPPED');
    }
    if (classType === 'CLUB') return decide('UPDATED', { student, changes, newPositions, entry: 'JOIN' });
    const isElsewhere = student.otherClassMembershipId !== null;
    if (isElsewhere && row.duplicateAction === 'SKIP') return decide('SKIPPED');
    if (!student.mayChange) return fail('STUDENT_IN_OTHER_CLASS');
    return decide('UPDATED', { student, changes, newPositions, entry: isElsewhere ? 'TRANSFER' : 'JOIN' });
  });
}

export function summarize(decisions: readonly RowDecision[]): Required<ImportPrecheckSummary> {
  const count = (action: ImportRowAction) => decisions.filter((decision) => decision.action === action).length;
  return {
    created: count('CREATED'),
    updated: count('UPDATED'),
    skipped: count('SKIPPED'),
    failed: count('FAILED'),
    transferred: decisions.filter(({ entry }) => entry === 'TRANSFER').length,
    overwrittenFields: decisions.reduce(
      (sum, { changes, newPositions, student }) =>
        sum + Object.keys(changes).length + (newPositions && student?.membership ? 1 : 0),
      0,
    ),
  };
}
