import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import type { BehaviorPage } from './use-behavior-page.ts';

/** Over which days the counts run: up to today, or to another day that is asked for below. */
export function BehaviorPeriodSwitch({
  page: { view, change, term },
  isDateOpen,
  onDateToggle,
}: {
  page: BehaviorPage;
  isDateOpen: boolean;
  onDateToggle: () => void;
}) {
  return (
    <>
      {view.period !== 'TERM' && (
        <Button variant="ghost" aria-expanded={isDateOpen} onClick={onDateToggle}>
          {isDateOpen ? '收起日期' : `查看日期 · ${view.date}`}
        </Button>
      )}
      <Segmented
        ariaLabel="统计周期"
        value={view.period}
        onChange={(period) => change({ period })}
        options={[
          { value: 'DAY', label: '日' },
          { value: 'WEEK', label: '周' },
          { value: 'MONTH', label: '月' },
          { value: 'TERM', label: '本学期', unavailable: term.missing },
        ]}
      />
    </>
  );
}

export function ViewDatePanel({ page: { view, change } }: { page: BehaviorPage }) {
  if (view.period === 'TERM') return null;
  return (
    <SheetPart>
      <Field label="统计截至日期" hint="日期仅调整查看范围；新登记默认今天。" className="max-w-70">
        <DateInput value={view.date} onChange={(date) => change({ date })} />
      </Field>
    </SheetPart>
  );
}

/** Why a term has no statistics. */
export function termNotice({ view, viewDays, term }: BehaviorPage): string | undefined {
  return view.period === 'TERM' && viewDays.length === 0 ? '开学日晚于今天，本学期暂无可统计日期。' : term.notice;
}
