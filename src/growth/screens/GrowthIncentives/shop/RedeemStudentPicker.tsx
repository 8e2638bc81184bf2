/*
 * Offers the students of a class with their 星粒 in a select and reports the id that is picked; the
 * choice itself is kept by the caller and comes back as student.
 */
import { Select } from '#core/kit/Select.tsx';
import type { GrowthBalance } from '../../../contract/growth-ledger.ts';
import type { GrowthPage } from '../use-growth-page.ts';

/** For whom something is redeemed. */
export function RedeemStudentPicker({
  page: { balances, isLoading, problem },
  student,
  onChange,
}: {
  page: GrowthPage;
  student: GrowthBalance | undefined;
  onChange: (studentId: string) => void;
}) {
  // Without a student the select still gets a value, as undefined would make it uncontrolled in
  // React. It is also disabled while loading, after a failed read and for an empty class.
  return (
    <div className="flex items-center gap-3 px-5 pb-4 text-small max-md:px-4">
      <span className="shrink-0">为学生兑换</span>
      <Select
        aria-label="选择兑换学生"
        value={student?.studentId ?? ''}
        disabled={isLoading || Boolean(problem) || balances.length === 0}
        onChange={(event) => onChange(event.target.value)}
        className="w-60 max-md:min-w-0 max-md:flex-1"
      >
        {balances.map(({ studentId, fullName, beanBalance }) => (
          <option key={studentId} value={studentId}>
            {fullName} · {beanBalance} 星粒
          </option>
        ))}
      </Select>
    </div>
  );
}
