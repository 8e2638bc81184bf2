/*
 * Lists the days that follow another weekday's timetable and lets those with the right add or
 * remove them. The selected class is shared request state and decides which overrides are loaded
 * and which rights apply; the form's own fields live in a local draft. Adding checks the draft and
 * passes it to useDateOverrides, which also supplies the list, the saving flag and the messages.
 * Rights are worked out separately for school and class, and they shape both the form and the
 * delete button of each row.
 */
import { useState } from 'react';
import { useClasses } from '#core/classes/use-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { Loaded } from '#core/request/load.tsx';
import { setSelectedClassId, useSelectedClassId } from '#core/request/request-context.ts';
import { managesSchool, useSession } from '#core/session/session.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { useIsVisited, useLeadsClass } from '#roster/parts/use-class-rights.ts';
import { useSettingsState } from '#shell/navigation/use-settings-link.ts';
import { type DateOverride, LONGEST_OVERRIDE_REASON } from '#timetable/contract.ts';
import { weekdayLabel } from '#timetable/model/weeks.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import { useDateOverrides } from './use-date-overrides.ts';

/** Days on which the lessons of another weekday are held, in the whole school or in one class. */
export function DateOverridesPanel() {
  // Not part of the draft: the pickers below write it through setSelectedClassId, so choosing a
  // class here changes the selection for whatever else reads it.
  const classId = useSelectedClassId();
  const { data: classes = [] } = useClasses();
  const overrides = useDateOverrides(classId);
  // Hooks must run on each render, so this one and useLeadsClass are called even while no class is
  // selected.
  const isVisited = useIsVisited(classId ?? '');
  // Someone who manages the school still cannot change school-wide days while the selected class
  // is a visited one.
  const changesSchool = managesSchool(useSession()) && !isVisited;
  // An answer not yet known counts as yes, so the form is shown until the hook says false.
  const changesClass = useLeadsClass(classId ?? '') ?? true;
  const { date: askedDay } = useSettingsState();
  // The initial value is used on mount only; a date asked for later does not alter the draft.
  // Opened with a date, the form starts on that day for one class; otherwise it starts on today
  // for the whole school.
  const [draft, setDraft] = useState({
    date: askedDay ?? todayIsoDate(),
    scope: askedDay ? 'class' : 'org',
    sourceDayOfWeek: 1,
    reason: '',
  });
  // Derived rather than written back into the draft. Someone without the right to change the
  // school gets 'class' even though the draft starts as 'org', and if that right appears after the
  // first render, the draft's own choice applies again.
  const scope = changesSchool ? draft.scope : 'class';
  const change = (fields: Partial<typeof draft>) => setDraft({ ...draft, ...fields });

  // Checks run in order and the first failure ends the call with its message, before anything is
  // sent. The draft is kept in each case, also after adding, so a second day with the same reason
  // needs only a new date.
  function add() {
    const { date, sourceDayOfWeek } = draft;
    const reason = draft.reason.trim();
    if (!date || !reason) return overrides.refuse('请选择日期并填写原因。');
    // Measured after trimming, so spaces at the ends do not count. The figure in the message is
    // written out and has to be kept in step with the constant.
    if (reason.length > LONGEST_OVERRIDE_REASON) return overrides.refuse('调课原因超出 500 字限制。');
    // Only a class override needs a class; a school-wide one goes through without.
    if (scope === 'class' && !classId) return overrides.fail('请先选择班级');
    // Null in place of a class id means the whole school, whichever class is selected.
    return overrides.add(scope === 'class' ? classId : null, { date, sourceDayOfWeek, reason });
  }

  // Called as a function, not rendered as a component: a component defined here would be a new
  // type on each render and its select would be mounted anew. The form and the view-only branch
  // use it with different labels.
  const classPicker = (label: string) => (
    <Field label={label} className="md:col-span-2">
      <Select value={classId ?? ''} onChange={({ target }) => setSelectedClassId(target.value)}>
        <option value="" disabled>
          选择班级
        </option>
        {classes.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );

  // Whoever holds neither right still gets the class picker, since the list below depends on the
  // selected class. Deleting is decided row by row: one with a classGroupId needs the class right,
  // one without needs the school right, so a class teacher may see school-wide days with no delete
  // button.
  return (
    <SettingsSection title="调课调休" description="全校调休 + 按班级调课；班级课表页的调课入口会跳转到这里。">
      {changesSchool || changesClass ? (
        <form
          className="mt-3"
          onSubmit={(event) => {
            event.preventDefault();
            // Checked here as well as on the button, so that no submit starts a second save or
            // adds a day before the list has loaded.
            if (!overrides.isSaving && !overrides.load.isPending) void add();
          }}
        >
          <div className="grid grid-cols-2 gap-3 md:grid-cols-6">
            <Field label="日期" className="col-span-2">
              <DateInput value={draft.date} onChange={(date) => change({ date })} />
            </Field>
            <Field label="生效范围" className="col-span-2">
              <Select value={scope} onChange={({ target }) => change({ scope: target.value })}>
                {changesSchool ? <option value="org">全校调休（组织级）</option> : null}
                <option value="class">仅本班调课（班级级）</option>
              </Select>
            </Field>
            {classPicker('班级（仅本班调课时）')}
            <Field label="按星期几课表执行" className="md:col-span-2">
              <Select
                value={draft.sourceDayOfWeek}
                onChange={({ target }) => change({ sourceDayOfWeek: Number(target.value) })}
              >
                {[1, 2, 3, 4, 5, 6, 7].map((weekday) => (
                  <option key={weekday} value={weekday}>
                    {weekdayLabel(weekday)}
                  </option>
                ))}
              </Select>
            </Field>
            <Field label="原因" required className="col-span-2 md:col-span-4">
              <LimitedInput
                quiet
                value={draft.reason}
                maxLength={LONGEST_OVERRIDE_REASON}
                placeholder="如：国庆调休"
                onValueChange={(reason) => change({ reason })}
              />
            </Field>
          </div>
          <div className="mt-3 flex flex-wrap items-center gap-3">
            <Button type="submit" variant="secondary" loading={overrides.isSaving} disabled={overrides.load.isPending}>
              添加映射
            </Button>
            <p role="status" className="text-small">
              {overrides.status}
            </p>
            {overrides.error ? (
              <p role="alert" className="text-bad text-small">
                {overrides.error}
              </p>
            ) : null}
          </div>
        </form>
      ) : (
        <div className="mt-3 grid gap-3 md:grid-cols-6">
          <p className="text-small md:col-span-6">只有班主任或学校管理员可以添加和删除调课调休。</p>
          {classPicker('班级')}
        </div>
      )}
      <div className="mt-3 border-line border-t">
        <Loaded
          load={overrides.load}
          name="调课调休"
          compact
          skeleton={<p className="py-3 text-ink-3 text-small">正在加载映射…</p>}
          empty={<p className="py-3 text-ink-3 text-small">还没有调课调休映射。</p>}
        >
          {(rows) => (
            <ul className="divide-y divide-line">
              {rows.map((row) => (
                <OverrideRow
                  key={row.id}
                  row={row}
                  disabled={overrides.isSaving}
                  onRemove={(row.classGroupId ? changesClass : changesSchool) ? () => overrides.remove(row) : null}
                />
              ))}
            </ul>
          )}
        </Loaded>
      </div>
    </SettingsSection>
  );
}

interface OverrideRowProps {
  row: DateOverride;
  /**
   * Set for all rows while any save is running, so that a removal cannot overlap another change.
   */
  disabled: boolean;
  /** Null for who may only look. */
  onRemove: (() => void) | null;
}

function OverrideRow({ row, disabled, onRemove }: OverrideRowProps) {
  // A classGroupId marks the override of one class; without it the row is tagged as school-wide.
  const { date, sourceDayOfWeek, reason, classGroupId } = row;
  // A long reason is cut off to fit the row, so its full text is repeated as the tooltip. The date
  // in the delete button's label tells the otherwise identical buttons apart for screen readers.
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
      <span className="font-semibold text-ink">{date}</span>
      <span>按 {weekdayLabel(sourceDayOfWeek)} 课表执行</span>
      <Tag club={Boolean(classGroupId)}>{classGroupId ? '本班调课' : '全校调休'}</Tag>
      <span title={reason} className="min-w-24 flex-1 truncate text-ink-3 text-small">
        {reason}
      </span>
      {onRemove ? (
        <ConfirmButton
          variant="ghost"
          size="sm"
          aria-label={`删除${date}的映射`}
          disabled={disabled}
          onConfirm={onRemove}
        >
          删除
        </ConfirmButton>
      ) : null}
    </li>
  );
}
