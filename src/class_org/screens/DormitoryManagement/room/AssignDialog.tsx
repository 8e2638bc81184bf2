/*
 * Lets somebody pick a student and a room and hands the choice to `move` of the dormitory passed
 * in. The chosen room and the search text are state of the dialog, while students, rooms and the
 * progress of saving come from `dormitory`. A press in a row goes through `place`, which looks up
 * the resident, waits for the move and closes the dialog if that succeeded. Taking a student out
 * goes the same way, with null for the room.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { ListRow } from '#core/kit/Table.tsx';
import type { RosterStudent } from '#roster/contract.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import type { Dormitory } from '../use-dormitory.ts';

/** Whom to place where; without a student anybody can be chosen. */
export interface AssignTarget {
  room: string;
  /**
   * Belongs to `room` and means nothing in another one. Without it the move names a room but no
   * bed.
   */
  bed?: number;
  /**
   * With it the list holds this student alone, and the search box isn't shown.
   */
  studentId?: string;
}

/** Places a student by choosing, where dragging is no way. */
export function AssignDialog({
  dormitory,
  target: { room: firstRoom, bed, studentId },
  open,
  onClose,
}: {
  dormitory: Dormitory;
  target: AssignTarget;
  open: boolean;
  onClose: () => void;
}) {
  const { students, residents, rooms, isBusy, savingId, move } = dormitory;
  // `firstRoom` is just the starting value: React takes it on the first render, so a mounted
  // dialog doesn't follow a new target. It is kept beside the state because `place` compares
  // against it.
  const [room, setRoom] = useState(firstRoom);
  const [query, setQuery] = useState('');
  // Room numbers are searched too, ignoring case and outer spaces: " a30" finds who lives in
  // "A301". A student without a room can match by the first test alone.
  const matches = (student: RosterStudent) =>
    matchesStudentQuery(student, query) ||
    Boolean(student.dormitory?.toLowerCase().includes(query.trim().toLowerCase()));
  const listed = students.filter((student) => (studentId ? student.id === studentId : matches(student)));

  // Null for `target` takes the student out. If bed 3 of 301 was pressed and 302 is then selected,
  // the move gets 302 and no bed, since bed 3 was meant in 301.
  async function place({ id }: RosterStudent, target: string | null) {
    // The row holds a roster student, but `move` wants the resident of the same id. If there is
    // none, nothing is moved and the dialog stays open, as it does when the move reports no
    // success.
    const student = residents.find((resident) => resident.id === id);
    // The bed that was pressed is one of the room that was pressed.
    if (student && (await move(student, target, target === firstRoom ? bed : undefined))) onClose();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      title={studentId ? '调整宿舍床位' : '安排学生入住'}
      description={`${room ? `${room} · ` : ''}点击学生即可写回档案`}
      subhead={
        <div className="flex flex-col gap-3">
          <Field label="目标宿舍">
            <Select value={room} disabled={isBusy} onChange={(event) => setRoom(event.target.value)}>
              {rooms.length === 0 && (
                <option value="" disabled>
                  请先新建宿舍
                </option>
              )}
              {rooms.map(({ number }) => (
                <option key={number} value={number}>
                  {number}
                </option>
              ))}
            </Select>
          </Field>
          {!studentId && (
            <SearchBox
              data-initial-focus
              value={query}
              onChange={setQuery}
              placeholder="搜索姓名、学号、首字母或宿舍号"
            />
          )}
        </div>
      }
      footer={
        <Button variant="secondary" disabled={isBusy} onClick={onClose}>
          关闭
        </Button>
      }
    >
      <div className="-mx-4">
        {listed.length === 0 && <p className="px-4 py-3 text-ink-3 text-small">没有匹配的学生</p>}
        {listed.map((student) => {
          // Students and residents are separate lists. Who is missing from the second can't be
          // placed, so the row is shown with its buttons disabled.
          const isRead = residents.some(({ id }) => id === student.id);
          // `room` is empty when there was none to start from. The button of the student being
          // saved is exempt from this below, so that it shows its loading state; the one for
          // moving out is not.
          const isDisabled = isBusy || !isRead || !room;
          return (
            <ListRow
              key={student.id}
              avatar={
                <StudentAvatar
                  studentId={student.id}
                  studentName={student.fullName}
                  gender={student.gender}
                  className="size-9"
                />
              }
              title={student.fullName}
              note={`${student.studentNo} · ${student.dormitory || '未安排'}`}
            >
              {student.dormitory && student.dormitory === room ? (
                <span className="text-ink-3 text-note">已在此处</span>
              ) : (
                <Button
                  variant="secondary"
                  size="sm"
                  disabled={isDisabled && savingId !== student.id}
                  loading={savingId === student.id}
                  loadingText="安排"
                  onClick={() => place(student, room)}
                >
                  安排
                </Button>
              )}
              {student.dormitory && (
                <IconButton
                  once
                  size="icon-sm"
                  label={`移出${student.fullName}的宿舍`}
                  disabled={isDisabled}
                  onClick={() => place(student, null)}
                >
                  <X />
                </IconButton>
              )}
            </ListRow>
          );
        })}
      </div>
    </Dialog>
  );
}
