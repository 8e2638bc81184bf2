/*
 * Renders a controlled select of the resource categories and passes its remaining props on to
 * Select.
 */
import type { ComponentProps } from 'react';
import { Select } from '#core/kit/Select.tsx';
import type { CircleResourceCategory } from '../../../contract/circle-resources.ts';
import { categoryLabels } from '../../../model/resource-texts.ts';

/** With `all` it may also choose none. */
export function CategorySelect<Value extends CircleResourceCategory | ''>({
  value,
  onChange,
  all,
  ...rest
}: Omit<ComponentProps<typeof Select>, 'value' | 'onChange'> & {
  /**
   * Including '' in this type lets a caller hold "no category"; a form that needs one leaves it
   * out.
   */
  value: Value;
  onChange: (category: Value) => void;
  /**
   * Text of the option whose value is ''; without it that option is not rendered.
   */
  all?: string;
}) {
  return (
    <Select {...rest} value={value} onChange={(event) => onChange(event.target.value as Value)}>
      {all && <option value="">{all}</option>}
      {Object.entries(categoryLabels).map(([code, label]) => (
        <option key={code} value={code}>
          {label}
        </option>
      ))}
    </Select>
  );
}
