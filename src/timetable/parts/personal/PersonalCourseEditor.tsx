/*
 * Edits one course as a draft and gives the caller a finished entry. The draft is the single
 * source for the fields, while the entry, the conflict hint and the list of courses that can be
 * adjusted are worked out from it at each drawing. Edits go through one function that also clears
 * the errors of the fields they touch. Submitting validates the draft, then the derived entry, and
 * only then calls the caller, which saves and closes.
 */
import { Check } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Drawer } from '#core/kit/Drawer.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedInput, LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { defaultSubjectNames } from '#core/subject-catalogue.ts';
import { type WeekParity, type WeekStartDay, weekParities } from '../../contract.ts';
import { timetableEntryClassLabel, timetableTargetValueOf, toTimetableTarget } from '../../model/class-targets.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { defaultPeriodLabel } from '../../model/periods.ts';
import {
  type CourseDraft,
  entryOfDraft,
  hasOwnTimes,
  personalEntryKindHints,
  personalEntryKindLabels,
  toCourseEditorDraft,
  validatePersonalTimetableEntryForm,
  weeklyCoursesOn,
  withKind,
  withOwnTimes,
  withSubject,
} from '../../model/personal-course-draft.ts';
import { personalEntryConflictHint } from '../../model/personal-day.ts';
import {
  type PersonalEntryKind,
  type PersonalTimetableEntry,
  personalEntryLimits,
} from '../../model/personal-entry.ts';
import {
  formatEntryTimeLabel,
  personalTimetableFieldId,
  personalTimetablePalette,
} from '../../model/personal-entry-look.ts';
import { weekdayLabel } from '../../model/weeks.ts';
import { FieldError } from '../FieldError.tsx';
import { CreateTimetableClassDialog } from './CreateTimetableClassDialog.tsx';
import { focusCourseEditorField } from './focus-course-editor-field.ts';
import { TargetSelect } from './TargetSelect.tsx';
import { useClassTargets } from './use-class-targets.ts';

/**
 * The periods on offer, 1 to 12. The select adds the draft's own period through a Set: a course in
 * period 14 gets 13 options and keeps its value, while one in period 3 gets the usual 12.
 */
const PERIODS = Array.from({ length: 12 }, (_, index) => index + 1);

interface PersonalCourseEditorProps {
  open: boolean;
  /** A stored course, or a blank one that is to be added. */
  entry: PersonalTimetableEntry;
  /**
   * The whole timetable. It tells a stored course from a new one, supplies the weekly courses that
   * an exception can refer to, and is what the conflict hint compares with.
   */
  entries: readonly PersonalTimetableEntry[];
  isSaving: boolean;
  termStart: string | null;
  weekStart: WeekStartDay;
  teacherSubject: string;
  onClose: () => void;
  onSave: (entry: PersonalTimetableEntry) => void;
  onDelete: (id: string) => void;
}

/** One course of a teacher's own timetable. It never talks to the service: the card saves the whole timetable. */
export function PersonalCourseEditor(props: PersonalCourseEditorProps) {
  const { open, entry, entries, isSaving, termStart, weekStart, teacherSubject, onClose, onSave, onDelete } = props;
  // Told by the id alone, so a blank entry must come with an id that no stored course has. It
  // decides the title, the delete button and whether the teacher's subject is filled in.
  const isStored = entries.some(({ id }) => id === entry.id);
  // Runs once, when the component is mounted. A different entry passed later doesn't reach the
  // draft, so another course needs a new mount, for instance by a new key.
  const [draft, setDraft] = useState(() => {
    const opened = toCourseEditorDraft(entry);
    // What the field shows is what is saved.
    return isStored ? opened : { ...opened, subject: opened.subject || teacherSubject };
  });
  // Keyed by the draft's field names, which are also what the field ids are made from. That shared
  // name lets an error appear at its field and lets the focus go there.
  const [errors, setErrors] = useState<Record<string, string>>({});
  // For what concerns the course as a whole and has no field to stand at; it is shown at the foot
  // of the form.
  const [refusal, setRefusal] = useState('');
  const [isCreatingClass, setCreatingClass] = useState(false);
  const { options } = useClassTargets();

  const { kind } = draft;
  const isWeekly = kind === 'WEEKLY';
  const isCancelled = kind === 'DATE_CANCEL';
  // Both kinds are exceptions to a weekly course on one date, so they need a base course. Only the
  // cancelling kind drops the fields for title, class, time and the rest, since it has no lesson
  // of its own to describe.
  const adjustsAnother = isCancelled || kind === 'DATE_REPLACE';
  // Follows the date in the draft: another date gives another list at the next drawing, while the
  // chosen base course stays in the draft. That is why saving looks it up in this list again.
  const candidates = adjustsAnother ? weeklyCoursesOn(draft.date, entries, termStart, weekStart) : [];
  // The entry as it would be saved now, or nothing while the draft can't yet be made into one. The
  // same value feeds the hint and the saving, so the warning is about exactly what would be
  // stored.
  const described = entryOfDraft(draft, entries);
  // A warning only: it is shown as a status and doesn't hold up the saving.
  const hint = described && personalEntryConflictHint(entries, described);
  // The entry's own subject and the teacher's are added so that one outside the catalogue can
  // still be shown and chosen. The Set removes repeats, and the filter drops the empty string that
  // a missing subject leaves. It reads the entry, not the draft, so the original subject stays on
  // offer after another has been picked.
  const subjects = [...new Set([...defaultSubjectNames, entry.subject ?? '', teacherSubject].filter(Boolean))];
  const targetValue = timetableTargetValueOf(draft);
  // The draft may point to a class that is no longer among the options. A disabled option then
  // shows it, so the select doesn't appear to stand on some other class. 'unbound' means no class
  // and is never counted as gone.
  const isTargetGone = targetValue !== 'unbound' && !options.some(({ value }) => value === targetValue);

  // Replaces the draft as a whole. The helpers for kind, subject and times can alter several
  // fields at once, so the changed ones are found by comparison and not named by the caller. With
  // errors at title and date, a new title clears the first and leaves the second.
  function change(next: CourseDraft) {
    const changed = (Object.keys(next) as (keyof CourseDraft)[]).filter((field) => next[field] !== draft[field]);
    setErrors(
      Object.fromEntries(Object.entries(errors).filter(([field]) => !changed.includes(field as keyof CourseDraft))),
    );
    setDraft(next);
  }
  // Builds on the draft of the current drawing. Two calls in one handler would both start from it,
  // and the later would undo the earlier, so fields that change together belong in one call.
  const set = (fields: Partial<CourseDraft>) => change({ ...draft, ...fields });

  // Goes from the narrowest fault to the widest: single fields, then the entry as a whole, then
  // its tie to a weekly course. Each stage ends the attempt, so the caller only receives an entry
  // that has passed them all.
  function save() {
    const found = validatePersonalTimetableEntryForm(draft);
    // The order in which the validation adds its keys decides which field gets the focus. No keys
    // means no field errors.
    const [first] = Object.keys(found);
    setErrors(found);
    setRefusal('');
    if (first) return focusCourseEditorField(first);
    if (!described) return setRefusal('课程数据未通过校验，请检查当前编辑内容。');
    // The base course may have been chosen before the date was changed. A Monday course picked for
    // a Monday is no longer a candidate once the date is a Tuesday, and the exception would then
    // have nothing to adjust.
    if (adjustsAnother && !candidates.some(({ id }) => id === described.baseEntryId)) {
      return setRefusal('日期例外只能调整当天实际生效的循环课程；单双周课程需要先设置校历。');
    }
    onSave(described);
  }

  // Joins a control to its label, hint and error by the one field name. The hint here is the
  // field's own and hides the conflict hint of the same name outside.
  const field = (name: keyof CourseDraft, label: ReactNode, control: ReactNode, hint?: ReactNode) => (
    <Field
      id={personalTimetableFieldId(name)}
      label={label}
      hint={hint}
      error={errors[name] ? <FieldError errors={errors} field={name} /> : undefined}
    >
      {control}
    </Field>
  );
  // The type is needed: a button inside a form submits it by default, and this one would then save
  // the course.
  const link = (text: string, onClick: () => void) => (
    <button type="button" onClick={onClick} className="text-primary text-small">
      {text}
    </button>
  );

  // Which fields appear depends on the kind. A weekly course has weekday, parity and the span in
  // which it holds; the other kinds have a date. A cancelled lesson is left with kind, date and
  // base course. Fields out of sight keep their values in the draft unless the helper for the kind
  // changes them.
  return (
    <Drawer
      open={open}
      busy={isSaving}
      onClose={onClose}
      onSubmit={save}
      title={isStored ? '编辑个人课程' : '添加个人课程'}
      description="只影响你的个人课表；不会改动班级课表或组织数据。"
      footer={
        <>
          {isStored ? (
            <Button variant="danger" className="mr-auto" disabled={isSaving} onClick={() => onDelete(entry.id)}>
              删除
            </Button>
          ) : null}
          <Button type="submit" loading={isSaving} loadingText="正在保存…">
            保存到个人课表
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4 pb-1 [&_.timetable-field-attention]:ring-4 [&_.timetable-field-attention]:ring-warn/50">
        {field(
          'kind',
          '课程类型',
          <Select value={kind} onChange={({ target }) => change(withKind(draft, target.value as PersonalEntryKind))}>
            {Object.entries(personalEntryKindLabels).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>,
          personalEntryKindHints[kind],
        )}
        {isCancelled ? null : (
          <>
            {field(
              'title',
              '课程名称',
              <LimitedInput
                value={draft.title}
                maxLength={personalEntryLimits.title}
                placeholder="例如：八年级数学"
                onValueChange={(title) => set({ title })}
              />,
            )}
            {field(
              'subject',
              '学科',
              <Select value={draft.subject} onChange={({ target }) => change(withSubject(draft, target.value))}>
                <option value="">未设置</option>
                {subjects.map((subject) => (
                  <option key={subject}>{subject}</option>
                ))}
              </Select>,
            )}
            <div className="relative">
              {field(
                'classGroupId',
                '班级（可选）',
                <TargetSelect
                  options={options}
                  value={targetValue}
                  onChange={(option) => set(toTimetableTarget(option))}
                  noClass="不绑定班级"
                >
                  {isTargetGone ? (
                    <option value={targetValue} disabled>
                      {timetableEntryClassLabel(draft)}（已归档）
                    </option>
                  ) : null}
                </TargetSelect>,
              )}
              <span className="absolute top-0 right-0">{link('新建课程表班级', () => setCreatingClass(true))}</span>
            </div>
          </>
        )}
        {isWeekly ? (
          <div className="grid grid-cols-2 gap-3">
            {field(
              'dayOfWeek',
              '星期',
              <Select value={draft.dayOfWeek} onChange={({ target }) => set({ dayOfWeek: Number(target.value) })}>
                {[1, 2, 3, 4, 5, 6, 7].map((weekday) => (
                  <option key={weekday} value={weekday}>
                    {weekdayLabel(weekday)}
                  </option>
                ))}
              </Select>,
            )}
            {field(
              'weekParity',
              '单双周',
              <Select
                value={draft.weekParity}
                onChange={({ target }) => set({ weekParity: target.value as WeekParity })}
              >
                {weekParities.map((parity) => (
                  <option key={parity} value={parity}>
                    {parityLabels[parity]}
                  </option>
                ))}
              </Select>,
            )}
          </div>
        ) : (
          field('date', '日期', <DateInput value={draft.date} onChange={(date) => set({ date })} />)
        )}
        {adjustsAnother
          ? field(
              'baseEntryId',
              '要调整的循环课程',
              <Select value={draft.baseEntryId} onChange={({ target }) => set({ baseEntryId: target.value })}>
                <option value="" disabled>
                  选择一条循环课程
                </option>
                {candidates.map((course) => (
                  <option key={course.id} value={course.id}>
                    {[weekdayLabel(course.dayOfWeek ?? 0), course.title, formatEntryTimeLabel(course)].join(' · ')}
                  </option>
                ))}
              </Select>,
              candidates.length === 0 ? '先创建一条循环课程，才能设置替换或停课。' : undefined,
            )
          : null}
        {isCancelled ? null : (
          <fieldset>
            <legend className="sr-only">上课时间</legend>
            <p className="flex justify-between text-small">
              <span aria-hidden="true">上课时间</span>
              {link(hasOwnTimes(draft) ? '使用节次' : '自定义时间', () =>
                change(withOwnTimes(draft, !hasOwnTimes(draft))),
              )}
            </p>
            {hasOwnTimes(draft) ? (
              <div className="grid grid-cols-2 gap-3">
                {(['startTime', 'endTime'] as const).map((name) => (
                  <div key={name}>
                    {field(
                      name,
                      name === 'startTime' ? '开始' : '结束',
                      <TextInput
                        type="time"
                        value={draft[name]}
                        onChange={({ target }) => set({ [name]: target.value })}
                      />,
                    )}
                  </div>
                ))}
              </div>
            ) : (
              field(
                'periodNo',
                <span className="sr-only">节次</span>,
                <Select value={draft.periodNo} onChange={({ target }) => set({ periodNo: Number(target.value) })}>
                  {[...new Set([...PERIODS, draft.periodNo])].map((periodNo) => (
                    <option key={periodNo} value={periodNo}>
                      {defaultPeriodLabel(periodNo)}
                    </option>
                  ))}
                </Select>,
              )
            )}
          </fieldset>
        )}
        {isWeekly ? (
          <div className="grid grid-cols-2 gap-3">
            {field(
              'effectiveFrom',
              '生效开始（可选）',
              <DateInput clearable value={draft.effectiveFrom} onChange={(effectiveFrom) => set({ effectiveFrom })} />,
            )}
            {field(
              'effectiveTo',
              '生效结束（可选）',
              <DateInput clearable value={draft.effectiveTo} onChange={(effectiveTo) => set({ effectiveTo })} />,
            )}
          </div>
        ) : null}
        {isCancelled ? null : (
          <>
            <ColorChoice color={draft.color} onChange={(color) => set({ color })} />
            {field(
              'location',
              '地点（可选）',
              <LimitedInput
                value={draft.location}
                maxLength={personalEntryLimits.location}
                placeholder="例如：综合楼 302"
                onValueChange={(location) => set({ location })}
              />,
            )}
            {field(
              'remark',
              '备注（可选）',
              <LimitedTextarea
                rows={2}
                value={draft.remark}
                maxLength={personalEntryLimits.remark}
                placeholder="只对自己可见"
                onValueChange={(remark) => set({ remark })}
              />,
            )}
          </>
        )}
        {hint ? (
          <p role="status" className="text-small text-warn">
            {hint}
          </p>
        ) : null}
        {refusal ? (
          <p role="alert" className="text-bad text-small">
            {refusal}
          </p>
        ) : null}
      </div>
      <CreateTimetableClassDialog open={isCreatingClass} onClose={() => setCreatingClass(false)} />
    </Drawer>
  );
}

/**
 * An empty string means no colour of its own, and choosing it is how the default comes back. A
 * swatch counts as pressed only if the colour is the very same string as in the palette; any other
 * colour marks none, but can still be reset.
 */
function ColorChoice({ color, onChange }: { color: string; onChange: (color: string) => void }) {
  return (
    <fieldset className="relative">
      <legend className="mb-1 text-small">颜色</legend>
      {color ? (
        <button type="button" onClick={() => onChange('')} className="absolute top-0 right-0 text-primary text-small">
          恢复默认
        </button>
      ) : null}
      <div className="flex flex-wrap gap-2">
        {personalTimetablePalette.map((set, index) => (
          <button
            key={set.color}
            type="button"
            aria-label={`选择颜色 ${index + 1}`}
            aria-pressed={color === set.color}
            onClick={() => onChange(set.color)}
            style={{ backgroundColor: set.color }}
            className={classNames(
              'grid size-small place-items-center rounded-full text-sheet',
              color === set.color && 'ring-2 ring-ink ring-offset-2 ring-offset-sheet',
            )}
          >
            {color === set.color ? <Check /> : null}
          </button>
        ))}
      </div>
      <p className="mt-1 text-ink-3 text-note">
        {color ? '已为当前课程选择自定义颜色。' : '不选时颜色按班级自动分配；同一班级的课程会使用同一种颜色。'}
      </p>
    </fieldset>
  );
}
