import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Select } from '#core/kit/Select.tsx';

/**
 * The name with its code. Where the code ends with the name, as that of a teacher's first class does, only the part
 * before it is added.
 */
export function nameWithCode({ name, code }: ClassRecord): string {
  const shown = code?.endsWith(`-${name}`) ? code.slice(0, -name.length - 1) : code;
  return shown ? `${name} · ${shown}` : name;
}

/** For pages that keep what is typed when the teacher turns to another class: the one in the top bar loads the page afresh. */
export function PageClassSelect({
  label = '选择班级',
  classes,
  current,
  nameOf = ({ name }) => name,
  disabled,
  onChange,
}: {
  label?: string;
  classes: readonly ClassRecord[];
  current: ClassRecord | undefined;
  nameOf?: (record: ClassRecord) => string;
  disabled?: boolean;
  onChange: (classId: string) => void;
}) {
  if (classes.length === 0) return null;
  return (
    <Select
      aria-label={label}
      title={label}
      value={current?.id ?? ''}
      disabled={disabled}
      onChange={(event) => onChange(event.target.value)}
      fitted
      className="max-w-64"
    >
      {!current && <option value="">请选择班级</option>}
      {classes.map((record) => (
        <option key={record.id} value={record.id}>
          {nameOf(record)}
        </option>
      ))}
    </Select>
  );
}
