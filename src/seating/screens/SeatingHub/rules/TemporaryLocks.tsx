/*
 * Lists the temporary locks of the workbench's draft and holds the form that adds another. The
 * form is local state: `lockFromForm` turns it into a lock or nothing at each render, and that one
 * result both enables the button and is what `add` appends. Adding and removing pass a whole new
 * array to `setTemporaryLocks`. Texts for the list come from the lock, the students' names and the
 * constraints of the draft's request.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { temporaryLockConstraintId } from '../../../model/custom-rules.ts';
import { seatName } from '../../../model/readable-texts.ts';
import {
  describeExpiry,
  describeLock,
  EMPTY_LOCK_FORM,
  type LockForm,
  lockedNames,
  lockFromForm,
} from '../../../model/rule-forms.ts';
import { MOST_RULES } from '../../../model/rule-memory.ts';
import { isFunctionalRoomLayout, seatLabelOf } from '../../../model/seat-grid.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { ExpiryFields } from './ExpiryFields.tsx';
import { LimitList } from './LimitList.tsx';
import { StudentSelect } from './StudentSelect.tsx';
import { useStudentNames } from './use-student-names.ts';

/**
 * The type demands a label for each kind of lock, so a new kind fails to compile until it is named
 * here. The options of the first select are drawn from these entries, in this order.
 */
const KINDS: Record<TemporaryLock['kind'], string> = {
  'fixed-seat': '临时固定座位',
  'fixed-desk-mate': '临时固定同桌',
};
const ENDINGS = { once: '下一次成功保存', untilDate: '截止日期', rotationsRemaining: '指定轮换次数' };

/** Seats and desk mates that are fixed for a while. */
export function TemporaryLocks({ disabled }: { disabled: boolean }) {
  const { temporaryLocks, input } = useSeatingWorkbench().draft;
  const { setTemporaryLocks } = useRuleChanges();
  const names = useStudentNames();
  const [form, setForm] = useState(EMPTY_LOCK_FORM);
  // Merges into the newest form, so two changes before one render both last. A change of `kind`
  // leaves the other fields as they are: a seat chosen earlier is still there after switching to
  // desk mates and back.
  const change = (part: Partial<LockForm>) => setForm((present) => ({ ...present, ...part }));
  const lock = lockFromForm(form);
  // A lock may stand in the list without being in the solver's request. Its constraint id is
  // looked up here, and when it is missing the row says that the lock is not applied at present.
  const applied = new Set(input.request.constraints.map(({ id }) => id));
  const isSeat = form.kind === 'fixed-seat';
  // Decides how the seat options are worded: by `seatName` with the whole layout in such a room,
  // otherwise by `seatLabelOf` from the seat alone.
  const isDeskRoom = isFunctionalRoomLayout(input.layout);
  // Closes the button and shows the note from `MOST_RULES` locks on. Locks already in the list can
  // still be removed, which opens it again.
  const isFull = temporaryLocks.length >= MOST_RULES;

  function add() {
    if (!lock) return;
    setTemporaryLocks([...temporaryLocks, lock]);
    // Kind and expiry stay, so several locks of one sort with the same ending can be entered in a
    // row.
    change({ studentA: '', studentB: '', seatId: '' });
  }

  // `onRemove` gives a place in `limits`, which is used as a place in `temporaryLocks`. Both must
  // keep the same length and order: with three locks, index 1 keeps those at 0 and 2. Sorting or
  // filtering only the shown rows would delete the wrong lock.
  return (
    <LimitList
      title="临时锁定"
      count={`${temporaryLocks.length} 条`}
      listLabel="临时座位锁定列表"
      disabled={disabled}
      limits={temporaryLocks.map((one) => ({
        key: one.id,
        text: (
          <>
            {describeLock(one, names)}
            {!applied.has(temporaryLockConstraintId(one)) && <span className="text-warn"> · 当前未应用</span>}
            <span className="text-ink-3"> · {describeExpiry(one, '下次成功保存')}</span>
          </>
        ),
        removeLabel: `删除临时锁定：${lockedNames(one, names)}`,
      }))}
      onRemove={(index) => setTemporaryLocks(temporaryLocks.filter((_, place) => place !== index))}
    >
      <div className="mt-2 grid items-start gap-3 sm:grid-cols-2 lg:grid-cols-3">
        <Field label="锁定类型">
          <Select
            value={form.kind}
            disabled={disabled}
            onChange={({ target }) => change({ kind: target.value as TemporaryLock['kind'] })}
          >
            {Object.entries(KINDS).map(([kind, label]) => (
              <option key={kind} value={kind}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <Field label={isSeat ? '学生' : '学生 A'}>
          <StudentSelect value={form.studentA} disabled={disabled} onChange={(studentA) => change({ studentA })} />
        </Field>
        {isSeat ? (
          <Field label="目标座位">
            <Select value={form.seatId} disabled={disabled} onChange={({ target }) => change({ seatId: target.value })}>
              <option value="">选择座位</option>
              {input.layout.seats
                .filter(({ active }) => active)
                .map((seat) => (
                  <option key={seat.seatId} value={seat.seatId}>
                    {isDeskRoom ? seatName(seat.seatId, input.layout) : seatLabelOf(seat)}
                  </option>
                ))}
            </Select>
          </Field>
        ) : (
          <Field label="学生 B">
            <StudentSelect
              value={form.studentB}
              taken={form.studentA}
              disabled={disabled}
              onChange={(studentB) => change({ studentB })}
            />
          </Field>
        )}
        <ExpiryFields
          label="锁定期限"
          choices={ENDINGS}
          value={form.expiry}
          onChange={(expiry) => change({ expiry })}
          disabled={disabled}
        />
      </div>
      <div className="mt-3 flex flex-wrap items-center gap-x-3 gap-y-1">
        <Button variant="secondary" disabled={disabled || isFull || !lock} onClick={add}>
          添加临时锁
        </Button>
        {isFull && <p className="text-ink-3 text-note">每个班级最多 {MOST_RULES} 条临时锁定，请先删除不用的。</p>}
      </div>
    </LimitList>
  );
}
