/*
 * Asks when a course is held, in four groups that the editor shows according to the kind of
 * course. They keep no state: what is shown follows from the draft, and each edit returns through
 * `change`. Selects hand back strings, so weekday and period are made numbers again before they
 * enter the draft.
 */
import { DateInput } from '#core/kit/DateInput.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { type CourseSchool, type PeriodDefinition, type WeekParity, weekParities } from '../../../contract.ts';
import { schoolOf } from '../../../model/course-schools.ts';
import { parityLabels } from '../../../model/parity-labels.ts';
import { periodNameOf } from '../../../model/periods.ts';
import { hasOwnTimes, withOwnTimes } from '../../../model/personal-course-draft.ts';
import type { PersonalTimetableEntry } from '../../../model/personal-entry.ts';
import { formatEntryTimeLabel } from '../../../model/personal-entry-look.ts';
import { weekdayLabel } from '../../../model/weeks.ts';
import { FieldLink } from '../FieldLink.tsx';
import { CourseField, type CourseForm } from './CourseField.tsx';

/** On which day: of every week, or one alone. */
export function DayFields({ form }: { form: CourseForm }) {
  const { draft, change } = form;
  // Any kind but WEEKLY is held on a single date. That date can't be cleared here, unlike the two
  // ends of a validity range.
  if (draft.kind !== 'WEEKLY') {
    return (
      <CourseField form={form} name="date" label="日期">
        <DateInput value={draft.date} onChange={(date) => change({ date })} />
      </CourseField>
    );
  }
  return (
    <div className="grid grid-cols-2 gap-3">
      <CourseField form={form} name="dayOfWeek" label="星期">
        <Select value={draft.dayOfWeek} onChange={({ target }) => change({ dayOfWeek: Number(target.value) })}>
          {[1, 2, 3, 4, 5, 6, 7].map((weekday) => (
            <option key={weekday} value={weekday}>
              {weekdayLabel(weekday)}
            </option>
          ))}
        </Select>
      </CourseField>
      <CourseField form={form} name="weekParity" label="单双周">
        <Select value={draft.weekParity} onChange={({ target }) => change({ weekParity: target.value as WeekParity })}>
          {weekParities.map((parity) => (
            <option key={parity} value={parity}>
              {parityLabels[parity]}
            </option>
          ))}
        </Select>
      </CourseField>
    </div>
  );
}

/** Which weekly course is replaced or cancelled. */
export function BaseField({
  form,
  candidates,
  schools,
}: {
  form: CourseForm;
  /**
   * The weekly courses held on the draft's date; the editor finds them anew when it changes.
   */
  candidates: readonly PersonalTimetableEntry[];
  /**
   * Serves to name the periods, as each candidate is read by the periods of its own school, which
   * need not be that of the draft.
   */
  schools: readonly CourseSchool[];
}) {
  // A course without a period number, null or 0, is described by its times instead.
  const timeOf = (course: PersonalTimetableEntry) =>
    course.periodNo ? periodNameOf(course.periodNo, schoolOf(course, schools).periods) : formatEntryTimeLabel(course);
  const hint = candidates.length === 0 ? '先创建一条循环课程，才能设置替换或停课。' : undefined;
  // On another date the chosen course may not be held: the browser would then show the first one that is.
  const chosen = candidates.find(({ id }) => id === form.draft.baseEntryId);
  // With no match the value is empty, which selects the disabled placeholder. The id in the draft
  // is not cleared, so going back to the former date shows the former choice again.
  return (
    <CourseField form={form} name="baseEntryId" label="要调整的循环课程" hint={hint}>
      <Select value={chosen?.id ?? ''} onChange={({ target }) => form.change({ baseEntryId: target.value })}>
        <option value="" disabled>
          选择一条循环课程
        </option>
        {candidates.map((course) => (
          <option key={course.id} value={course.id}>
            {[weekdayLabel(course.dayOfWeek ?? 0), course.title, timeOf(course)].join(' · ')}
          </option>
        ))}
      </Select>
    </CourseField>
  );
}

/**
 * The least number of periods offered, even where the school defines fewer or none.
 */
const LEAST_PERIODS = 12;

/** A period of the school day, or times of its own. */
export function TimeFields({ form, periods }: { form: CourseForm; periods: readonly PeriodDefinition[] }) {
  const { draft, change } = form;
  // Numbers run from 1: a school with 8 periods still offers 1 to 12, one with 14 offers 1 to 14.
  const numbers = Array.from({ length: Math.max(LEAST_PERIODS, periods.length) }, (_, index) => index + 1);
  // Read from the draft, not kept as state, so the link that switches has to change the draft
  // itself through `withOwnTimes`.
  const isOwn = hasOwnTimes(draft);
  // Either two times or a period is asked for, never both. The draft's own period joins the
  // numbers in a set: 3 is already there and adds nothing, while 15 in a day of 12 comes last as
  // an extra option, so that the select can show it.
  return (
    <fieldset>
      <legend className="sr-only">上课时间</legend>
      <p className="flex justify-between text-small">
        <span aria-hidden="true">上课时间</span>
        <FieldLink onClick={() => change(withOwnTimes(draft, !isOwn))}>{isOwn ? '使用节次' : '自定义时间'}</FieldLink>
      </p>
      {isOwn ? (
        <div className="grid grid-cols-2 gap-3">
          <CourseField form={form} name="startTime" label="开始">
            <TextInput
              type="time"
              value={draft.startTime}
              onChange={({ target }) => change({ startTime: target.value })}
            />
          </CourseField>
          <CourseField form={form} name="endTime" label="结束">
            <TextInput type="time" value={draft.endTime} onChange={({ target }) => change({ endTime: target.value })} />
          </CourseField>
        </div>
      ) : (
        <CourseField form={form} name="periodNo" label={<span className="sr-only">节次</span>}>
          <Select value={draft.periodNo} onChange={({ target }) => change({ periodNo: Number(target.value) })}>
            {[...new Set([...numbers, draft.periodNo])].map((periodNo) => (
              <option key={periodNo} value={periodNo}>
                {periodNameOf(periodNo, periods)}
              </option>
            ))}
          </Select>
        </CourseField>
      )}
    </fieldset>
  );
}

/** From when until when a weekly course is held. */
export function ValidityFields({ form }: { form: CourseForm }) {
  // Both ends are optional and can be cleared one by one, which leaves the range open on that
  // side.
  const { draft, change } = form;
  return (
    <div className="grid grid-cols-2 gap-3">
      <CourseField form={form} name="effectiveFrom" label="生效开始（可选）">
        <DateInput clearable value={draft.effectiveFrom} onChange={(effectiveFrom) => change({ effectiveFrom })} />
      </CourseField>
      <CourseField form={form} name="effectiveTo" label="生效结束（可选）">
        <DateInput clearable value={draft.effectiveTo} onChange={(effectiveTo) => change({ effectiveTo })} />
      </CourseField>
    </div>
  );
}
