/*
 * Creates one room or a run of consecutively numbered rooms that share one specification. Inputs
 * write to a single draft, from which the count, the capacity and their validity are worked out on
 * each render. `submit` turns the starting number into a list, checks it against the existing
 * rooms and passes the whole batch to `create`. The presets merely fill in capacity and bed level,
 * so those two fields are what gets created.
 */
import { type KeyboardEvent, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { toastError } from '#core/toasts.tsx';
import { type DormitoryRoomKind, isCapacity } from '../../../model/dormitory/dormitory-settings.ts';
import { expandRoomNumbers } from '../../../model/dormitory/room-numbers.ts';
import { CUSTOM_PRESET, DORMITORY_PRESETS, presetKeyOf } from '../../../model/dormitory/rooms.ts';
import type { Dormitory } from '../use-dormitory.ts';
import { BedLevelSelect, LONGEST_ROOM_NUMBER, RoomKindChoice } from './RoomFields.tsx';

/**
 * The toast in `submit` and the note under the fields spell out 100 themselves, so they have to
 * change along with this.
 */
const MOST_ROOMS = 100;

export function CreateRoomsDialog({
  dormitory: { settings, rooms, isBusy, create },
  open,
  onClose,
}: {
  dormitory: Dormitory;
  open: boolean;
  onClose: () => void;
}) {
  // The initialiser runs once per mount; later changes to `settings` do not touch a draft in
  // progress.
  const [draft, setDraft] = useState(() => {
    const { capacity, defaultBedLevel: bedLevel } = settings;
    // Derived from the same capacity and bed level as the draft, so that the select and the values
    // behind it agree from the start.
    const preset = presetKeyOf({ capacity, bedLevel });
    // Count and capacity are kept as text, so a field can be empty while being retyped. They
    // become numbers only below.
    return {
      number: '',
      count: '1',
      preset,
      capacity: String(capacity),
      bedLevel,
      isMixed: false,
      kind: 'ORDINARY' as DormitoryRoomKind,
    };
  });
  const change = (changes: Partial<typeof draft>) => setDraft({ ...draft, ...changes });
  const count = Number(draft.count);
  const capacity = Number(draft.capacity);
  // An empty field gives 0 and "2.5" is no integer, so both fail; 1 and 100 are the outermost
  // counts that pass.
  const isCountValid = Number.isInteger(count) && count >= 1 && count <= MOST_ROOMS;
  const isValid = draft.number.trim() !== '' && isCountValid && isCapacity(capacity);

  // Reached from the dialog's own submit and from Enter in the number field. It checks everything
  // again rather than relying on the disabled button, and a failed check leaves the draft as it
  // is.
  function submit() {
    const start = draft.number.trim();
    // A blank number or a running change ends this silently; the checks after it explain
    // themselves by toast.
    if (!start || isBusy) return;
    if (!isCountValid) return toastError('新建数量请输入 1–100 的整数');
    if (!isCapacity(capacity)) return toastError('容量请输入大于 0 的整数');
    // From 301 with a count of 3 come 301, 302 and 303. No list comes back when the number cannot
    // be counted up, which the toast puts down to a missing final digit.
    const numbers = expandRoomNumbers(start, count);
    if (!numbers) return toastError('批量新建时，宿舍号需要以数字结尾，例如 301');
    // One clash refuses the whole batch, so no run is created with gaps: if 302 and 303 exist,
    // starting at 301 for 3 rooms stops with 302, the first one taken.
    const taken = numbers.find((number) => rooms.some((room) => room.number === number));
    if (taken) return toastError(`宿舍号 ${taken} 已存在，请调整起始宿舍号或数量`);
    const { bedLevel, kind, isMixed } = draft;
    // The result is used at once, without waiting, and the dialog stays open with its draft if
    // `create` refuses.
    if (create({ numbers, capacity, bedLevel, kind, isMixed })) onClose();
  }

  /** Also while the button is disabled: then it says why. */
  function submitByEnter(event: KeyboardEvent) {
    // Enter may also confirm a candidate in an input method, as when typing Chinese; that one must
    // not create rooms.
    if (event.key !== 'Enter' || isComposing(event)) return;
    // Stops the browser from submitting the form by itself on the same key press, which would run
    // `submit` twice.
    event.preventDefault();
    submit();
  }

  function choosePreset(key: string) {
    // If no preset has this key, as with the custom choice, spreading undefined adds nothing:
    // capacity and bed level keep their last values as a start for the custom fields.
    const preset = DORMITORY_PRESETS.find((known) => presetKeyOf(known) === key);
    change({ preset: key, ...(preset && { capacity: String(preset.capacity), bedLevel: preset.bedLevel }) });
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      onSubmit={submit}
      title="新建宿舍"
      description="可按起始宿舍号连续创建多间，规格会应用到本次创建的宿舍。"
      cancellable
      footer={
        <Button type="submit" disabled={!isValid || isBusy}>
          创建{isCountValid && count > 1 ? ` ${count} 间宿舍` : '宿舍'}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <div className="grid grid-cols-[minmax(0,1fr)_7rem] gap-3">
          <Field label={count > 1 ? '起始宿舍号' : '宿舍号'} required>
            <TextInput
              data-initial-focus
              placeholder="例如：1号楼 301"
              maxLength={LONGEST_ROOM_NUMBER}
              disabled={isBusy}
              value={draft.number}
              onKeyDown={submitByEnter}
              onChange={(event) => change({ number: event.target.value })}
            />
          </Field>
          <Field label="新建数量">
            <TextInput
              type="number"
              min={1}
              max={MOST_ROOMS}
              step={1}
              disabled={isBusy}
              value={draft.count}
              onChange={(event) => change({ count: event.target.value })}
            />
          </Field>
        </div>
        <p className="-mt-1.5 text-ink-3 text-note">数量大于 1 时按末尾数字递增，如 301、302、303，最多 100 间。</p>
        <Field label="宿舍规格">
          <Select disabled={isBusy} value={draft.preset} onChange={(event) => choosePreset(event.target.value)}>
            <optgroup label="常用规格">
              {DORMITORY_PRESETS.map((preset) => (
                <option key={preset.label} value={presetKeyOf(preset)}>
                  {preset.label}
                </option>
              ))}
            </optgroup>
            <option value={CUSTOM_PRESET}>自定义规格</option>
          </Select>
        </Field>
        {draft.preset === CUSTOM_PRESET && (
          <div className="grid grid-cols-2 gap-3">
            <Field label="容纳人数">
              <TextInput
                type="number"
                min={1}
                disabled={isBusy}
                value={draft.capacity}
                onChange={(event) => change({ capacity: event.target.value })}
              />
            </Field>
            <Field label="床铺层数">
              <BedLevelSelect value={draft.bedLevel} disabled={isBusy} onChange={(bedLevel) => change({ bedLevel })} />
            </Field>
          </div>
        )}
        <RoomKindChoice
          value={draft.kind}
          labels={{ ORDINARY: '普通宿舍（自动归为内宿生）', LUNCH: '午休宿舍（自动归为半走读）' }}
          disabled={isBusy}
          onChange={(kind) => change({ kind })}
        />
        <Checkbox
          disabled={isBusy}
          checked={draft.isMixed}
          onChange={(event) => change({ isMixed: event.target.checked })}
        >
          混合宿舍（跨班合住）
        </Checkbox>
      </div>
    </Dialog>
  );
}
