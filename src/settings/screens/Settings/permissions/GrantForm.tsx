/*
 * Draws the fields for giving or changing an office and passes each input on to the desk, keeping
 * nothing itself. Class and student live in the picker, the rest in the form object. Whether a
 * grant is being edited decides the button texts, the cancel button and whether the student can be
 * changed. Submitting either creates a grant or, in an edit, makes the desk ask for a reason
 * first.
 */
import { CadreGrantAbilities, CadreGrantRoleLabels, cadreGrantRoles } from '#class_org/contract/cadre-grants.ts';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { ClassSelect, StudentSelect } from './class-student-picker.tsx';
import { expiryChoices, withAbility, withRole } from './grant-form.ts';
import type { CadreGrantsDesk } from './use-cadre-grants.ts';

/** Who gets which office, with what it opens and for how long. */
export function GrantForm({ desk }: { desk: CadreGrantsDesk }) {
  // Controls replace the form with a new object and never alter it in place. The role goes through
  // withRole, which also resets the abilities to the defaults of that role, so ticks made before a
  // change of role are lost. The class goes through desk.chooseClass rather than the picker's
  // setter, because an edit begun in one class must not carry over into another.
  const { picker, form, setForm, isBusy, load } = desk;
  // An edit keeps its student: the update sends no student id, so a different choice here would
  // have no effect on the grant. The select is therefore disabled until the edit ends.
  const isEditing = form.edited !== null;
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would send the form itself and reload the page.
        event.preventDefault();
        // Guards against a second write while one runs, also when the form is submitted by the
        // keyboard. Only a missing class disables the button; a missing student, ability or
        // subject is answered by submit with a message.
        if (!isBusy) void desk.submit();
      }}
    >
      <div className="grid grid-cols-2 gap-3 md:grid-cols-6">
        <div className="md:col-span-3">
          <ClassSelect
            label="班级"
            classes={picker.classes}
            value={picker.selectedClassId}
            onChange={desk.chooseClass}
          />
        </div>
        <div className="md:col-span-3">
          <StudentSelect
            students={picker.students}
            value={picker.selectedStudentId}
            disabled={isEditing}
            onChange={picker.setSelectedStudentId}
          />
        </div>
        <Field label="角色" className="md:col-span-2">
          <Select
            value={form.role}
            onChange={({ target }) =>
              setForm(withRole(form, cadreGrantRoles.find((role) => role === target.value) ?? 'MONITOR'))
            }
          >
            {cadreGrantRoles.map((role) => (
              <option key={role} value={role}>
                {CadreGrantRoleLabels[role]}
              </option>
            ))}
          </Select>
        </Field>
        {form.role === 'COURSE_REP' ? (
          <Field label="学科" className="md:col-span-2">
            <Select value={form.subjectId} onChange={({ target }) => setForm({ ...form, subjectId: target.value })}>
              <option value="">选择学科</option>
              {load.data?.subjects.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </Select>
          </Field>
        ) : null}
        <Field label="有效期" className="md:col-span-2">
          <Select value={form.days} onChange={({ target }) => setForm({ ...form, days: target.value })}>
            {expiryChoices.map(({ days, label }) => (
              <option key={days} value={days}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
      </div>
      <fieldset disabled={isBusy} className="mt-3">
        <legend className="mb-1 text-small">开放能力（可自定义勾选）</legend>
        <div className="flex flex-wrap gap-x-5 gap-y-1">
          {CadreGrantAbilities.map(({ value, label }) => (
            <Checkbox
              key={value}
              checked={form.abilities.includes(value)}
              onChange={({ target }) => setForm(withAbility(form, value, target.checked))}
            >
              {label}
            </Checkbox>
          ))}
        </div>
      </fieldset>
      <div className="mt-3 flex flex-wrap items-center gap-2">
        <Button type="submit" loading={isBusy} disabled={!picker.selectedClassId}>
          {isEditing ? '保存修改' : '设置班干部'}
        </Button>
        {isEditing ? (
          <Button variant="secondary" disabled={isBusy} onClick={desk.reset}>
            取消编辑
          </Button>
        ) : null}
        <p role="status" className="text-small">
          {desk.question ? '' : desk.message}
        </p>
      </div>
      <p role="status" className="mt-2 text-small empty:hidden">
        {picker.studentsError}
      </p>
    </form>
  );
}
