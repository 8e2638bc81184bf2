import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { useReadableTexts } from '../page/use-readable-texts.ts';
import { useShownPlan } from '../page/use-shown-plan.ts';

/** What a plan scores, item by item. There may be a thousand, so they are drawn when asked for. */
export function ScoreDetails() {
  const { result } = useShownPlan();
  const [isOpen, setOpen] = useState(false);
  const items = result?.status === 'feasible' ? result.scoreBreakdown : undefined;
  if (!result || !items?.length) return null;
  return (
    <div className="border-line border-t print:hidden">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex w-full items-center justify-between px-5 py-3 text-left text-small transition-colors hover:bg-sunken focus-visible:-outline-offset-2 max-md:px-4"
      >
        综合评分：{result.score ?? 100}/100（查看评分明细）
        <ChevronDown aria-hidden className={classNames('transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && <ScoreItems />}
    </div>
  );
}

function ScoreItems() {
  const { result } = useShownPlan();
  const readable = useReadableTexts();
  return (
    <ul className="max-h-80 overflow-y-auto px-5 pb-3 text-small max-md:px-4">
      {result?.scoreBreakdown?.map(({ id, label, detail, weight }) => (
        <li key={id} className="flex justify-between gap-4 border-line border-t py-1.5 first:border-t-0">
          <span className="min-w-0">
            {readable(label)} · {readable(detail)}
          </span>
          <span className="shrink-0 text-ink-3">权重 {weight.toFixed(2)}</span>
        </li>
      ))}
    </ul>
  );
}

/** How many sit where, in one line. */
export function PlanFigures() {
  const { studentCount, activeSeatCount, fixedSeatCount, result } = useShownPlan();
  return (
    <p className="flex flex-wrap gap-x-4 text-note">
      <span>学生集合：{studentCount} 人</span>
      <span>有效座位：{activeSeatCount} 个</span>
      <span>固定座位：{fixedSeatCount} 个</span>
      {result && <span>方案种子：{result.seed}</span>}
    </p>
  );
}
