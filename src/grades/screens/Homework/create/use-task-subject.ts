/*
 * Resolves the subject for new homework against the known subjects, and supplies a text for when
 * there is none.
 */
import { getDefaultTeacherSubject } from '#core/classes/teacher-subjects.ts';
import { messageOf } from '#core/request/errors.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { distinctNames, useSubjects } from '#shell/subjects/use-subject-names.ts';

/** The subject of new homework: the one chosen, else the one that the teacher teaches. */
export function useTaskSubject(chosen: string | undefined) {
  const { session } = useSession();
  const subjects = useSubjects();
  // Empty until the subjects have been read, which leaves the name empty too.
  const names = distinctNames(subjects.data?.map(({ name }) => name) ?? []);
  // With || a default subject of mere blanks, trimmed to nothing, also gives way to the next
  // source.
  const taught =
    session?.defaultSubject?.trim() || getDefaultTeacherSubject(session && sessionOwnerId(session))?.trim();
  // Only a listed name counts: with 语文 and 数学 listed, nothing chosen and 数学 taught, the result is
  // 数学; an unlisted taught subject gives 语文.
  return {
    name: [chosen, taught].find((name) => name && names.includes(name)) ?? names[0] ?? '',
    names,
    /** Why there is none. */
    missing: subjects.isLoading
      ? '正在读取学科列表…'
      : subjects.isError
        ? messageOf(subjects.error, '学科列表暂时无法读取')
        : '暂无学科，请先在“设置 → 数据”中添加。',
  };
}

export type TaskSubject = ReturnType<typeof useTaskSubject>;
