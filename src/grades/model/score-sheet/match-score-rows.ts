import { comparedStudentName, mayBeStudent } from '#roster/model/import/cell-values.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import { TableRefusal } from '#roster/model/import/tabular-sheet.ts';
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

/** By what the rows of a sheet find their students. */
export interface Telling {
  /** Most of the names that the roster knows stand beside their numbers. The exam's own ones fit by chance, here and there. */
  numbers: boolean;
  /** Most rows bear a name of the roster. In the list of a whole year, a name can be that of a child next door. */
  names: boolean;
}

/** Rows of classes that are not here say nothing of names: those are found by their class. */
export async function whatTells(
  rows: readonly SheetStudent[],
  students: readonly RosterEntry[],
  isElsewhere: (row: SheetStudent) => boolean = () => false,
): Promise<Telling> {
  const byName = groupBy(students, ({ fullName }) => comparedStudentName(fullName));
  /** Names beside a number where the roster has one, too; and those beside their own. */
  const numbered = new Set<string>();
  const confirmed = new Set<string>();
  let persons = 0;
  let known = 0;
  await mapInSlices(rows, (row) => {
    const name = comparedStudentName(row.fullName);
    const number = comparedNumber(row.studentNo);
    const ownNumbers = (byName.get(name) ?? []).map(({ studentNo }) => comparedNumber(studentNo)).filter(Boolean);
    if (number && ownNumbers.length > 0) numbered.add(name);
    if (number && ownNumbers.includes(number)) confirmed.add(name);
    if (isElsewhere(row) || !mayBeStudent(row.studentNo, row.fullName)) return;
    persons += 1;
    if (byName.has(name)) known += 1;
  });
  return { numbers: confirmed.size > 0 && confirmed.size * 2 >= numbered.size, names: known * 2 >= persons };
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

  const elsewhere = new Set<SheetStudent>();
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
    if (className && candidates.length === 0) elsewhere.add(row);
    return { row, matched, errors };
  });

  const findStudent =
    matchMode === 'student'
      ? createStudentFinder(students, await whatTells(rows, students, (row) => elsewhere.has(row)))
      : null;
  return mapInSlices(withClass, ({ row, matched, errors }) => {
    const student = findStudent?.(row, matched?.id ?? row.classGroupId, errors);
    if (!student) {
      return { ...row, classGroupId: matched?.id ?? '', className: matched?.name ?? row.className, errors };
    }
    if (!student.studentNo.trim()) errors.push(`学生“${student.fullName}”没有可回填的学号`);
    if (!isActive(student.classGroupId)) errors.push('匹配到的学生所属班级不可用');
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

/** Looks for a row's student by number, else by name, as far as these tell anything, and says in `errors` what is doubtful. */
function createStudentFinder(students: readonly RosterEntry[], tells: Telling) {
  const byNumber = groupBy(students, ({ studentNo }) => comparedNumber(studentNo));
  const byName = groupBy(students, ({ fullName }) => comparedStudentName(fullName));
  if (!tells.numbers && !tells.names) throw new TableRefusal('表中多数学生不在名册中，请补充学号或班级列。');

  /** Two children can share a name: it is not enough when the row says that it is about another one. */
  const isSomebodyElse = ({ classGroupId, className, studentNo }: SheetStudent, student: RosterEntry) =>
    !classGroupId && className ? !mayBeSameClass(className, student.className) : Boolean(studentNo) && tells.numbers;

  return (row: SheetStudent, classId: string, errors: string[]): RosterEntry | undefined => {
    const inScope = (found: RosterEntry[] = []) =>
      classId ? found.filter(({ classGroupId }) => classGroupId === classId) : found;
    const name = comparedStudentName(row.fullName);
    const numberHits = tells.numbers ? inScope(byNumber.get(comparedNumber(row.studentNo))) : [];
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
    else if (named && tells.names && !isSomebodyElse(row, named)) return named;
    errors.push(
      row.studentNo || row.fullName
        ? '未在当前名册中匹配到学生，请检查学号或姓名'
        : '至少需要学号或姓名才能匹配名册学生',
    );
  };
}
