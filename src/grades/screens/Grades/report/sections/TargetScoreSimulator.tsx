/*
 * Simulates a target for the exam: the slider sets a share of the full score, simulateTarget works
 * out the result, and the figures and the list of closest students show it. The share is local
 * state, so moving the slider changes neither the analysis nor the scores, and the choice is lost
 * when the component unmounts.
 */
import { useMemo, useState } from 'react';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { Slider } from '#core/kit/Slider.tsx';
import { formatValue } from '../../../../model/statistics/score-rows.ts';
import { simulateTarget } from '../../../../model/statistics/target.ts';
import type { Analysis } from '../use-analysis.ts';

/**
 * A share, not a percentage. It has to be a position the slider can take: from 0.6 in steps of
 * 0.05, 0.8 is the fourth step.
 */
const USUAL_RATE = 0.8;

/** How many would reach a share of the full score, and who is closest. */
export function TargetScoreSimulator({ analysis: { scores, exam } }: { analysis: Analysis }) {
  const [rate, setRate] = useState(USUAL_RATE);
  // Each slider step gives a new rate and so a new simulation, while other renders reuse the last
  // result.
  const result = useMemo(() => simulateTarget(scores, exam.fullScore, rate), [scores, exam.fullScore, rate]);
  // A rate of 0.85 reads as 85%, and rounding keeps remainders of floating point out of the text.
  // The same text is the slider's aria-valuetext, so that a screen reader says 85% and not 0.85.
  const percent = `${Math.round(rate * 100)}%`;
  return (
    <>
      <div className="border-line border-t px-5 py-3 max-md:px-4">
        <p className="flex justify-between text-small">
          目标得分率<span className="font-semibold text-ink">{percent}</span>
        </p>
        <Slider
          min={0.6}
          max={1}
          step={0.05}
          value={rate}
          aria-label="目标得分率"
          aria-valuetext={percent}
          onChange={(event) => setRate(event.target.valueAsNumber)}
        />
        <p className="flex justify-between text-ink-3 text-note">
          <span>及格 60%</span>
          <span>满分 100%</span>
        </p>
      </div>
      <div className="grid grid-cols-3 overflow-hidden border-line border-t">
        <Figure label="目标分数" value={result.target} />
        <Figure label="已达标" value={result.reached} unit={` / ${result.scored}`} />
        <Figure label="均分差距" value={formatValue(result.meanGap)} />
      </div>
      <div className="grow border-line border-t px-5 py-3 max-md:px-4">
        <h4 className="font-semibold text-ink text-small">最接近目标的学生</h4>
        {result.closest.length === 0 ? <p className="text-small">当前没有低于目标分数的正常成绩。</p> : null}
        <ul>
          {result.closest.map(({ row, gap }) => (
            <li key={row.id} className="flex min-h-7 items-center justify-between gap-3 text-small">
              <span className="kit-name text-ink">{row.fullName}</span>
              <span>
                {row.rawScore} · 还差 {gap}
              </span>
            </li>
          ))}
        </ul>
      </div>
      <p className="border-line border-t px-5 py-2.5 text-ink-3 text-note max-md:px-4">
        这是本场成绩的情景模拟，用于确定辅导目标，不会修改原始成绩。
      </p>
    </>
  );
}
