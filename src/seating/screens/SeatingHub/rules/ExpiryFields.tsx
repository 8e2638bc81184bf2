/*
 * Lets the user pick how long a rule or lock lasts and shows the one extra field that choice
 * needs: a date for `untilDate`, a count for `rotationsRemaining`, nothing more for other kinds.
 * It holds no state; each edit goes to `onChange` as a complete new form, and the caller passes it
 * back as `value`.
 */
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { type ExpiryForm, MOST_REMAINING } from '../../../model/rule-forms.ts';
import { NumberField } from './NumberField.tsx';

/** Until when a rule or lock holds. `choices` in the order shown. */
export function ExpiryFields({
  label,
  choices,
  value,
  onChange,
  disabled,
}: {
  label: string;
  /**
   * Partial, so a caller may leave kinds out; `value.kind` should be one of those given, or the
   * select has no option to match it.
   */
  choices: Partial<Record<ExpiryForm['kind'], string>>;
  value: ExpiryForm;
  onChange: (value: ExpiryForm) => void;
  disabled: boolean;
}) {
  // Each handler spreads `value` first, so a change of kind keeps the date and count already
  // entered: going from `untilDate` to `never` and back shows the same date again.
  return (
    <>
      <Field label={label}>
        <Select
          value={value.kind}
          disabled={disabled}
          onChange={({ target }) => onChange({ ...value, kind: target.value as ExpiryForm['kind'] })}
        >
          {Object.entries(choices).map(([kind, name]) => (
            <option key={kind} value={kind}>
              {name}
            </option>
          ))}
        </Select>
      </Field>
      {value.kind === 'untilDate' && (
        <Field label="截止日期">
          <DateInput value={value.date} disabled={disabled} onChange={(date) => onChange({ ...value, date })} />
        </Field>
      )}
      {value.kind === 'rotationsRemaining' && (
        <NumberField
          label="剩余次数"
          min={1}
          max={MOST_REMAINING}
          value={value.remaining}
          disabled={disabled}
          onChange={(remaining) => onChange({ ...value, remaining })}
        />
      )}
    </>
  );
}
