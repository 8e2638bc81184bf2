/*
 * Registers the chosen behavior for the selected students, with a date, a count and a note.
 * `useRegistration` holds the form and stores it; the dialog adds the guard against counting
 * lateness twice. For lateness it reads the roll call of the chosen day, and when that gives a
 * warning, the teacher has to tick a box before anything can be stored. Both buttons end in
 * `register`, which differs only in what happens after storing.
 */
import { useState } from 'react';
import { fetchAttendanceExceptions } from '#attendance/client/attendance-insights.ts';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useLoad } from '#core/request/load.tsx';
import { LATENESS } from '../../model/behavior-counts.ts';
import { LONGEST_NOTE, MOST_AT_ONCE } from '../../model/behavior-stats.ts';
import { CountInput } from './CountInput.tsx';
import { DialogMessage } from './DialogMessage.tsx';
import type { BehaviorPage } from './use-behavior-page.ts';
import { useRegistration } from './use-registration.ts';

/** Registers the chosen behavior. Made anew for each opening. */
export function RegistrationDialog({
  page,
  open,
  isForOne,
  studentIds,
  onClose,
  onDone,
}: {
  page: BehaviorPage;
  open: boolean;
  isForOne: boolean;
  /**
   * Belongs to the page, not to the dialog. An empty selection blocks registering.
   */
  studentIds: readonly string[];
  onClose: () => void;
  /** It is stored, and the teacher is through with these students. */
  onDone: () => void;
}) {
  const { behavior, students, view, document } = page;
  const { form, change, isBusy, registerBehaviors } = useRegistration(page);
  const warning = useRollCallWarning(page, form.date, studentIds, open);
  // Starts unticked with each opening, because the dialog is made anew then.
  const [isAcknowledged, setAcknowledged] = useState(false);
  // Three conditions must hold together: somebody is selected, the document can be written, and a
  // warning, if there is one, has been acknowledged.
  const mayRegister = studentIds.length > 0 && document.canWrite && (!warning || isAcknowledged);

  async function register(goesOn: boolean) {
    // The condition is tested here again, so it holds for a submit of the form as well as for the
    // buttons. If storing fails, the dialog stays open and the selection is kept.
    if (!mayRegister || !(await registerBehaviors(studentIds))) return;
    // Saving and going on leaves both the dialog and the selection, so the same students can get
    // another record.
    if (goesOn) return;
    onClose();
    onDone();
  }

  // For one student the name is looked up by the first id, with a general word when it isn't
  // found; otherwise the number of students stands in.
  const who = isForOne
    ? (students.find(({ id }) => id === studentIds[0])?.fullName ?? '学生')
    : `已选的 ${studentIds.length} 名学生`;
  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      title="登记行为"
      description={`为${isForOne ? ` ${who} ` : who}登记“${behavior.name}”。`}
      onSubmit={() => register(false)}
      cancellable
      footer={
        <>
          <Button once variant="secondary" paused={!mayRegister || isBusy} onClick={() => register(true)}>
            保存并继续
          </Button>
          <Button type="submit" paused={!mayRegister} loading={isBusy}>
            确认记录
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <div className="grid grid-cols-2 gap-3">
          <Field label="发生日期">
            <DateInput
              value={form.date}
              max={view.today}
              onChange={(date) => {
                // The tick was given for the warning of the old day. Another day can have other
                // late students, so it must be given again.
                setAcknowledged(false);
                change({ date });
              }}
            />
          </Field>
          <Field label="发生次数">
            <CountInput
              data-initial-focus
              min={1}
              max={MOST_AT_ONCE}
              count={form.amount}
              onCount={(amount) => change({ amount })}
            />
          </Field>
        </div>
        <Field label="说明（可选）">
          <Textarea
            rows={3}
            maxLength={LONGEST_NOTE}
            placeholder="记录具体情境，便于后续沟通"
            value={form.note}
            onChange={(event) => change({ note: event.target.value })}
          />
        </Field>
        {warning && (
          <div role="alert" className="rounded-control bg-warn-soft px-3 py-2.5 text-small text-warn">
            <p>{warning}</p>
            <Checkbox checked={isAcknowledged} onChange={(event) => setAcknowledged(event.target.checked)}>
              确认本次是额外补记；统计会与考勤数据合并。
            </Checkbox>
          </div>
        )}
      </div>
      <DialogMessage document={document} />
    </Dialog>
  );
}

/** Who is late by the roll call would count twice. */
function useRollCallWarning(
  { classId, behavior }: BehaviorPage,
  date: string,
  studentIds: readonly string[],
  isOpen: boolean,
): string {
  // The key holds the class and the day, so changing the date asks for that day's roll call. It is
  // asked for only while the dialog is open and the behavior is lateness, since no other behavior
  // is counted by the roll call.
  const load = useLoad(
    ['growth', 'late-on', classId, date],
    (signal) => fetchAttendanceExceptions(classId, date, signal),
    isOpen && behavior.id === LATENESS.id,
  );
  // A roll call that can't be read is a warning too: whether a student would count twice is
  // unknown then, and the teacher has to decide.
  if (load.isError) return '暂时无法核对该日考勤。';
  const lateIds = new Set(load.data?.filter(({ status }) => status === 'LATE').map(({ studentId }) => studentId));
  // Counts only selected students. With three selected, two of them late that day, and five late
  // in the class, the warning says 2. At 0 the empty string means no warning.
  const count = studentIds.filter((id) => lateIds.has(id)).length;
  return count > 0 ? `${count} 名已选学生当天已有考勤迟到。` : '';
}
