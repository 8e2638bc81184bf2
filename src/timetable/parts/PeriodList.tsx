import type { CSSProperties } from 'react';
import type { PeriodDefinition } from '../contract.ts';
import { defaultPeriods, periodNameOf } from '../model/periods.ts';

/** The lesson times, for who may only look at them. */
export function PeriodList({ periods }: { periods: readonly PeriodDefinition[] }) {
  const shown = periods.length > 0 ? periods : defaultPeriods;
  return (
    <ol
      className="grid grid-cols-1 gap-x-8 md:grid-flow-col md:grid-cols-2 md:grid-rows-[repeat(var(--rows),auto)]"
      style={{ '--rows': Math.ceil(shown.length / 2) } as CSSProperties}
    >
      {shown.map(({ periodNo, startTime, endTime }) => (
        <li key={periodNo} className="flex min-h-9 items-center justify-between border-line border-b">
          <span className="text-ink">{periodNameOf(periodNo, shown)}</span>
          {startTime.slice(0, 5)}–{endTime.slice(0, 5)}
        </li>
      ))}
    </ol>
  );
}
