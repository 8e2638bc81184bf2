/*
 * Lays out the funnel filters in one row: two window lengths, three choices and a reset button.
 * Both kinds are drawn from the small tables below and report through one onChange with the
 * filter's name and new value. The bar keeps no state, so what it shows is what filters says.
 */
import { Button } from '#core/kit/Button.tsx';
import { FUNNEL_CHOICES, FUNNEL_WINDOWS, type FunnelChoice, type FunnelFilters } from '../../contract/funnels.ts';
import { ChoiceFilter, FilterRow, WindowFilter } from '../../parts/filters.tsx';

/**
 * The const assertion keeps the names as literal types, so filters[name] is known to be one of the
 * two day counts rather than any filter value.
 */
const windows = [
  ['entryDays', '成熟入组长度'],
  ['completionDays', '完成窗口'],
] as const;

const choices: readonly [FunnelChoice, string][] = [
  ['registrationMethod', '注册方式'],
  ['plan', '套餐'],
  ['workspaceKind', '工作区'],
];

export function FunnelFilterBar({
  filters,
  onChange,
  onReset,
}: {
  filters: FunnelFilters;
  /**
   * Windows send a number and choices send a string, hence the union; the name tells which one it
   * is.
   */
  onChange: (name: keyof FunnelFilters, value: string | number) => void;
  onReset: () => void;
}) {
  return (
    <FilterRow label="漏斗筛选">
      {windows.map(([name, label]) => (
        <WindowFilter
          key={name}
          label={label}
          days={filters[name]}
          options={FUNNEL_WINDOWS}
          onChange={(days) => onChange(name, days)}
        />
      ))}
      {choices.map(([name, label]) => (
        <ChoiceFilter
          key={name}
          label={label}
          choices={Object.entries(FUNNEL_CHOICES[name]).map(([value, text]) => ({ value, label: text }))}
          value={filters[name]}
          onChange={(value) => onChange(name, value)}
        />
      ))}
      <Button variant="ghost" onClick={onReset}>
        重置筛选
      </Button>
    </FilterRow>
  );
}
