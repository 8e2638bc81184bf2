/*
 * Keeps the state behind the officer section and performs its writes. A new grant is sent straight
 * from submit, whereas a change or a revocation first becomes a question and is sent by answer.
 * All writes pass through one helper that reloads the list and reports the outcome, and they share
 * one busy flag and one message.
 */
import { useState } from 'react';
import {
  createCadreGrant,
  fetchSchoolSubjectCatalog,
  listCadreGrants,
  revokeCadreGrant,
  updateCadreGrant,
} from '#class_org/client/cadre-grants.ts';
import type { CadreGrant } from '#class_org/contract/cadre-grants.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { useClassStudentPicker } from './class-student-picker.tsx';
import { formOfGrant, grantedBy, newGrantForm } from './grant-form.ts';

/** A change or a revocation that waits for its reason. */
type Question = { kind: 'change' | 'revoke'; grant: CadreGrant; reason: string };

const CHANGE_REASON = '调整班干部职责与能力';
const REVOKE_REASON = '撤销班干部职责';

/** What the student officers of a class may do, and the form that gives, changes or takes it back. */
export function useCadreGrants() {
  const picker = useClassStudentPicker();
  const classId = picker.selectedClassId;
  const load = useLoad(
    ['settings', 'cadre-grants', classId],
    async (signal) => {
      // Both reads share the abort signal, and the load fails if either does, so grants never
      // appear without the subjects.
      const [grants, subjects] = await Promise.all([
        listCadreGrants(classId, false, signal),
        fetchSchoolSubjectCatalog(classId, signal),
      ]);
      return { grants, subjects };
    },
    classId !== '',
  );
  const [form, setForm] = useState(newGrantForm);
  const [question, setQuestion] = useState<Question | null>(null);
  const { isSaving: isBusy, message, setMessage, save } = useSaving();

  // Keeps the class, so several officers can be set in a row.
  function reset() {
    setForm(newGrantForm);
    picker.setSelectedStudentId('');
  }

  /** The list is read again in any case: what was refused may have been changed by somebody else. */
  const write = (send: () => Promise<unknown>, done: string, failure: string) =>
    save(async () => {
      try {
        // If this throws, the list is still read again, but the two lines after the block are
        // skipped: the question stays open and no success is reported.
        await send();
      } finally {
        await load.refetch();
      }
      setQuestion(null);
      setMessage(done);
    }, failure);

  function submit() {
    const granted = grantedBy(form);
    const studentId = picker.selectedStudentId;
    // Checks the filtered abilities, so a form holding only values outside the catalogue counts as
    // empty.
    if (!classId || !studentId || granted.abilities.length === 0) {
      return setMessage('请选择班级、学生并至少勾选一项能力。');
    }
    if (form.role === 'COURSE_REP' && !form.subjectId) return setMessage('科代表需要选择学科。');
    setMessage('');
    // Nothing is sent yet; the form must stay as it is, because answer reads it again.
    if (form.edited) return setQuestion({ kind: 'change', grant: form.edited, reason: CHANGE_REASON });
    return write(
      async () => {
        await createCadreGrant({ classId, studentId, ...granted });
        // Runs only after the grant was created, so a refused form keeps its input.
        reset();
      },
      '班干部权限已设置。',
      '班干部权限保存失败',
    );
  }

  function answer() {
    if (!question) return;
    const { kind, grant } = question;
    const reason = question.reason.trim();
    if (kind === 'revoke') {
      return write(() => revokeCadreGrant(grant.id, grant.version, reason), '班干部权限已撤销。', '撤销失败');
    }
    return write(
      async () => {
        // The version is the one the grant had when the edit began, which lets the service notice
        // a change made in between.
        await updateCadreGrant(grant.id, { expectedVersion: grant.version, ...grantedBy(form), reason });
        reset();
      },
      '班干部权限已更新。',
      '班干部权限保存失败',
    );
  }

  return {
    picker,
    load,
    form,
    setForm,
    question,
    isBusy,
    message,
    submit,
    answer,
    reset,
    setReason: (reason: string) => question && setQuestion({ ...question, reason }),
    cancelQuestion() {
      setQuestion(null);
      // Still sees the old question, since the state set above takes effect with the next render.
      setMessage(question?.kind === 'change' ? '已取消：变更原因至少 2 个字符。' : '');
    },
    chooseClass(id: string) {
      // Also clears the student; the form is renewed too, which ends an edit of the former class.
      picker.setSelectedClassId(id);
      setForm(newGrantForm);
    },
    edit(grant: CadreGrant) {
      setForm(formOfGrant(grant));
      picker.setSelectedStudentId(grant.studentId);
      setMessage('');
    },
    revoke(grant: CadreGrant) {
      // The dialog shows the message as its error, so an old one must go before it opens.
      setMessage('');
      setQuestion({ kind: 'revoke', grant, reason: REVOKE_REASON });
    },
  };
}

export type CadreGrantsDesk = ReturnType<typeof useCadreGrants>;
