import { useEffect } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { enrollmentYears } from '#roster/model/new-class.ts';
import type { FirstClassWizard } from './use-first-class.ts';

export function ClassroomFields({ wizard: { draft, errors, change, leaveField } }: { wizard: FirstClassWizard }) {
  // What comes next is there when she gets there.
  useEffect(() => void import('./RosterChoice.tsx').catch(() => undefined), []);
  return (
    <div className="grid max-w-120 gap-3">
      <Field label="班级名称" error={errors.className}>
        <TextInput
          autoFocus
          value={draft.className}
          placeholder={`${draft.enrollmentYear || '入学年份'}默认班级`}
          onChange={({ target }) => change({ className: target.value })}
          onBlur={() => leaveField('className')}
        />
      </Field>
      <Field label="入学年份" error={errors.enrollmentYear}>
        <Select value={draft.enrollmentYear} onChange={({ target }) => change({ enrollmentYear: target.value })}>
          <option value="" disabled hidden>
            请选择入学年份
          </option>
          {enrollmentYears.map((year) => (
            <option key={year} value={year}>
              {year} 年
            </option>
          ))}
        </Select>
      </Field>
    </div>
  );
}
