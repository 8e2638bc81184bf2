import { comparedStudentName } from './import/cell-values.ts';

interface NamedStudent {
  fullName: string;
  studentNo?: string | null;
}

/** A single digit would not be taken for a number. */
const FEWEST_DIGITS = 2;

/**
 * The same students, called so that nobody is taken for another where only the name stands: behind the name of
 * namesakes comes their number. Give the whole class, also to show a few of it. Where others read along, as on paper, in a
 * chat or at the front of the room, and where there is little room, `LAST_DIGITS` are as many as they differ by: a whole
 * number can hold that of an identity card.
 */
export function tellApart<Student extends NamedStudent>(
  students: readonly Student[],
  numbers: 'WHOLE' | 'LAST_DIGITS' = 'WHOLE',
): Student[] {
  const numbersByName = new Map<string, string[]>();
  for (const { fullName, studentNo } of students) {
    const name = comparedStudentName(fullName);
    numbersByName.set(name, [...(numbersByName.get(name) ?? []), studentNo?.trim() ?? '']);
  }
  return students.map((student) => {
    const alike = numbersByName.get(comparedStudentName(student.fullName)) ?? [];
    const number = student.studentNo?.trim();
    if (alike.length < 2 || !number) return student;
    const shown = numbers === 'WHOLE' ? number : number.slice(-digitsThatDiffer(alike));
    return { ...student, fullName: `${student.fullName} ${shown}` };
  });
}

function digitsThatDiffer(numbers: readonly string[]): number {
  const longest = Math.max(...numbers.map(({ length }) => length));
  let digits = FEWEST_DIGITS;
  while (digits < longest && new Set(numbers.map((number) => number.slice(-digits))).size < numbers.length) digits++;
  return digits;
}

/** A name as it comes from there: for places that write the number in another size. */
export const nameAndNumber = (called: string): string[] => called.split(/ (?=\S*\d\S*$)/);

/** Where the whole number stands beside it, the name needs none. */
export function nameBesideNumber({ fullName, studentNo }: NamedStudent): string {
  const [name = '', number] = nameAndNumber(fullName);
  return number && studentNo?.trim().endsWith(number) ? name : fullName;
}

/** The same by id, for lists that know their students by that alone. */
export const namesById = <Student extends NamedStudent & { id: string }>(
  ...told: Parameters<typeof tellApart<Student>>
): ReadonlyMap<string, string> => new Map(tellApart(...told).map(({ id, fullName }) => [id, fullName]));
