/*
 * Draws the form for adjusting the basic dimensions, with the time of observation and the reason
 * for saving. It keeps no state: the draft lives in `edit` of usePrivateProfile, and changes go
 * back through `changeEdit`. `save` does the checking and leaves its complaint in `edit.error`,
 * which is shown above the buttons.
 */
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { ProfileDimension } from '#roster/contract/private-profile.ts';
import { dimensionHasRecord, type ObservationDraftEntry } from '../../../model/private-profile.ts';
import { SHORTEST_CM, TALLEST_CM } from '../../../model/private-profile-edit.ts';
import type { PrivateProfileAccess } from './use-private-profile.ts';

/**
 * Looked up by dimension key: the outer record lists the dimensions with fixed answers, the inner
 * one maps the stored code to its text. A key that is absent here gets the number field instead,
 * so a further dimension with codes needs an entry.
 */
const CHOICES: Partial<Record<string, Record<string, string>>> = {
  front_seat_need: { NONE: '无特殊需要', PREFER: '优先安排前排', REQUIRED: '必须安排前排' },
  talking_tendency: { LOW: '较低', MEDIUM: '一般', HIGH: '较高' },
};
/**
 * Three places are drawn however many dimensions arrive: with two, the third holds the placeholder
 * panel, and a fourth would not be drawn.
 */
const SLOTS = [0, 1, 2];

export function ObservationEditor({
  access: { edit, changeEdit, cancelEdit, save },
  dimensions,
}: {
  access: PrivateProfileAccess;
  dimensions: ProfileDimension[];
}) {
  // No edit, no form; the code below relies on `edit` being there.
  if (!edit) return null;
  // `changeEdit` merges only the top level of the edit, so the whole draft has to be handed over;
  // passing the one entry alone would lose the other dimensions.
  const changeEntry = (key: string, entry: ObservationDraftEntry) =>
    changeEdit({ draft: { ...edit.draft, [key]: entry } });
  return (
    <section aria-label="基础维度调整" className="flex flex-col gap-4 rounded-control bg-sunken p-4">
      <header>
        <h3 className="font-semibold text-ink">调整基础维度</h3>
        <p className="text-note">不记录与未知会保持明确的缺失语义，不会被当作零值。</p>
      </header>
      <div className="grid gap-4 md:grid-cols-3">
        {SLOTS.map((slot) => {
          const dimension = dimensions[slot];
          if (!dimension) return <StatusPanel key={slot} compact title="暂无记录" description="暂无画像数据。" />;
          // A dimension the draft does not know is shown as unrecorded. This is only a default for
          // drawing: it enters the draft once the teacher changes something.
          const entry = edit.draft[dimension.key] ?? { state: 'UNRECORDED', value: '' };
          return (
            <DimensionFields
              key={dimension.key}
              dimension={dimension}
              entry={entry}
              onChange={(next) => changeEntry(dimension.key, next)}
            />
          );
        })}
      </div>
      <div className="grid gap-4 md:grid-cols-3">
        <Field label="观察时间">
          <TextInput
            type="datetime-local"
            value={edit.observedAt}
            onChange={(event) => changeEdit({ observedAt: event.target.value })}
          />
        </Field>
        <Field label="保存原因" required className="md:col-span-2">
          <LimitedTextarea maxLength={500} value={edit.reason} onValueChange={(reason) => changeEdit({ reason })} />
        </Field>
      </div>
      {edit.error && (
        <p role="alert" className="text-bad text-small">
          ⚠ {edit.error}
        </p>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="secondary" onClick={cancelEdit}>
          取消
        </Button>
        <Button onClick={() => void save()}>保存更改</Button>
      </div>
    </section>
  );
}

interface DimensionFieldsProps {
  dimension: ProfileDimension;
  entry: ObservationDraftEntry;
  onChange: (entry: ObservationDraftEntry) => void;
}

/**
 * Edits one dimension as a pair of state and value. The value field appears only for the state
 * VALUE, and a dimension that already has a record cannot be set back to unrecorded.
 */
function DimensionFields({ dimension, entry, onChange }: DimensionFieldsProps) {
  const { key, label } = dimension;
  const choices = CHOICES[key];
  const valueLabel = `${label}具体值`;
  // State and value change separately, each keeping the other. Going from a typed 152.5 to unknown
  // and back therefore brings the 152.5 back. The value stays text, also from the number field,
  // whose limits guide the control but do not keep a typed number from arriving here.
  const changeValue = (value: string) => onChange({ ...entry, value });
  return (
    <div className="flex flex-col gap-2">
      <Field label={label}>
        <Select
          value={entry.state}
          onChange={(event) => onChange({ ...entry, state: event.target.value as ObservationDraftEntry['state'] })}
        >
          <option value="UNRECORDED" disabled={dimensionHasRecord(dimension)}>
            不记录
          </option>
          <option value="UNKNOWN">未知</option>
          <option value="VALUE">具体值</option>
        </Select>
      </Field>
      {entry.state === 'VALUE' &&
        (choices ? (
          <Select aria-label={valueLabel} value={entry.value} onChange={(event) => changeValue(event.target.value)}>
            <option value="">请选择</option>
            {Object.entries(choices).map(([value, text]) => (
              <option key={value} value={value}>
                {text}
              </option>
            ))}
          </Select>
        ) : (
          <TextInput
            type="number"
            inputMode="decimal"
            min={SHORTEST_CM}
            max={TALLEST_CM}
            step={0.1}
            aria-label={valueLabel}
            value={entry.value}
            onChange={(event) => changeValue(event.target.value)}
          />
        ))}
    </div>
  );
}
