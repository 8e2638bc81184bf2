/*
 * Shows how students moved between score bands from the earlier exam to this one. Both score lists
 * are turned into flows, BandFlowDiagram draws them, and the flow picked there is broken down by
 * FlowStudents below. The pick is kept in the shared analysis as a key and not as an object, so it
 * outlives a recomputation of the flows.
 */
import { useMemo } from 'react';
import { computeBandFlows, flowKey } from '../../../../model/statistics/score-progress.ts';
import type { Analysis } from '../use-analysis.ts';
import { BandFlowDiagram, FlowStudents } from './BandFlowDiagram.tsx';

export function BandFlows({ analysis }: { analysis: Analysis }) {
  const { exam, previousExam, scores, previousScores, previousError, selectedFlow, selectFlow } = analysis;
  const previousFull = previousExam?.fullScore ?? exam.fullScore;
  const flows = useMemo(
    () => (previousScores ? computeBandFlows(scores, previousScores, exam.fullScore, previousFull) : []),
    [scores, previousScores, exam.fullScore, previousFull],
  );
  // A key that matches none of the present flows gives undefined, and then no student list is
  // shown.
  const selected = flows.find((flow) => flowKey(flow) === selectedFlow);
  const name = ({ title, occurredOn, fullScore }: typeof exam) => `${title}（${occurredOn}，满分 ${fullScore}）`;
  return (
    <>
      <p className="px-5 pb-2 text-small max-md:px-4">
        {previousExam ? `${name(previousExam)}→ ${name(exam)}` : '暂无更早的同学科考试'} · 分数段按各次满分计算。
        {previousError ? '对比读取失败，请重试。' : null}
      </p>
      <BandFlowDiagram flows={flows} selected={selected} onSelect={(flow) => selectFlow(flowKey(flow))} />
      {selected ? <FlowStudents analysis={analysis} flow={selected} onClose={() => selectFlow('')} /> : null}
    </>
  );
}
