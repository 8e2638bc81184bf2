import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { type RegionLevel, regionLevels } from '#school/contract.ts';
import type { RegionChoice } from './use-region-choice.ts';

const labels: Record<RegionLevel, string> = { province: '省份', city: '城市', district: '区/县' };

/** The list of provinces, of cities or of districts. It can be used once the level above it is chosen. */
export function RegionSelect({
  region,
  level,
  none,
  disabled = false,
  className,
}: {
  region: RegionChoice;
  level: RegionLevel;
  /** The text of the first option, with which nothing is chosen. */
  none: string;
  disabled?: boolean;
  className?: string;
}) {
  const above = regionLevels[regionLevels.indexOf(level) - 1];
  const options = region.options[level];
  const isOff = disabled || (above !== undefined && (!region.chosen[above] || options.length === 0));
  return (
    <Field label={labels[level]} className={className}>
      <Select
        value={region.chosen[level]}
        disabled={isOff}
        onChange={(event) => void region.chooseRegion(level, event.target.value)}
      >
        <option value="">{none}</option>
        {options.map(({ code, name }) => (
          <option key={code} value={code}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}
