/*
 * Holds the controls for the span of days that is counted, and the notice shown when a term can't
 * be. The switch reports a period and the panel a date; both only pass the choice up to the owner
 * of the view.
 */
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import type { BehaviorPeriod } from '../../model/behavior-periods.ts';
import type { BehaviorPage } from './use-behavior-page.ts';
import type { TermStart } from './use-term-start.ts';

/** Over which days the counts run: up to today, or to another day that is asked for in the list. */
export function BehaviorPeriodSwitch({
  period,
  term,
  onChange,
}: {
  period: BehaviorPeriod;
  /**
   * `missing` blocks the term option, while the other three periods can be chosen without a known
   * start of term.
   */
  term: TermStart;
  onChange: (period: BehaviorPeriod) => void;
}) {
  return (
    <Segmented
      ariaLabel="统计周期"
      value={period}
      onChange={onChange}
      options={[
        { value: 'DAY', label: '日' },
        { value: 'WEEK', label: '周' },
        { value: 'MONTH', label: '月' },
        { value: 'TERM', label: '本学期', unavailable: term.missing },
      ]}
    />
  );
}

export function ViewDatePanel({ page: { view, change } }: { page: BehaviorPage }) {
  return (
    <SheetPart>
      <Field label="统计截至日期" hint="日期仅调整查看范围；新登记默认今天。" className="max-w-70">
        <DateInput value={view.date} onChange={(date) => change({ date })} />
      </Field>
    </SheetPart>
  );
}

/** Why a term has no statistics. */
export function termNotice({ view, viewDays }: BehaviorPage): string | undefined {
  // A term without any days in view gets its own explanation, which goes before the general one.
  // In all other cases the term's notice is returned whatever the period, and it may be undefined.
  return view.period === 'TERM' && viewDays.length === 0 ? '开学日晚于今天，本学期暂无可统计日期。' : view.term.notice;
}
