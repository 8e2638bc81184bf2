import { matchStudentsByBatch, type NamedStudent } from '#roster/model/student-search.ts';

const LIST_MARKS = /[\n\r\t，、；,;|/\\]/;

interface BatchOutcome {
  /** Who comes to those already chosen. */
  addedIds: string[];
  notice: string;
  isWhole: boolean;
}

/** What a text pasted into the search stands for: a list of students, or null for words to search for. */
export function readPastedRecipients(
  text: string,
  students: readonly (NamedStudent & { id: string })[],
  chosenIds: readonly string[],
): BatchOutcome | null {
  const isList = LIST_MARKS.test(text) || /\s/.test(text.trim());
  const { tokens, matched, unmatched } = matchStudentsByBatch(text, students);
  const isOneStudent = tokens.length === 1 && matched.length === 1;
  if (tokens.length === 0 || !(isList || isOneStudent)) return null;

  const addedIds = matched.map(({ id }) => id).filter((id) => !chosenIds.includes(id));
  const known = matched.length - addedIds.length;
  const notice = [
    addedIds.length > 0 ? `已匹配并加入 ${addedIds.length} 人` : '',
    known > 0 ? `${known} 人已在提醒对象中` : '',
    unmatched.length > 0 ? `未匹配：${unmatched.join('、')}` : '',
  ];
  return { addedIds, notice: notice.filter(Boolean).join('；'), isWhole: unmatched.length === 0 };
}
