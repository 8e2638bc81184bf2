/*
 * Decides what an import does with each row of a score sheet, without touching the database: the
 * caller gathers the classes, students and scores as ImportFacts. decideRows first judges every
 * row by itself, from its values and class to the student and any score on record. A second pass
 * over the rows that would be written refuses those that share a student. Callers then tell by
 * isWritten what to store, and summarize gives the counts.
 */
import { comparedStudentName, mayBeStudent } from '#roster/model/import/cell-values.ts';
import type { ScoreImportAction, StagedScoreRow } from '../../contract/score-import.ts';
import { SCORE_STATUSES, type ScoreStatus } from '../../contract/scores.ts';
import type { ScoreRowErrorCode } from '../../model/score-import-terms.ts';
import { comparedNumber } from '../../model/score-sheet/sheet-students.ts';

/** A class that the rows name. */
export interface NamedClass {
  id: string;
  name: string;
  type: 'CLASS' | 'CLUB';
  isActive: boolean;
  /** Whether the exam is of its school. A teacher can have classes in several. */
  isHere: boolean;
  /** Whether the importing teacher may write scores of the subject there. */
  isOwn: boolean;
  /** Whether they may add students. */
  isLed: boolean;
}

/** A student of one of these classes, or one elsewhere who has a number of the sheet. */
interface ListedStudent {
  id: string;
  studentNo: string;
  fullName: string;
  classId: string;
  className: string;
  isArchived: boolean;
}

interface ScoreOnRecord {
  id: string;
  studentId: string;
  status: ScoreStatus;
  version: number;
}

export interface ImportFacts {
  fullScore: number;
  classes: readonly NamedClass[];
  students: readonly ListedStudent[];
  scores: readonly ScoreOnRecord[];
}

export interface RowDecision {
  row: StagedScoreRow;
  action: ScoreImportAction;
  /** Codes, or words where a code can't say what to do. */
  errors: string[];
  className: string;
  /** Whose score it is; without one the student is made. */
  studentId?: string;
  /** Not entered yet: the score goes into this record. */
  record?: ScoreOnRecord;
}

/**
 * Tests the shape alone; whether there is such a class is asked afterwards.
 */
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;
const OTHER_WAY = '请核对，或改选“按学号 / 姓名匹配名册”';

/**
 * Collects several problems at once, so a row without name and number reports both. Status and
 * score share one chain and add one problem at most.
 */
function rowProblems({ scoreStatus, scores, ...row }: StagedScoreRow, fullScore: number): ScoreRowErrorCode[] {
  const problems: ScoreRowErrorCode[] = [];
  if (!row.fullName.trim()) problems.push('FULL_NAME_REQUIRED');
  if (!comparedNumber(row.identifiers.schoolStudentNo)) problems.push('IDENTIFIER_REQUIRED');
  if (!(SCORE_STATUSES as readonly string[]).includes(scoreStatus)) problems.push('SCORE_STATUS_INVALID');
  else if (scoreStatus !== 'PRESENT' && scores.raw !== null) problems.push('NON_PRESENT_SCORE_FORBIDDEN');
  else if (scoreStatus === 'PRESENT' && !(scores.raw !== null && scores.raw >= 0 && scores.raw <= fullScore)) {
    problems.push('RAW_SCORE_INVALID');
  }
  if (row.items.length > 0) problems.push('ITEMS_INVALID');
  return problems;
}

/**
 * Gives the first problem only, and the order matters: a class of another school is reported as
 * that before its type, state or rights are looked at.
 */
function classProblem(classId: string, named: NamedClass | undefined): string | null {
  if (!classId) return 'CLASS_ID_REQUIRED' satisfies ScoreRowErrorCode;
  if (!UUID.test(classId)) return 'CLASS_ID_INVALID' satisfies ScoreRowErrorCode;
  if (!named) return 'CLASS_ID_NOT_FOUND' satisfies ScoreRowErrorCode;
  if (!named.isHere) return 'CLASS_ORGANIZATION_MISMATCH' satisfies ScoreRowErrorCode;
  if (named.type === 'CLUB') return '社团不登记考试成绩，请选择行政班';
  if (!named.isActive) return 'CLASS_INACTIVE' satisfies ScoreRowErrorCode;
  return named.isOwn ? null : ('CLASS_WRITE_SCOPE_UNAVAILABLE' satisfies ScoreRowErrorCode);
}

/**
 * What becomes of each row. Within a class the same number and name is the same student; neither is enough alone, so that
 * no score lands with the wrong child.
 */
export function decideRows(rows: readonly StagedScoreRow[], { fullScore, ...facts }: ImportFacts): RowDecision[] {
  const classes = new Map(facts.classes.map((named) => [named.id, named]));
  // Keyed by student, which assumes that all these scores belong to one exam.
  const records = new Map(facts.scores.map((score) => [score.studentId, score]));
  const byNumber = new Map<string, ListedStudent[]>();
  const byNameInClass = new Map<string, ListedStudent[]>();
  for (const student of facts.students) {
    addTo(byNumber, comparedNumber(student.studentNo), student);
    addTo(byNameInClass, `${student.classId} ${comparedStudentName(student.fullName)}`, student);
  }

  function findStudent(row: StagedScoreRow, named: NamedClass): { studentId?: string; error?: string } {
    const { schoolStudentNo } = row.identifiers;
    const name = comparedStudentName(row.fullName);
    // Looks across all listed classes, since the number may belong to a student who is elsewhere;
    // sameNumber then narrows it to this class.
    const withNumber = byNumber.get(comparedNumber(schoolStudentNo)) ?? [];
    const sameNumber = withNumber.filter(({ classId }) => classId === named.id);
    const sameName = byNameInClass.get(`${named.id} ${name}`) ?? [];
    const isSame = ({ fullName }: ListedStudent) => comparedStudentName(fullName) === name;
    // A student whose number is blank in the roster is accepted by name alone, provided that
    // nobody else in the class has that name, archived students included.
    const [numberless] = sameName.length === 1 ? sameName.filter(({ studentNo }) => !studentNo.trim()) : [];
    // A graduate of the class may have had the same number and name.
    const same = sameNumber.filter(isSame);
    // Present students come before archived ones, and a full match before a match by name alone.
    const student = same.find(({ isArchived }) => !isArchived) ?? same[0] ?? numberless;
    if (student?.isArchived) return { error: `${student.fullName}已归档，请先在名册中恢复` };
    if (student) return { studentId: student.id };

    // From here on nobody matched, and the rest finds the most useful explanation: the number is
    // another's, the name has another number, or the child is in another class.
    const [other] = sameNumber;
    if (other) return { error: `名册中学号 ${schoolStudentNo} 是${other.fullName}，${OTHER_WAY}` };
    const [namesake] = sameName;
    if (namesake) return { error: `名册中${namesake.fullName}的学号是 ${namesake.studentNo}，${OTHER_WAY}` };
    const elsewhere = withNumber.find(isSame);
    if (elsewhere) return { error: `${elsewhere.fullName}在${elsewhere.className}的名册中，${OTHER_WAY}` };
    // Asked after the roster, so a listed student is never turned away for an odd name or number.
    if (!mayBeStudent(schoolStudentNo, row.fullName)) return { error: '像是统计或签字，不是学生' };
    // Neither an id nor an error means that a new student is to be made.
    return named.isLed ? {} : { error: `名册中没有${row.fullName}，请先由班主任添加` };
  }

  function decide(row: StagedScoreRow): RowDecision {
    const named = classes.get(row.classGroupId);
    const className = named?.name ?? row.className;
    const refuse = (...errors: string[]): RowDecision => ({ row, className, action: 'REFUSE', errors });
    // Comes before all checks, so an empty line for somebody who sat no exam is skipped even if
    // its name or class is wrong. With a score it goes on and is refused.
    if (row.scoreStatus === 'MISSING' && row.scores.raw === null) return { row, className, action: 'SKIP', errors: [] };

    // No class problem becomes an empty list, which flat() removes.
    const problems = [...rowProblems(row, fullScore), classProblem(row.classGroupId, named) ?? []].flat();
    if (problems.length > 0 || !named) return refuse(...problems);
    const { studentId, error } = findStudent(row, named);
    if (error) return refuse(error);
    const record = studentId ? records.get(studentId) : undefined;
    // A record that is still MISSING is only a placeholder to be filled; any other score on record
    // is never overwritten by an import.
    if (record && record.status !== 'MISSING') return refuse('EXAM_SCORE_ALREADY_EXISTS' satisfies ScoreRowErrorCode);
    return { row, className, action: record ? 'UPDATE' : 'CREATE', errors: [], studentId, record };
  }

  const decisions = rows.map(decide);
  // Someone not in the roster yet is known by class and number, without the name: two new names
  // with number 30 in one class count as one student.
  const whose = ({ row, studentId }: RowDecision) =>
    studentId ?? `${row.classGroupId} ${comparedNumber(row.identifiers.schoolStudentNo)}`;
  const written = decisions.filter(isWritten).map(whose);
  const seen = new Set<string>();
  // The size is read before add() and again after it; if it has not grown, the student was there
  // already. For a, b, a the pairs are 0 and 1, 1 and 2, 2 and 2, so a is repeated.
  const repeated = new Set(written.filter((student) => seen.size === seen.add(student).size));
  // Refuses every row of a repeated student, the first one included, as nothing tells which score
  // is right.
  return decisions.map((decision) =>
    isWritten(decision) && repeated.has(whose(decision))
      ? { ...decision, action: 'REFUSE', errors: ['DUPLICATE_STUDENT_IN_BATCH' satisfies ScoreRowErrorCode] }
      : decision,
  );
}

function addTo<Value>(groups: Map<string, Value[]>, key: string, value: Value) {
  const group = groups.get(key);
  if (group) group.push(value);
  else groups.set(key, [value]);
}

export const isWritten = ({ action }: Pick<RowDecision, 'action'>) => action === 'CREATE' || action === 'UPDATE';

/**
 * `create` counts the students to be made, not the CREATE actions: a first score for a listed
 * student is in `ready` alone. Skipped rows appear only in `total`.
 */
export function summarize(decisions: readonly RowDecision[]) {
  const count = (is: (decision: RowDecision) => boolean) => decisions.filter(is).length;
  return {
    total: decisions.length,
    ready: count(isWritten),
    conflicts: count(({ action }) => action === 'REFUSE'),
    create: count((decision) => isWritten(decision) && !decision.studentId),
    update: count(({ action }) => action === 'UPDATE'),
  };
}
