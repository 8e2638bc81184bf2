/*
 * Shows a student's gender as a coloured symbol that screen readers hear as its label, or nothing
 * where `genderMark` finds no mark.
 */
import { classNames } from '#core/kit/class-names.ts';
import { genderMark } from '../model/student-labels.ts';

export function GenderMark({ gender }: { gender: string | null | undefined }) {
  const mark = genderMark(gender);
  if (!mark) return null;
  return (
    <span
      role="img"
      aria-label={mark.label}
      className={classNames('font-normal', mark.value === 'MALE' ? 'text-chart-3' : 'text-chart-4')}
    >
      {mark.symbol}
    </span>
  );
}
