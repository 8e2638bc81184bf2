/*
 * Draws the two inputs for a new class without keeping their values: the parent owns the draft and
 * the errors. Each edit reports only the field that changed, and the parent must merge it and pass
 * the draft back, or the input stays as it was.
 */
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { enrollmentYears } from '../model/new-class.ts';

/**
 * The year is text because a select yields text; it is empty until one is chosen. With “2026”
 * chosen, the name's placeholder reads “2026默认班级”.
 */
interface NewClass {
  className: string;
  enrollmentYear: string;
}

/** What every new class is asked for: its name, and when its pupils came. */
export function NewClassFields({
  draft: { className, enrollmentYear },
  errors,
  autoFocus,
  onChange,
  onLeaveName,
}: {
  draft: NewClass;
  errors: Partial<Record<string, string>>;
  autoFocus?: boolean;
  onChange: (part: Partial<NewClass>) => void;
  onLeaveName: () => void;
}) {
  return (
    <>
      <Field label="班级名称" error={errors.className}>
        <TextInput
          autoFocus={autoFocus}
          value={className}
          placeholder={`${enrollmentYear || '入学年份'}默认班级`}
          onChange={({ target }) => onChange({ className: target.value })}
          onBlur={onLeaveName}
        />
      </Field>
      <Field label="入学年份" error={errors.enrollmentYear}>
        <Select value={enrollmentYear} onChange={({ target }) => onChange({ enrollmentYear: target.value })}>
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
    </>
  );
}
