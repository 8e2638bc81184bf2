import { matchStudentsByBatch } from '#roster/model/student-search.ts';
import type { DutyStudent } from '../../contract/duty-roster.ts';

/** What came of a pasted list of names or numbers. */
export interface PastedStudents {
  /** Not chosen yet. */
  found: DutyStudent[];
  message: string;
  hasUnmatched: boolean;
}

const isList = (text: string) => /[\r\n\t,，、;；|/\\]/.test(text) || /\s/.test(text.trim());

/** `null` when the text is to be searched for, as part of a name is. */
export function findPastedStudents(
  text: string,
  students: readonly DutyStudent[],
  chosenIds: readonly string[],
): PastedStudents | null {
  const { matched, unmatched, tokens } = matchStudentsByBatch(text, students);
  const isOneStudent = tokens.length === 1 && matched.length === 1 && unmatched.length === 0;
  if (tokens.length === 0 || !(isList(text) || isOneStudent)) return null;
  const found = matched.filter(({ id }) => !chosenIds.includes(id));
  const known = matched.length - found.length;
  const message = [
    found.length > 0 && `已匹配并加入 ${found.length} 人`,
    known > 0 && `${known} 人已在当前岗位`,
    unmatched.length > 0 && `未匹配：${unmatched.join('、')}`,
  ];
  return { found, message: message.filter(Boolean).join('；'), hasUnmatched: unmatched.length > 0 };
}
