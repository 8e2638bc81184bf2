/*
 * Describes the report as data and pairs its sections into columns. Each entry joins an id and a
 * heading with the component that draws the body, and the page renders them all alike, handing
 * each the same analysis. The page first filters the list and then gives what is left to arrange.
 * The order of the entries therefore decides two things: what stands above what, and which
 * sections become neighbours.
 */
import type { ComponentType, ReactNode } from 'react';
import type { AnalysisSectionId } from '../../../model/analysis-sections.ts';
import { AttentionList } from './sections/AttentionList.tsx';
import { BandFlows } from './sections/BandFlows.tsx';
import { ClassComparison, ClassStandings } from './sections/ClassTables.tsx';
import { ExamMetrics, ExamQuality, OverviewFigures } from './sections/ExamFigures.tsx';
import { ProgressScatter } from './sections/ProgressScatter.tsx';
import { ComparisonSelect, ProgressTable } from './sections/ProgressTable.tsx';
import { ScoreHistogram, ScoreSegments, TScoreHistogram } from './sections/ScoreBars.tsx';
import { ScorePanoramaMatrix } from './sections/ScorePanoramaMatrix.tsx';
import { ScoreTrend } from './sections/ScoreTrend.tsx';
import { SubjectRadar } from './sections/SubjectRadar.tsx';
import { TargetScoreSimulator } from './sections/TargetScoreSimulator.tsx';
import { TopList } from './sections/TopList.tsx';
import type { Analysis } from './use-analysis.ts';

/**
 * One shape of props for all parts: whatever a section needs has to come from the analysis.
 */
type Part = ComponentType<{ analysis: Analysis }>;

interface ReportSection {
  id: AnalysisSectionId;
  title: string;
  /**
   * A function, because some hints quote figures of the current exam; it is called on every render
   * of the page.
   */
  hint?: (analysis: Analysis) => ReactNode;
  /** The room that it needs: the page's width, that of a table, or a side column. */
  room: 'page' | 'wide' | 'side';
  Body: Part;
  Aside?: Part;
  /**
   * Left out where a section suits every view mode; the page tests only whether it is set.
   */
  isForClassesOnly?: true;
}

/** From top to bottom. */
export const REPORT_SECTIONS: readonly ReportSection[] = [
  {
    id: 'overview',
    title: '关键指标概览',
    hint: ({ viewMode }) =>
      viewMode === 'class'
        ? '以班级为观察单位，汇总当前考试与各科最新成绩。'
        : '以任课教师为观察单位，汇总当前学科覆盖的班级。',
    room: 'page',
    Body: OverviewFigures,
  },
  {
    id: 'attention',
    title: '需要关注',
    hint: () => '把统计结果转成下一步可跟进的学生名单',
    room: 'wide',
    Body: AttentionList,
  },
  {
    id: 'flow',
    title: '分数段流动图',
    hint: () => '追踪同一批学生在两场考试之间的分数段变化，点击色带查看学生名单。',
    room: 'wide',
    Body: BandFlows,
  },
  {
    id: 'target',
    title: '目标分数模拟',
    hint: ({ exam }) => `以本场满分 ${exam.fullScore} 为基准，快速估算达标人数和辅导差距`,
    room: 'side',
    Body: TargetScoreSimulator,
  },
  {
    id: 'subjectRadar',
    title: '各科雷达图',
    hint: () => '各科最新成绩快照，截止当前考试日期；并非同次联考。',
    room: 'page',
    Body: SubjectRadar,
    isForClassesOnly: true,
  },
  {
    id: 'panorama',
    title: '各科最新成绩矩阵',
    hint: () => '每行一个学生、每列一个学科；颜色越绿表示得分率越高，点击或悬停单元格查看原始分。',
    room: 'page',
    Body: ScorePanoramaMatrix,
    isForClassesOnly: true,
  },
  { id: 'metrics', title: '本场考试指标', room: 'side', Body: ExamMetrics },
  {
    id: 'bands',
    title: '分数段分布条',
    hint: ({ exam }) => `按满分 ${exam.fullScore} 等分 5 段，绿/黄/红按通过率着色`,
    room: 'wide',
    Body: ScoreSegments,
  },
  {
    id: 'distribution',
    title: '成绩分布直方图',
    hint: ({ counted, exam }) => `已计入 ${counted} 人 · 满分 ${exam.fullScore}`,
    room: 'wide',
    Body: ScoreHistogram,
  },
  {
    id: 'tScore',
    title: 'T 分数分布',
    hint: () => '样本内相对位置（均值 50、标准差 10），不代表试卷难度等值',
    room: 'wide',
    Body: TScoreHistogram,
  },
  {
    id: 'quality',
    title: '考试质量',
    hint: () => '难度/区分度/偏度/峰度等试卷质量指标',
    room: 'side',
    Body: ExamQuality,
  },
  {
    id: 'classCompare',
    title: '班级横向比较',
    // The Set counts each class name once, so three rows of two classes give 2. Rows with an empty
    // name count together as one class.
    hint: ({ scores }) => `${new Set(scores.map(({ className }) => className)).size} 个班级`,
    room: 'wide',
    Body: ClassComparison,
  },
  {
    id: 'standings',
    title: '均分位次',
    hint: () => '各班级按平均分的年级内相对位置（1 = 最高）',
    room: 'side',
    Body: ClassStandings,
  },
  { id: 'topList', title: '成绩前列', hint: () => 'Top 10 榜单', room: 'side', Body: TopList },
  {
    id: 'progress',
    title: '历史对比与变化名单',
    hint: () => '智能匹配历次考试统一档案学号，计算班级/年级位次变动与分差',
    room: 'page',
    Body: ProgressTable,
    Aside: ComparisonSelect,
  },
  {
    id: 'scatter',
    title: '进退步散点图',
    hint: ({ comparesRates }) =>
      comparesRates ? '横轴得分率变化（百分点）、纵轴名次变化' : '横轴分数变化、纵轴名次变化',
    room: 'wide',
    Body: ProgressScatter,
  },
  {
    id: 'trend',
    title: '总分趋势',
    hint: () => '不同满分时均分换算为得分率；同时展示及格率 / 优秀率',
    room: 'wide',
    Body: ScoreTrend,
  },
];

/**
 * The column of each section on a wide screen. One that needs room stands beside one that doesn't; when these are too many,
 * they stand beside each other. Whoever is left over takes both columns.
 */
export function arrange(sections: readonly Pick<ReportSection, 'id' | 'room'>[]) {
  // Keeps the order of the sections, on which the pairing by index below relies.
  const ofRoom = (room: ReportSection['room']) => sections.filter((section) => section.room === room);
  // Sections with room 'page' are in neither list, so they never enter the map and span the page.
  const [wide, side] = [ofRoom('wide'), ofRoom('side')];
  // Half of the side sections that have no wide partner move to the left column. With 1 wide and 3
  // side ones, (3 − 1) / 2 moves 1, which makes two pairs. With 2 wide and 1 side the result would
  // be negative, and slice would then count from the end, hence the 0.
  const spare = Math.max(0, Math.floor((side.length - wide.length) / 2));
  // Wide sections come first, so they get partners before any side section is put on the left.
  const left = [...wide, ...side.slice(0, spare)];
  const columns = new Map<AnalysisSectionId, 'left' | 'right'>();
  // The side sections that stay on the right, each matched with the left one at the same index.
  for (const [index, { id }] of side.slice(spare).entries()) {
    const partner = left[index];
    // The left column has run out, which happens for the last side section when the surplus is
    // odd: 0 wide and 3 side give one pair and one left over. Without an entry it takes both
    // columns.
    if (!partner) break;
    // Both of a pair are set together, so no section is put in a column without a neighbour. The
    // two can be far apart in the list; the dense flow of the page's grid lets the later one fill
    // the gap.
    columns.set(partner.id, 'left').set(id, 'right');
  }
  return columns;
}
