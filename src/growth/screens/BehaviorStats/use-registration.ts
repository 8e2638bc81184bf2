/*
 * Keeps the registration form and carries a registration through to storage. It checks the input,
 * reads the roll calls that lateness needs, hands the change to persistBehaviorStats and then says
 * what came of it. Each refusal returns false before the form is reset, so the draft survives.
 */
import { useState } from 'react';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { isValidDateString } from '#timetable/model/weeks.ts';
import { readLateMarks } from '../../client/late-marks.ts';
import { LATENESS } from '../../model/behavior-counts.ts';
import { countedDays, describeRegistration, registerForStudents } from '../../model/behavior-registration.ts';
import { MOST_AT_ONCE } from '../../model/behavior-stats.ts';
import type { BehaviorPage } from './use-behavior-page.ts';

/** The form in which something seen is registered, for one student or several. */
export function useRegistration({ classId, behavior, students, state, view, document }: BehaviorPage) {
  const { session } = useSession();
  const [form, setForm] = useState({ date: view.today, amount: 1, note: '' });
  const [isBusy, setBusy] = useState(false);

  async function register(studentIds: readonly string[]): Promise<boolean> {
    const { date, amount, note } = form;
    const refuse = (text: string) => {
      document.say(text);
      return false;
    };
    if (!isValidDateString(date)) return refuse('请选择有效的发生日期后再保存');
    if (!Number.isInteger(amount) || amount < 1 || amount > MOST_AT_ONCE) return refuse('次数请填写 1–100 的整数');

    const occasion = { behavior, date, semesterStartsOn: view.term.startsOn };
    // Only lateness is also counted from roll calls; for other behaviors no days are asked for.
    const calledDays = behavior.id === LATENESS.id ? countedDays(state, occasion) : [];
    // One unreadable day is enough to refuse, since the count under the rule would otherwise rest
    // on incomplete marks.
    const { marks: lateMarks, failures } = await readLateMarks(classId, calledDays);
    if (failures.length > 0) return refuse('无法核对规则周期内的考勤数据，请检查网络后重试；登记草稿仍保留');

    const owner = session && {
      ownerId: sessionOwnerId(session),
      ownerName: session.displayName || session.accountLabel,
    };
    const registration = { ...occasion, ...owner, amount, note, lateMarks };
    const stored = await document.persistBehaviorStats((latest) =>
      registerForStudents(latest, studentIds, registration),
    );
    // The document has already said why, so no second message replaces it.
    if (!stored) return false;
    const registered = studentIds.map((id) => ({
      id,
      fullName: students.find((student) => student.id === id)?.fullName ?? '学生',
    }));
    // Here state is still the one from before the save, which lets the message compare it with
    // what is stored.
    document.say(describeRegistration(state, stored, registered, registration));
    // The date stays for the next registration.
    setForm({ date, amount: 1, note: '' });
    return true;
  }

  return {
    form,
    change: (fields: Partial<typeof form>) => setForm({ ...form, ...fields }),
    isBusy,
    /** True when it is stored; else what was typed stays. */
    async registerBehaviors(studentIds: readonly string[]) {
      setBusy(true);
      try {
        return await register(studentIds);
      } finally {
        // Runs after a refusal or a thrown error too, so the form can't stay busy.
        setBusy(false);
      }
    },
  };
}
