/*
 * Appoints and dismisses officers, keeps snapshots of a term and begins a new one. Appointments
 * and the change of term wait in one line of promises, so each works on the store that the one
 * before it left. Outside the guest preview, and when the desk is not shared, the students' own
 * records are written first and the chart is edited after them. Once an appointment has failed,
 * the ones still waiting are dropped.
 */
import { useRef, useState } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { listClassStudents, updateStudentClassPositions } from '#roster/client/students.ts';
import {
  type CadreHistoryEntry,
  type CadreSnapshot,
  type CadreStore,
  getCadreAssignments,
  MOST_HISTORY_ENTRIES,
  MOST_SNAPSHOTS,
  withEntry,
} from '../../model/cadre/cadre-store.ts';
import { followChart, type OfficeHolder } from '../../model/cadre/offices.ts';
import { type CadreWorkspace, UNCONFIRMED } from './workspace.ts';

/** Somebody of the class, or somebody who has left it and still holds a position. */
export interface Officer {
  id: string;
  fullName: string;
  studentNo: string;
}

interface Member extends OfficeHolder {
  /**
   * Sent along with each write of a student's positions, so it has to come from a fresh reading.
   */
  membershipVersion: number;
}

/** Only rows that say what their students are in the class can be worked with. */
async function readMembers(classId: string): Promise<Member[]> {
  // Students without positions or without a version are left out, and to changeAppointment they
  // then look like students who are not in the class.
  const students = await listClassStudents(classId);
  return students.flatMap(({ id, classPositions, membershipVersion }) =>
    classPositions && membershipVersion ? { id, classPositions, membershipVersion } : [],
  );
}

/** Without the service's copy of the chart the offices of the students are written one by one. */
async function writeRoster(classId: string, members: Member[], former: CadreStore, store: CadreStore) {
  // One write after the other: a rejection ends the loop and reaches the caller before it edits
  // the desk.
  for (const { id, classPositions, membershipVersion } of followChart(members, former, store)) {
    await updateStudentClassPositions(classId, id, membershipVersion, classPositions);
  }
}

/**
 * Marks the pair and not the student, so the same student can be awaiting two different positions
 * at once.
 */
const appointmentKey = (role: string, studentId: string) => `${role}:${studentId}`;

/** Who is appointed to what, and the terms of office. What is asked for while an appointment runs follows it. */
export function useAppointments(workspace: Omit<CadreWorkspace, 'appointments'>) {
  const { currentClass, desk, isBusy, isLocked, failPage, say, close } = workspace;
  const classId = currentClass.id;
  const [appointing, setAppointing] = useState<readonly string[]>([]);
  // The end of the line; new work is chained to it.
  const line = useRef<Promise<unknown>>(Promise.resolve());
  // A ref and not state, because waiting work must see the failure when its turn comes, not the
  // value from the render in which it was pressed.
  const hasFailed = useRef(false);

  function fail(message: string) {
    failPage(message);
    toastError(message);
  }
  const { isSaving: isTermChanging, save } = useSaving({ say: fail });

  function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    // The caller gets the rejection, while the line keeps a copy that swallows it. If A fails, B
    // still gets its turn.
    const result = line.current.then(work);
    line.current = result.catch(() => {});
    return result;
  }

  /** Answers whether the service has confirmed it, as a function: the next in line does not wait for that. */
  async function changeAppointment(role: string, student: Officer, isRemoving: boolean) {
    const entry: CadreHistoryEntry = {
      id: `${Date.now()}-${student.id}`,
      role,
      studentId: student.id,
      studentName: student.fullName,
      action: isRemoving ? 'removed' : 'appointed',
      at: new Date().toISOString(),
    };
    // A function of the store, so the same change can be tried out for the students' records,
    // given to the desk, or only shown.
    const appoint = (store: CadreStore): CadreStore => {
      // Taking the student out first prevents duplicates: with [a, b], appointing b gives [a, b]
      // again, and removing b gives [a].
      const others = getCadreAssignments(store.assignments, role).filter((id) => id !== student.id);
      return {
        ...store,
        assignments: withEntry(store.assignments, role, isRemoving ? others : [...others, student.id]),
        history: [entry, ...store.history].slice(0, MOST_HISTORY_ENTRIES),
      };
    };
    if (!isGuestPreview()) {
      const member = (await readMembers(classId)).find(({ id }) => id === student.id);
      // Somebody who has left the class can still be dismissed; there is no record to write then,
      // only the chart changes.
      if (!member && !isRemoving) throw new Error('学生不在当前班级，无法任命');
      const { store } = desk.getState();
      if (member && !desk.isShared()) await writeRoster(classId, [member], store, appoint(store));
    }
    try {
      // edit() can throw at once, which the catch below handles; its promise is the later
      // confirmation. Returned bare from an async function, that promise would be awaited and hold
      // up the line.
      const confirmed = desk.edit(appoint);
      return () => confirmed;
    } catch (error) {
      // By now the student's record may already carry the change, so outside the guest preview it
      // is still handed to desk.show instead of being dropped.
      if (isGuestPreview()) throw error;
      desk.show(appoint);
      hasFailed.current = true;
      failPage('任命保存失败，尚未提交到班级云端。请检查本机存储后重试。');
      return async () => false;
    }
  }

  /** Appoints the student, or takes the position back. */
  async function toggleAppointment(role: string, student: Officer) {
    const key = appointmentKey(role, student.id);
    if (isBusy || isTermChanging || appointing.includes(key)) return;
    setAppointing((others) => [...others, key]);
    say('');
    try {
      const done = await inTurn(async () => {
        if (hasFailed.current) return null; // the page says why
        // Decided when its turn comes, from the store of that moment, since earlier work in the
        // line may have changed it.
        const isRemoving = getCadreAssignments(desk.getState().store.assignments, role).includes(student.id);
        return { isRemoving, isConfirmed: await changeAppointment(role, student, isRemoving) };
      }).finally(() => setAppointing((others) => others.filter((one) => one !== key)));
      if (!done) return;
      // Awaited outside the line, after the mark on the button has been cleared.
      if (await done.isConfirmed()) {
        const { fullName } = student;
        say(done.isRemoving ? `已解除 ${fullName} 的${role}任命。` : `已任命 ${fullName} 为${role}。`);
        toastSuccess(done.isRemoving ? '任命已解除' : '班干部任命已保存');
      } else {
        say(UNCONFIRMED);
        toastError('云端尚未确认任命保存，请处理同步状态后再刷新');
      }
    } catch (error) {
      hasFailed.current = true;
      fail(messageOf(error, '班干部任命保存失败'));
    }
  }

  function snapshotOf({ assignments }: CadreStore): CadreSnapshot {
    const now = new Date();
    return {
      id: String(now.getTime()),
      name: `${currentClass.name || '班级'} · ${now.toLocaleDateString('zh-CN')}`,
      createdAt: now.toISOString(),
      assignments,
    };
  }
  // Newest first; beyond the limit the oldest are dropped.
  const withSnapshot = (store: CadreStore): CadreStore => ({
    ...store,
    snapshots: [snapshotOf(store), ...store.snapshots].slice(0, MOST_SNAPSHOTS),
  });

  function saveTermSnapshot() {
    // Checks isLocked and not isBusy: a snapshot needs only the chart, not the students.
    if (isLocked) return;
    try {
      void desk.edit(withSnapshot);
      toastSuccess('已保存本届干部快照');
    } catch {
      toastError('快照保存失败，请重试');
    }
  }

  /** Keeps who held what, and begins with nobody appointed. Departments, positions and duties stay. */
  async function startNewTerm() {
    // Flushing puts text that is still waiting into the store before the term is closed; if that
    // is refused, nothing begins.
    if (isBusy || isTermChanging || !desk.flush()) return;
    const began: CadreHistoryEntry = {
      id: String(Date.now()),
      role: '换届',
      studentId: '',
      studentName: currentClass.name,
      action: 'removed',
      at: new Date().toISOString(),
    };
    // The snapshot is taken from the old store before the assignments are emptied, so it holds the
    // outgoing officers.
    const beginTerm = (store: CadreStore): CadreStore => ({
      ...withSnapshot(store),
      assignments: {},
      history: [began, ...store.history].slice(0, MOST_HISTORY_ENTRIES),
    });
    const begin = () =>
      inTurn(async () => {
        const { store } = desk.getState();
        if (!isGuestPreview() && !desk.isShared()) {
          await writeRoster(classId, await readMembers(classId), store, beginTerm(store));
        }
        void desk.edit(beginTerm);
      });
    if (!(await save(begin, '换届处理失败'))) return;
    close('term');
    say('已保存上一届快照，并开始新一届任命。');
    toastSuccess('换届已开始');
  }

  return {
    isAppointing: appointing.length > 0,
    isBeingAppointed: (role: string, studentId: string) => appointing.includes(appointmentKey(role, studentId)),
    toggleAppointment,
    isTermChanging,
    saveTermSnapshot,
    startNewTerm,
  };
}

/**
 * Imported by workspace.ts as a type only, so the two modules form no cycle at run time.
 */
export type Appointments = ReturnType<typeof useAppointments>;
