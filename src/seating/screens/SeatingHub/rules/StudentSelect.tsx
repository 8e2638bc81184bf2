import { Select } from '#core/kit/Select.tsx';
import { useStudentNames } from './use-student-names.ts';

/** One child of the class. */
export function StudentSelect({
  value,
  onChange,
  placeholder = '选择学生',
  taken,
  disabled,
  'aria-label': label,
}: {
  value: string;
  onChange: (studentId: string) => void;
  placeholder?: string;
  /** Who can't be chosen, as the other one of a pair. */
  taken?: string;
  disabled?: boolean;
  'aria-label'?: string;
}) {
  const names = useStudentNames();
  return (
    <Select aria-label={label} value={value} disabled={disabled} onChange={({ target }) => onChange(target.value)}>
      <option value="">{placeholder}</option>
      {[...names].map(([id, name]) => (
        <option key={id} value={id} disabled={id === taken}>
          {name}
        </option>
      ))}
    </Select>
  );
}
