/*
 * Reads the subjects and offers adding and removing them, against the school's list or the
 * teacher's personal one, depending on whether the session has an organization. Both writes go
 * through `change`, which checks the right to edit, saves, and reads the list again. A school
 * subject that is still in use ends its first removal in a failure and opens `used`; from there
 * the screen either calls `remove` again with `evenIfUsed` or gives up with `keepUsed`.
 */
import { defaultSubjectCatalog, type Subject } from '#core/classes/subject-catalogue.ts';
import { validateSubjectName } from '#core/kit/form-validation.ts';
import { useOpening } from '#core/kit/use-opening.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { administersSchool, useSession } from '#core/session/session.ts';
import { changePersonalSubjects } from '#shell/subjects/personal-subjects.ts';
import { createOrgSubject, deleteOrgSubject, isSubjectInUse } from '#shell/subjects/school-subjects.ts';
import { useSubjects } from '#shell/subjects/use-subject-names.ts';

/** A subject that is still used, and what that means for who deletes it. */
export interface UsedSubject {
  subject: Subject;
  why: string;
}

/**
 * The code is the first 16 of the UUID's 32 hex digits, in capitals. Spreading the name splits it
 * by code points, so 数学 gives 数 and a character made of a surrogate pair isn't cut in half; an
 * empty name gives null.
 */
function newSubject(name: string): Subject {
  const digits = randomUuidV4().replaceAll('-', '').slice(0, 16).toUpperCase();
  return { code: `SUB_${digits}`, name, shortName: [...name][0] ?? null };
}

const isUsual = ({ code }: Subject) => defaultSubjectCatalog.some((subject) => subject.code === code);

/** The school's subjects, in a personal account the teacher's own, and what she may do to them. */
export function useSubjectList(ownerId: string | null) {
  const session = useSession();
  const isSchool = Boolean(session.schoolContext?.organization.id);
  const load = useSubjects();
  const { isSaving, message, setMessage, save } = useSaving();
  const used = useOpening<UsedSubject>();
  const subjects = load.data ?? [];
  // In a school only its administrators may edit; in a personal account an owner id is enough. A
  // demo build edits nothing.
  const canEdit = !isDemoBuild && ownerId !== null && (!isSchool || administersSchool(session));

  /** Resolves to whether it was done. The list is read again in any case: an answer may have been lost. */
  async function change(write: () => Promise<unknown>): Promise<boolean> {
    // Until the list has been read nothing is written, as the check for duplicates would compare
    // with an empty list.
    if (!canEdit || !load.data) return false;
    return save(async () => {
      try {
        await write();
      } finally {
        // Awaited within the save, so that the saving state covers the new reading too, after a
        // failure as well as a success.
        await load.refetch();
      }
    }, '保存失败，请稍后重试');
  }

  async function add(text: string): Promise<boolean> {
    const name = text.trim();
    // The name is compared after trimming and must match exactly to count as a duplicate.
    const refusal = validateSubjectName(name) || (subjects.some((one) => one.name === name) ? '该学科已存在。' : '');
    if (refusal) {
      setMessage(refusal);
      return false;
    }
    const subject = newSubject(name);
    return change(() =>
      isSchool ? createOrgSubject(subject) : changePersonalSubjects(ownerId, (stored) => [...stored, subject]),
    );
  }

  /** One that is in use stays until she has confirmed it. */
  const remove = (subject: Subject, evenIfUsed = false) =>
    change(async () => {
      // A personal subject is found by its code. A school subject needs both its id and its
      // version, and without either the removal fails before a request is made.
      const { id, version, code } = subject;
      if (!isSchool) return changePersonalSubjects(ownerId, (stored) => stored.filter((one) => one.code !== code));
      if (!id || !version) throw new Error('学科信息不完整，请刷新后重试。');
      try {
        await deleteOrgSubject(id, version, '从学科标签列表删除', evenIfUsed);
      } catch (error) {
        // The error is thrown on even when the question is opened, so the removal still counts as
        // not done.
        if (isSubjectInUse(error)) used.open({ subject, why: messageOf(error, '') });
        throw error;
      }
    });

  return {
    load,
    subjects,
    isSchool,
    canEdit,
    // In a personal account the subjects of the default catalogue can't be removed; in a school
    // they can.
    canRemove: (subject: Subject) => canEdit && (isSchool || !isUsual(subject)),
    isSaving,
    message,
    forgetMessage: () => setMessage(''),
    add,
    remove,
    used,
    // The refused removal left its message behind, so it is cleared along with the question.
    keepUsed() {
      used.close();
      setMessage('');
    },
  };
}
