import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useBrowserStore } from '#core/browser-store.ts';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { isVersionConflictError, KelvoApiError, messageOf } from '#core/request/errors.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { tellApart } from '#roster/model/student-names.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import type { DormitoryImportCommitRow } from '../../model/dormitory/import-rows.ts';
import { summarizeDormitoryOccupancy } from '../../model/dormitory/occupancy.ts';
import {
  bedNumbersCopied,
  bedsSwapped,
  type NewRooms,
  type RoomEdit,
  roomsCreated,
} from '../../model/dormitory/room-changes.ts';
import { type DormitoryRoom, dormitoryRooms, type Resident, residentsOf } from '../../model/dormitory/rooms.ts';
import {
  type DormitoryImportCommitResult,
  deleteRoom,
  importRows,
  moveStudent,
  PartlyDone,
  saveRoom,
} from './operations.ts';
import { type DormitoryRecords, dormitorySettingsOf, openRecords } from './records.ts';

const LEAVING = '正在保存宿舍安排，现在刷新会中断。是否继续？';

/** The rooms of a class and what can be done with them. An operation answers whether it is through. */
export function useDormitory(classId: string) {
  const queries = useQueryClient();
  const load = useClassRoster(classId);
  const store = dormitorySettingsOf(classId);
  const settings = useBrowserStore(store);
  const isHolding = useSyncExternalStore(store.subscribe, store.isHolding);
  const students = useMemo(() => load.data ?? [], [load.data]);
  const residents = useMemo(() => residentsOf(tellApart(students, 'LAST_DIGITS')), [students]);
  const rooms = useMemo(() => dormitoryRooms(settings, residents), [settings, residents]);
  const summary = useMemo(() => {
    const numbers = rooms.map(({ number }) => number);
    return summarizeDormitoryOccupancy(students, numbers, settings.roomCapacities, settings.capacity);
  }, [students, rooms, settings]);

  /** A student's id while that one moves, else what is being done. */
  const [work, setWork] = useState<string | null>(null);
  const isLocked = useRef(false);
  useUnsavedWork(work !== null, LEAVING, true);

  /** One operation at a time, also for a second click before the page has been drawn again. */
  async function alone<Result>(name: string, steps: (records: DormitoryRecords) => Promise<Result>) {
    isLocked.current = true;
    setWork(name);
    try {
      return await steps(openRecords(queries, classId));
    } finally {
      isLocked.current = false;
      setWork(null);
    }
  }

  /** The success is only told when this browser has kept its part, too: else the page has a warning. */
  async function tell(
    name: string,
    steps: (records: DormitoryRecords) => Promise<{ isStored: boolean; success: string }>,
    failureOf: (error: unknown) => string,
  ): Promise<boolean> {
    if (isLocked.current) return false;
    try {
      const { isStored, success } = await alone(name, steps);
      if (isStored) toastSuccess(success);
      return true;
    } catch (error) {
      toastError(failureOf(error));
      if (isVersionConflictError(error instanceof PartlyDone ? error.cause : error)) void load.refetch(); // else each further try is refused
      return false;
    }
  }

  function refuseGuest(message: string): false {
    toastError(message);
    requestGuestLogin();
    return false;
  }

  async function move(student: Resident, target: string | null, bed?: number): Promise<boolean> {
    if (student.dormitory === target) return false;
    if (isGuestPreview()) return refuseGuest('本地演示数据为只读，无法修改宿舍号');
    return tell(
      student.id,
      async (records) => ({
        isStored: await moveStudent(records, student, target, bed),
        success: target === null ? `${student.fullName} 已移出宿舍` : `${student.fullName} 已安排至 ${target}`,
      }),
      (error) => messageOf(error, '宿舍号保存失败，请刷新后重试'),
    );
  }

  function create(newRooms: NewRooms): boolean {
    if (isLocked.current) return false;
    const isStored = store.change((now) => roomsCreated(now, residents, newRooms));
    const { length, 0: first } = newRooms.numbers;
    if (isStored) toastSuccess(length === 1 ? `宿舍 ${first} 已创建` : `已创建 ${length} 间宿舍`);
    return true;
  }

  /** `onPartlyDone` hears of some who have moved while others have not. */
  async function save({ number, kind, occupants }: DormitoryRoom, edit: RoomEdit, onPartlyDone: () => void) {
    const changesRecords = edit.number !== number || edit.kind !== kind;
    if (isGuestPreview() && changesRecords && occupants.length > 0) {
      return refuseGuest('本地演示数据为只读，无法同步已有学生的宿舍信息');
    }
    return tell(
      'room',
      async (records) => ({ isStored: await saveRoom(records, number, edit), success: `${edit.number} 已更新` }),
      (error) => {
        if (!(error instanceof PartlyDone)) return messageOf(error, '宿舍修改失败');
        onPartlyDone();
        return `已保存 ${error.count} 名学生，未完成的仍保留原安排，可再次保存重试：${error.message}`;
      },
    );
  }

  async function remove({ number, occupants }: DormitoryRoom): Promise<boolean> {
    if (isGuestPreview() && occupants.length > 0) return refuseGuest('本地演示数据为只读，无法解除学生的宿舍关系');
    return tell(
      'room',
      async (records) => {
        const { count, isStored } = await deleteRoom(records, number);
        const success = count > 0 ? `已删除 ${number}，${count} 名学生已移至待安排` : `已删除空宿舍 ${number}`;
        return { isStored, success };
      },
      (error) =>
        error instanceof PartlyDone
          ? `已解除 ${error.count} 名学生的宿舍关系，宿舍暂时保留；再次确认可继续处理剩余学生。${error.message}`
          : messageOf(error, '删除宿舍失败，学生安排未更改'),
    );
  }

  async function commitImport(rows: readonly DormitoryImportCommitRow[]): Promise<DormitoryImportCommitResult> {
    if (isLocked.current) throw new KelvoApiError({ message: '请等待当前宿舍操作完成' }, 409);
    const { isStored, ...result } = await alone('import', (records) => importRows(records, rows));
    const failed = result.outcomes.filter(({ status }) => status === 'FAILED').length;
    const imported = rows.length - failed;
    const grown = result.capacityResults.filter(({ expanded }) => expanded).length;
    if (imported > 0 && isStored) {
      toastSuccess(
        grown > 0 ? `已导入 ${imported} 名学生，自动扩容 ${grown} 间宿舍` : `已导入 ${imported} 名学生的宿舍安排`,
      );
    }
    if (failed > 0) toastError(`${failed} 行未能导入，请查看结果后重试`);
    return result;
  }

  return {
    classId,
    load,
    students,
    residents,
    rooms,
    summary,
    settings,
    isHolding,
    /** Every record could be read: only then is nobody missed. */
    isComplete: load.isSuccess && residents.length === students.length,
    isBusy: work !== null,
    savingId: work,
    move,
    create,
    save,
    remove,
    commitImport,
    swapBeds: (student: Resident, bed: number) => store.change((now) => bedsSwapped(now, residents, student, bed)),
    copyBedNumbers(numbers: readonly string[], order: number[]) {
      if (store.change((now) => bedNumbersCopied(now, numbers, order))) toastSuccess('已应用到相同规格宿舍');
    },
  };
}

export type Dormitory = ReturnType<typeof useDormitory>;
