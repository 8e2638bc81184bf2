import { matchStudentsByBatch, type NamedStudent } from '#roster/model/student-search.ts';

interface ListedStudent extends NamedStudent {
  id: string;
}

/**
 * The chosen students who are in this class. If none is, its first student stands for them, but not when somebody else is
 * meant: because a link named them, or something is typed about them already.
 */
export function choiceWithin(roster: readonly ListedStudent[], chosen: readonly string[], isMeant: boolean): string[] {
  const present = chosen.filter((id) => roster.some((student) => student.id === id));
  if (present.length > 0 || isMeant) return present;
  return roster.slice(0, 1).map(({ id }) => id);
}

/** What is chosen now. Whom the form proposed by itself gives way to the first students that the teacher adds. */
export function chosenBy(teacher: readonly string[], before: readonly string[], isProposal: boolean): string[] {
  const added = teacher.filter((id) => !before.includes(id));
  return isProposal && added.length > 0 ? added : [...teacher];
}

interface PastedStudents {
  added: string[];
  notice: string;
  isComplete: boolean;
}

/** The students whom a pasted list names, or one student meant beyond doubt. Null: the paste is text to search for. */
export function readPastedStudents(
  text: string,
  roster: readonly ListedStudent[],
  chosen: readonly string[],
): PastedStudents | null {
  const { tokens, matched, unmatched } = matchStudentsByBatch(text, roster);
  const isList = /[\r\n\t,，、;；|/\\]/.test(text) || /\s/.test(text.trim());
  const isOneStudent = tokens.length === 1 && matched.length === 1;
  if (tokens.length === 0 || !(isList || isOneStudent)) return null;
  const added = matched.map(({ id }) => id).filter((id) => !chosen.includes(id));
  const known = matched.length - added.length;
  const notice = [
    added.length > 0 && `已匹配并加入 ${added.length} 人`,
    known > 0 && `${known} 人已在关联学生中`,
    unmatched.length > 0 && `未匹配：${unmatched.join('、')}`,
  ];
  return { added, notice: notice.filter(Boolean).join('；'), isComplete: unmatched.length === 0 };
}
