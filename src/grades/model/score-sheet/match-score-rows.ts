import { comparedStudentName } from '#roster/model/import/cell-values.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import { createClassFinder, mayBeSameClass } from './class-names.ts';
import { comparedNumber, type SheetStudent } from './sheet-students.ts';

export interface MatchableClass {
  id: string;
  name: string;
  status: string;
}

/** A student as the roster of a class lists them. */
export interface RosterEntry {
  id: string;
  studentNo: string;
  fullName: string;
  classGroupId: string;
  className: string;
}

/** `class`: the sheet says the class; `student`: students are looked up in the rosters. */
export type MatchMode = 'class' | 'student';

/**
 * Whether the sheet counts as the roster does. The office's own numbers 1 to 45 stand there, too, but beside other
 * names.
 */
export async function hasRosterNumbers(
  rows: readonly SheetStudent[],
  students: readonly RosterEntry[],
): Promise<boolean> {
  const keyOf = ({ studentNo, fullName }: Pick<RosterEntry, 'studentNo' | 'fullName'>) =>
    `${comparedNumber(studentNo)} ${comparedStudentName(fullName)}`;
  const known = new Set(students.map(keyOf));
  const areKnown = await mapInSlices(rows, (row) => comparedNumber(row.studentNo) !== '' && known.has(keyOf(row)));
  return areKnown.includes(true);
}

/** Whether the rows would find their students by name, should their numbers be of no use. */
export function hasRosterNames(rows: readonly SheetStudent[], students: readonly RosterEntry[]): boolean {
  const names = new Set(
    students.filter(({ studentNo }) => studentNo.trim()).map(({ fullName }) => comparedStudentName(fullName)),
  );
  const found = rows.filter(({ fullName }) => names.has(comparedStudentName(fullName)));
  return found.length > 0 && found.length * 2 >= rows.length;
}

/** Finds the class of each row, or the student in the rosters. What could not be found is added to the row's errors. */
export async function matchScoreRows(
  rows: readonly SheetStudent[],
  classes: readonly MatchableClass[],
  { matchMode = 'class', students = [] }: { matchMode?: MatchMode; students?: readonly RosterEntry[] } = {},
): Promise<SheetStudent[]> {
  const activeClasses = classes.filter(({ status }) => status === 'ACTIVE');
  const findClasses = createClassFinder(activeClasses);
  const isActive = (classId: string) => activeClasses.some(({ id }) => id === classId);

  const withClass = await mapInSlices(rows, (row) => {
    const { classGroupId, className } = row;
    const candidates = classGroupId ? activeClasses.filter(({ id }) => id === classGroupId) : findClasses(className);
    const errors = [...row.errors];
    if (classGroupId) {
      if (candidates.length === 0) errors.push('默认班级不可用，请重新选择');
    } else if (matchMode === 'class' && className) {
      if (candidates.length === 0) errors.push(`班级“${className}”未匹配到可用班级`);
      if (candidates.length > 1) errors.push(`班级“${className}”存在多个可用匹配`);
    }
    const [matched] = candidates.length === 1 ? candidates : [];
    return { row, matched, errors };
  });

  const seen = new Set<string>();
  const findStudent = matchMode === 'student' ? await createStudentFinder(rows, students) : null;
  return mapInSlices(withClass, ({ row, matched, errors }) => {
    const student = findStudent?.(row, matched?.id ?? row.classGroupId, errors);
    if (!student) {
      return { ...row, classGroupId: matched?.id ?? '', className: matched?.name ?? row.className, errors };
    }
    if (!student.studentNo.trim()) errors.push(`学生“${student.fullName}”没有可回填的学号`);
    if (!isActive(student.classGroupId)) errors.push('匹配到的学生所属班级不可用');
    if (errors.length === 0) {
      if (seen.has(student.id)) errors.push(`学生“${student.fullName}”在本次导入中重复`);
      seen.add(student.id);
    }
    const { classGroupId, className } = student;
    return { ...row, studentNo: student.studentNo.trim() || row.studentNo, classGroupId, className, errors };
  });
}

function groupBy<Item>(items: readonly Item[], keyOf: (item: Item) => string): Map<string, Item[]> {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  groups.delete('');
  return groups;
}

/**
 * Looks for a row's student by number, else by name, and says in `errors` what is doubtful. Numbers that are the exam's
 * own tell nothing.
 */
async function createStudentFinder(rows: readonly SheetStudent[], students: readonly RosterEntry[]) {
  const byNumber = groupBy(students, ({ studentNo }) => comparedNumber(studentNo));
  const byName = groupBy(students, ({ fullName }) => comparedStudentName(fullName));
  const isNumbered = await hasRosterNumbers(rows, students);

  /** Two children can share a name: it is not enough when the row says that it is about another one. */
  const isSomebodyElse = ({ classGroupId, className, studentNo }: SheetStudent, student: RosterEntry) =>
    !classGroupId && className ? !mayBeSameClass(className, student.className) : Boolean(studentNo) && isNumbered;

  return (row: SheetStudent, classId: string, errors: string[]): RosterEntry | undefined => {
    const inScope = (found: RosterEntry[] = []) =>
      classId ? found.filter(({ classGroupId }) => classGroupId === classId) : found;
    const name = comparedStudentName(row.fullName);
    const numberHits = isNumbered ? inScope(byNumber.get(comparedNumber(row.studentNo))) : [];
    const nameHits = inScope(byName.get(name));
    const [numbered] = numberHits;
    const [named] = nameHits;

    if (numbered && numberHits.length === 1) {
      if (named && nameHits.length === 1 && named !== numbered) errors.push('学号与姓名匹配到不同学生，请确认');
      else if (name && name !== comparedStudentName(numbered.fullName)) {
        errors.push(`学号匹配到“${numbered.fullName}”，姓名不一致，请确认`);
      }
      return numbered;
    }
    if (numbered) errors.push(`学号“${row.studentNo}”匹配到多个学生`);
    else if (nameHits.length > 1) errors.push(`姓名“${row.fullName}”匹配到多个学生，请补充学号`);
    else if (named && !isSomebodyElse(row, named)) return named;
    errors.push(
      row.studentNo || row.fullName
        ? '未在当前名册中匹配到学生，请检查学号或姓名'
        : '至少需要学号或姓名才能匹配名册学生',
    );
  };
}
