/*
 * Lets the teacher choose which roll is shown, by date, by kind of session, by a name of her own
 * or from the sessions already submitted that day. Each of these ways runs through `leaveMarks`,
 * so a new one must do the same or marks could be dropped unasked. The select passes a kind to
 * `chooseSession`, while chips and the name form pass a session key to `openSession`. A line of
 * text below tells what can be done with the roll on screen.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useLoad } from '#core/request/load.tsx';
import { fetchAttendanceSessions } from '../../client/attendance-insights.ts';
import { LONGEST_SESSION_NAME } from '../../contract.ts';
import { type AttendanceSessionChoice, attendanceSessionOptions } from '../../model/attendance-sessions.ts';
import { AttendanceToolbar } from './AttendanceToolbar.tsx';
import type { RollCall } from './use-roll-call.ts';
import type { SubmitRoll } from './use-submit-roll.ts';

/**
 * The key of a custom session is its name, which no option has as its value, so the key itself is
 * the label.
 */
const sessionLabel = (sessionKey: string) =>
  attendanceSessionOptions.find(({ value }) => value === sessionKey)?.label ?? sessionKey;

/** Says which roll is called, and saves it. */
export function RollControls({ roll, submission }: { roll: RollCall; submission: SubmitRoll }) {
  const { classId, date, session, changedCount, isBusy, isHistory } = roll;
  // Class and date are both in the key, so the sessions of one day are not taken for those of
  // another. While there is no data, or the list is empty, the chips are left out.
  const submitted = useLoad(['attendance', 'trend', classId, 'sessions', date], (signal) =>
    fetchAttendanceSessions(classId, date, signal),
  );
  // The first case that holds wins. History stands before the missing right to mark, so a reader
  // of an old roll is told that it is history; with 3 changes in a roll that can be marked, the
  // line names the 3.
  const hint = isHistory
    ? '已还原该历史场次提交时的状态，仅供查看。'
    : roll.isReadOnly
      ? '当前账号没有点名权限，只能查看已提交的考勤。'
      : changedCount > 0
        ? `已修改 ${changedCount} 名学生，提交后写入正式考勤。`
        : roll.rows.length > 0 && submission.count === 0
          ? '本场没有可提交的考勤。'
          : '可直接提交当前状态；没有修改时会再次确认。';

  // On phones the hint is kept for screen readers only, except in history, where it is the sign
  // that the roll can't be changed. `CustomSession` has the loaded name as its key, so opening
  // another session by a chip also renews the text in its field.
  return (
    <Sheet>
      <div className="flex flex-wrap items-end gap-3 px-5 py-4 max-md:px-4 max-md:py-2">
        <Field label="考勤日期" className="w-37 max-md:flex-1 max-md:[&>label]:sr-only">
          <DateInput
            value={date}
            disabled={isBusy}
            onChange={(next) => next !== date && roll.leaveMarks(() => roll.chooseDate(next))}
          />
        </Field>
        <Field label="考勤场次" className="w-32 max-md:flex-1 max-md:[&>label]:sr-only">
          <Select
            value={session}
            disabled={isBusy}
            onChange={(event) => {
              // Read before the callback is made: `leaveMarks` may run it later, and by then React
              // can have set the controlled select back to the session still shown.
              const next = event.target.value as AttendanceSessionChoice;
              roll.leaveMarks(() => roll.chooseSession(next));
            }}
          >
            {attendanceSessionOptions.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        {session === 'custom' && <CustomSession key={roll.customName} roll={roll} />}
        <AttendanceToolbar roll={roll} submission={submission} className="ml-auto max-md:hidden" />
      </div>
      <div className="flex min-h-11 flex-wrap items-center gap-x-4 gap-y-2 border-line border-t px-5 py-2 text-small max-md:min-h-0 max-md:px-4 max-md:not-has-[button]:border-0 max-md:not-has-[button]:py-0">
        <p className={classNames('flex-1 basis-64', changedCount > 0 && 'text-warn', !isHistory && 'max-md:sr-only')}>
          {hint}
        </p>
        {submitted.data && submitted.data.length > 0 && (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
          <div role="group" aria-label={`${date} 已提交的考勤场次`} className="flex flex-wrap items-center gap-2">
            <span className="text-ink-3 text-note">已提交场次</span>
            {submitted.data.map((sessionKey) => (
              <Chip
                key={sessionKey}
                pressed={sessionKey === roll.sessionKey}
                disabled={isBusy}
                onClick={() => sessionKey !== roll.sessionKey && roll.leaveMarks(() => roll.openSession(sessionKey))}
              >
                {sessionLabel(sessionKey)}
              </Chip>
            ))}
          </div>
        )}
      </div>
    </Sheet>
  );
}

/** A session of the teacher's own is called by its name, and shown once that is given. */
function CustomSession({ roll }: { roll: RollCall }) {
  // Only the starting value: typing changes it from here on, and a new `customName` reaches the
  // field through the key that remounts this form.
  const [name, setName] = useState(roll.customName);
  // Spaces around the name don't make another session: with 晚自习 loaded, the same name typed with a
  // space after it can't be loaded again.
  const next = name.trim();
  const canLoad = next !== '' && next !== roll.customName && !roll.isBusy;
  return (
    <form
      className="flex items-end gap-2 max-md:w-full"
      onSubmit={(event) => {
        // Comes before the check, as the browser would otherwise send the form and reload the
        // page, even when there is nothing to load.
        event.preventDefault();
        if (canLoad) roll.leaveMarks(() => roll.openSession(next));
      }}
    >
      <Field label="自定义场次名称" className="w-44 max-md:flex-1">
        <TextInput
          value={name}
          onChange={(event) => setName(event.target.value)}
          maxLength={LONGEST_SESSION_NAME}
          disabled={roll.isBusy}
          placeholder="例如：晚自习"
        />
      </Field>
      <Button type="submit" variant="secondary" disabled={!canLoad}>
        加载场次
      </Button>
    </form>
  );
}
