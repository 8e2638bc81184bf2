/*
 * Judges the round of a rotation plan that is being previewed: figures if the solver found a
 * seating, conflicts or advice if it did not. The draft supplies both the preview and its result,
 * and the status of the result picks one of two child components. Figures compares the result
 * through useComparison, whereas Conflicts reads what the solver reported. Both pass the reported
 * texts through useReadableTexts before showing them.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { SeatingResult } from '../../../model/solver-records.ts';
import { useReadableTexts } from '../page/use-readable-texts.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useComparison } from './use-comparison.ts';

/** What the round of a rotation plan that is shown would change. */
export function RotationAnalysis({ className }: { className: string }) {
  const { rotationPreview, result } = useSeatingWorkbench().draft;
  // Both are needed: a result without a rotation preview is an ordinary proposal, which this
  // section leaves alone.
  if (!rotationPreview || !result) return null;
  const isFeasible = result.status === 'feasible';
  return (
    <section aria-label="轮换轮次预览分析" aria-live="polite" className={className}>
      <h3 className="flex items-center justify-between gap-2 font-semibold text-body text-ink">
        本轮轮换分析
        <StatusBadge tone={isFeasible ? 'success' : 'warning'}>
          {isFeasible ? `${result.score ?? 0} 分` : result.status === 'infeasible' ? '硬约束冲突' : '预算用尽'}
        </StatusBadge>
      </h3>
      <p className="text-note">基于前一已应用轮次或历史快照进行比较；此预览不计入历史。</p>
      {isFeasible ? <Figures result={result} /> : <Conflicts result={result} />}
    </section>
  );
}

function Figures({ result }: { result: SeatingResult }) {
  const { movedStudents, changedDeskMates, softSatisfied, softTotal, fairnessScore } = useComparison(result);
  // Lives in Figures, so it survives a change from one feasible round to another, but starts
  // closed again after a round with conflicts has taken its place.
  const [isOpen, setOpen] = useState(false);
  const readable = useReadableTexts();
  // The ?? replaces null and keeps zero: 0 moved students read as 0, not as a missing baseline.
  // Fairness is tested against null for the same reason, so a score of 0 still gets its unit.
  const figures = [
    ['换座人数', movedStudents ?? '暂无基准'],
    ['同桌变化', changedDeskMates ?? '暂无基准'],
    ['软规则满足', `${softSatisfied}/${softTotal}`],
    ['历史公平', fairnessScore === null ? '历史不足' : `${fairnessScore} 分`],
  ];
  // Without a breakdown the list is empty and the button to open it is left out.
  const items = result.scoreBreakdown ?? [];
  return (
    <>
      <dl className="mt-2 grid grid-cols-2 gap-x-4 gap-y-1 text-small">
        {figures.map(([label, value]) => (
          <div key={label} className="flex justify-between gap-2">
            <dt>{label}</dt>
            <dd className="text-ink">{value}</dd>
          </div>
        ))}
      </dl>
      {items.length > 0 && (
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="-ml-2.5 mt-1"
        >
          查看公平与规则评分明细
        </Button>
      )}
      {isOpen && (
        <ul className="max-h-60 overflow-y-auto text-note">
          {items.map(({ id, label, detail }) => (
            <li key={id}>
              {readable(label)} · {readable(detail)}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

function Conflicts({ result: { conflicts } }: { result: SeatingResult }) {
  const readable = useReadableTexts();
  // With no conflict to list, the way on is a larger search budget or other constraints, so advice
  // takes the place of an empty list.
  if (conflicts?.length === 0) {
    return <p className="mt-2 text-small">增加搜索预算后重新预览，或调整当前硬约束。</p>;
  }
  // The key joins code, rule and reason, since one rule may be reported more than once for
  // different reasons.
  return (
    <ul aria-label="轮换规则冲突" className="mt-2 flex flex-col gap-1.5 text-small">
      {conflicts?.map(({ code, ruleId, reason, suggestion }) => (
        <li key={`${code} ${ruleId} ${reason}`}>
          {readable(reason)}
          <span className="block text-ink-3">建议：{readable(suggestion)}</span>
        </li>
      ))}
    </ul>
  );
}
