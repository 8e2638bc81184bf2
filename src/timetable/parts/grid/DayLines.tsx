import type { DayPart } from '../../contract.ts';
import { dayPartLabels } from '../../model/periods.ts';

/** Where a part of the day begins. */
export function DayPartLine({ dayPart }: { dayPart: DayPart }) {
  return <p className="bg-sunken px-5 py-0.5 text-note max-md:px-4">{dayPartLabels[dayPart]}</p>;
}

/** A break with a name, between two periods. */
export function BreakLine({ label }: { label: string }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule holds no text
    <div
      role="separator"
      aria-label={label}
      className="flex items-center gap-3 px-5 py-0.5 text-note before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line max-md:px-4"
    >
      {label}
    </div>
  );
}
