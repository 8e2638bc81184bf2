/*
 * Renders the role field as a controlled select and passes the chosen code to the caller.
 */
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { CircleRoleCode } from '../../../contract/circles.ts';

/**
 * The Record type demands a label for each role code, and the order here is the order of the
 * options.
 */
const labels: Record<CircleRoleCode, string> = { organization_teacher: '教师', organization_admin: '管理员' };

export function RoleSelect({ value, onChange }: { value: CircleRoleCode; onChange: (code: CircleRoleCode) => void }) {
  return (
    <Field label="角色">
      <Select value={value} onChange={(event) => onChange(event.target.value as CircleRoleCode)}>
        {Object.entries(labels).map(([code, label]) => (
          <option key={code} value={code}>
            {label}
          </option>
        ))}
      </Select>
    </Field>
  );
}
