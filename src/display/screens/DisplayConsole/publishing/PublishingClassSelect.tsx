import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { nameWithCode } from '#roster/parts/PageClassSelect.tsx';
import type { PublishingClass } from './use-publishing-class.ts';

export function PublishingClassSelect({
  publishingClass: { classes, isLoading, classId, choose },
  label,
  disabled = false,
  onChange,
}: {
  publishingClass: PublishingClass;
  /** What it is called, where several panels have one. */
  label?: string;
  disabled?: boolean;
  /** Before another class is shown. */
  onChange?: () => void;
}) {
  const none = isLoading ? '正在加载班级…' : classes.length > 0 ? '请选择班级' : '暂无可用班级';
  return (
    <Field label="班级">
      <Select
        aria-label={label}
        value={classId}
        disabled={disabled || classes.length === 0}
        onChange={({ target }) => {
          onChange?.();
          choose(target.value);
        }}
        className="w-56 max-md:w-full"
      >
        <option value="">{none}</option>
        {classes.map((record) => (
          <option key={record.id} value={record.id}>
            {nameWithCode(record)}
          </option>
        ))}
      </Select>
    </Field>
  );
}
