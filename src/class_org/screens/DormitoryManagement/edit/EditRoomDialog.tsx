/*
 * Edits one room in two sections, its settings and its bed numbers, which share one draft and are
 * saved together. `submit` checks the number, waits for `save`, closes, and may then offer the new
 * bed numbering to rooms of the same size and bed level. If a save gets only part of the students
 * to a new room number, the fields lock, and saving again with the same values is the way to
 * finish.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { toastError } from '#core/toasts.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import { bedNumberLabel } from '../../../model/dormitory/beds.ts';
import { isCapacity } from '../../../model/dormitory/dormitory-settings.ts';
import type { DormitoryRoom } from '../../../model/dormitory/rooms.ts';
import { BedNumberEditor } from '../room/BedNumberEditor.tsx';
import type { Dormitory } from '../use-dormitory.ts';
import { BedLevelSelect, LONGEST_ROOM_NUMBER, RoomKindChoice } from './RoomFields.tsx';

/**
 * `as const` keeps the values literal, so the type of `part` is derived from this list and a new
 * section needs no second declaration.
 */
const PARTS = [
  { value: 'settings', label: '宿舍设置' },
  { value: 'beds', label: '床位号配置' },
] as const;

export interface SameSpecOffer {
  /**
   * The saved bed numbers of the edited room, to be copied as they are.
   */
  order: number[];
  /**
   * Numbers of the rooms to receive them; the edited room is never among them.
   */
  rooms: string[];
}

export function EditRoomDialog({
  dormitory: { rooms, isBusy, save },
  room,
  open,
  onClose,
  onDelete,
  onOffer,
}: {
  dormitory: Dormitory;
  /** As it was when the dialog opened: its students move while it is saved. */
  room: DormitoryRoom;
  open: boolean;
  onClose: () => void;
  /**
   * Only asks for the deletion: the parent shows the confirmation in place of this dialog.
   */
  onDelete: () => void;
  /** The beds were numbered anew, and other rooms are like this one. */
  onOffer: (offer: SameSpecOffer) => void;
}) {
  // Switching sections unmounts the other one's fields, but nothing typed is lost because the
  // draft lives here.
  const [part, setPart] = useState<(typeof PARTS)[number]['value']>('settings');
  // Copied once per mount, with the capacity as text so that it can be emptied while typing.
  // `room` itself stays untouched as the basis for later comparisons.
  const [draft, setDraft] = useState(() => ({ ...room, capacity: String(room.capacity) }));
  /** The new number, once some of the students are there: they are not to be split up over a third one. */
  const [pendingNumber, setPendingNumber] = useState<string | null>(null);
  // A pending number keeps the fields, the bed editor and the delete button locked even when
  // nothing is running; the save button stays usable for the next try.
  const isLocked = isBusy || pendingNumber !== null;
  const change = (changes: Partial<typeof draft>) => setDraft({ ...draft, ...changes });

  const number = draft.number.trim();
  const capacity = Number(draft.capacity);
  const isValid = number !== '' && isCapacity(capacity);

  async function submit() {
    if (!isValid) return;
    // The room may keep its own number. The pending one is allowed too: after a partial move from
    // 301 to 305, `rooms` may already list 305 because of the students who got there, and the
    // retry must not be refused for that.
    const isTaken =
      number !== room.number && number !== pendingNumber && rooms.some((other) => other.number === number);
    if (isTaken) return toastError('这个宿舍号已经存在');
    const { bedLevel, kind, leaderId, isMixed, bedNumbers } = draft;
    // Picks the editable fields out of the draft, which as a copy of the room also carries others,
    // such as its occupants.
    const edit = { number, capacity, bedLevel, kind, leaderId, isMixed, bedNumbers };
    // The callback lets `save` report a partial move while it is still under way. A failed save
    // ends here, with the dialog open and the draft kept.
    if (!(await save(room, edit, () => setPendingNumber(number)))) return;
    // Has to precede `onOffer`: the parent opens the offer in the same single slot, and closing
    // afterwards would shut it.
    onClose();
    // Compares contents, since two arrays with equal entries are still different objects: "1,2,3"
    // against "2,1,3" counts as renumbered.
    const isRenumbered = bedNumbers.join() !== room.bedNumbers.join();
    // Looks for rooms matching the values just saved, not the earlier ones: a room changed from 6
    // to 8 places is compared with those for 8. This `rooms` was captured when the submit began,
    // so the edited room can appear under its old number or, on a retry, the new one; both are
    // left out.
    const alike = rooms.filter(
      (other) =>
        other.number !== room.number &&
        other.number !== number &&
        other.capacity === capacity &&
        other.bedLevel === bedLevel,
    );
    if (isRenumbered && alike.length > 0) onOffer({ order: bedNumbers, rooms: alike.map((other) => other.number) });
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      onSubmit={submit}
      title="编辑宿舍"
      description="修改宿舍信息，或依次点选床位设置编号；已有学生的宿舍号也会同步更新。"
      subhead={<Segmented ariaLabel="宿舍编辑分区" options={PARTS} value={part} onChange={setPart} />}
      cancellable
      footer={
        <Button type="submit" disabled={!isValid && !isBusy} loading={isBusy}>
          保存修改
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        {pendingNumber !== null && (
          <p role="status" className="rounded-control bg-warn-soft px-3 py-2 text-small text-warn">
            部分学生已保存。请再次保存完成剩余学生；本次设置暂时锁定，避免将同一宿舍拆开。
          </p>
        )}
        {part === 'beds' && (
          <BedNumberEditor
            room={room}
            order={draft.bedNumbers}
            disabled={isLocked}
            onChange={(bedNumbers) => change({ bedNumbers })}
          />
        )}
        {part === 'settings' && (
          <>
            <Field label="宿舍号" required>
              <TextInput
                data-initial-focus
                maxLength={LONGEST_ROOM_NUMBER}
                disabled={isLocked}
                value={draft.number}
                onChange={(event) => change({ number: event.target.value })}
              />
            </Field>
            <div className="grid grid-cols-2 gap-3 max-md:grid-cols-[6rem_minmax(0,1fr)]">
              <Field label="宿舍容量" required>
                <TextInput
                  type="number"
                  min={1}
                  disabled={isLocked}
                  value={draft.capacity}
                  onChange={(event) => change({ capacity: event.target.value })}
                />
              </Field>
              <Field label="床铺层数">
                <BedLevelSelect
                  value={draft.bedLevel}
                  noteOf={(level) => `（如 ${bedNumberLabel(0, level, [])}）`}
                  disabled={isLocked}
                  onChange={(bedLevel) => change({ bedLevel })}
                />
              </Field>
            </div>
            <p className="-mt-1.5 text-ink-3 text-note">可自定义几人间；容量小于入住人数时仅提示，不会移出学生。</p>
            <Field label="宿舍长" hint="从本宿舍学生中选择；调离后自动解除。">
              <Select
                disabled={isLocked}
                value={draft.leaderId ?? ''}
                onChange={(event) => change({ leaderId: event.target.value || null })}
              >
                <option value="">暂不设置</option>
                {room.occupants.map(({ id, fullName, studentNo }) => (
                  <option key={id} value={id}>
                    {nameBesideNumber({ fullName, studentNo })} · {studentNo}
                  </option>
                ))}
              </Select>
            </Field>
            <RoomKindChoice
              value={draft.kind}
              labels={{ ORDINARY: '普通宿舍（内宿生）', LUNCH: '午休宿舍（半走读）' }}
              disabled={isLocked}
              onChange={(kind) => change({ kind })}
            />
            <Checkbox
              disabled={isLocked}
              checked={draft.isMixed}
              onChange={(event) => change({ isMixed: event.target.checked })}
            >
              混合宿舍（跨班合住）
            </Checkbox>
            <div className="mt-1 flex items-center justify-between gap-3 border-line border-t pt-3">
              <p className="text-ink-3 text-note">删除后，入住学生将移至待安排。</p>
              <Button variant="danger" disabled={isLocked} onClick={onDelete}>
                删除宿舍
              </Button>
            </div>
          </>
        )}
      </div>
    </Dialog>
  );
}
