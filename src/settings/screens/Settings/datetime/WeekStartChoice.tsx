import { Radio } from '#core/kit/Checkbox.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { WeekStartDay } from '#timetable/contract.ts';

const choices = [
  { day: 'SUNDAY', label: '周日 (Sunday)', note: '系统默认' },
  { day: 'MONDAY', label: '周一 (Monday)', note: '工作日习惯' },
] as const;

export function WeekStartChoice({
  value,
  warning,
  onChange,
}: {
  value: WeekStartDay;
  warning: string | null;
  onChange: (day: WeekStartDay) => void;
}) {
  return (
    <fieldset>
      <legend className="font-semibold text-ink">每周第一天</legend>
      <p className="mb-3 text-note">影响日历与课表的星期排列顺序及周数计算。修改后立即保存。</p>
      <div className="grid divide-line-strong divide-dashed overflow-hidden rounded-sheet border border-line max-md:divide-y md:grid-cols-2 md:divide-x">
        {choices.map(({ day, label, note }) => (
          <Radio
            key={day}
            name="week-start"
            checked={day === value}
            onChange={() => onChange(day)}
            className="min-h-16 gap-3! px-4 py-2 hover:bg-sunken"
          >
            <span className="flex-1">
              <span className="block text-ink">{label}</span>
              <span className="block text-ink-3 text-note">{note}</span>
            </span>
            {day === value ? <StatusBadge tone="success">当前</StatusBadge> : null}
          </Radio>
        ))}
      </div>
      {warning ? (
        <p role="status" className="mt-2 text-bad text-small">
          {warning}
        </p>
      ) : null}
    </fieldset>
  );
}
