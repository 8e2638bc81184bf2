/*
 * Draws three dependent selects and reports the choice as one object, which the parent holds. Each
 * select loads its own list, keyed by its level and the code of the place above it, and waits
 * while that place isn't chosen. Every change passes on all three places, so a lower one can't
 * outlast the higher one it belonged to.
 */
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { useLoad } from '#core/request/load.tsx';
import { listRegions } from '#school/client/organization-api.ts';
import type { Region, RegionLevel } from '#school/contract.ts';

/**
 * Null means not chosen yet. A place is set only together with those above it.
 */
export type ChosenRegion = { province: Region | null; city: Region | null; district: Region | null };

/** Province, city and district; each offers what lies in the one before. */
export function RegionFields({
  value: { province, city, district },
  disabled,
  onChange,
}: {
  value: ChosenRegion;
  disabled: boolean;
  onChange: (region: ChosenRegion) => void;
}) {
  // Choosing a level resets those below: a new province clears city and district, a new city
  // clears the district.
  return (
    <div className="grid gap-3 sm:grid-cols-3">
      <RegionField
        level="province"
        label="省份"
        prompt="请选择省份"
        chosen={province}
        disabled={disabled}
        onChange={(chosen) => onChange({ province: chosen, city: null, district: null })}
      />
      <RegionField
        level="city"
        label="城市"
        prompt={province ? '请选择城市' : '请先选择省份'}
        parent={province}
        chosen={city}
        disabled={disabled}
        onChange={(chosen) => onChange({ province, city: chosen, district: null })}
      />
      <RegionField
        level="district"
        label="区/县"
        prompt={city ? '请选择区/县' : '请先选择城市'}
        parent={city}
        chosen={district}
        disabled={disabled}
        onChange={(chosen) => onChange({ province, city, district: chosen })}
      />
    </div>
  );
}

function RegionField({
  level,
  label,
  prompt,
  parent,
  chosen,
  disabled,
  onChange,
}: {
  level: RegionLevel;
  label: string;
  prompt: string;
  /** What it lies in; a province lies in nothing. */
  parent?: Region | null;
  chosen: Region | null;
  disabled: boolean;
  onChange: (region: Region | null) => void;
}) {
  // Undefined and null differ here. The province field passes no parent, which gives undefined,
  // and is asked for at once; a city whose province is null has to wait.
  const isAsked = parent !== null;
  const { data } = useLoad(
    ['regions', level, parent?.code],
    (signal) => listRegions(level, parent?.code, signal),
    isAsked,
  );
  // Without a parent the list is empty, whatever data the load may still hold.
  const regions = (isAsked && data) || [];
  // City and district are disabled while they have nothing to offer; the province stays open even
  // before its list has come. A value that matches no region, as with the prompt, is reported as
  // null and so clears the choice.
  return (
    <Field label={label}>
      <Select
        value={chosen?.code ?? ''}
        disabled={disabled || (level !== 'province' && regions.length === 0)}
        onChange={({ target }) => onChange(regions.find(({ code }) => code === target.value) ?? null)}
      >
        <option value="">{prompt}</option>
        {regions.map(({ code, name }) => (
          <option key={code} value={code}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}
