import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Select } from '#core/kit/Select.tsx';

/**
 * The name with its code, or with the part before it where the code ends with the name. The code of a class keeps the name
 * of its first year: only the year in front is shown.
 */
export function nameWithCode({ name, code, type }: ClassRecord): string {
  const beforeName = code?.endsWith(`-${name}`) ? code.slice(0, -name.length - 1) : code;
  const shown = type === 'CLASS' ? /^20\d\d(?=-)/.exec(code ?? '')?.[0] : beforeName;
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
