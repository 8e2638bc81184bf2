/** Where a section of the analysis is shown: on the tab 概览, on 对比分析. */
type Focus = 'overview' | 'analysis';

/**
 * The shape of a table row. `satisfies` checks the rows against it, while `as const` keeps their
 * literal ids for AnalysisSectionId.
 */
interface Section {
  id: string;
  label: string;
  isOnByDefault: boolean;
  /**
   * A section may stand on both tabs, as attention and topList do.
   */
  shownOn: readonly Focus[];
}

// biome-ignore format: a table, one row a line
export const ANALYSIS_SECTIONS = [
  { id: 'overview', label: '关键指标概览', isOnByDefault: true, shownOn: ['overview'] },
  { id: 'attention', label: '需要关注', isOnByDefault: true, shownOn: ['overview', 'analysis'] },
  { id: 'flow', label: '分数段流动图', isOnByDefault: true, shownOn: ['analysis'] },
  { id: 'subjectRadar', label: '各科雷达图', isOnByDefault: true, shownOn: ['overview'] },
  { id: 'panorama', label: '成绩全景矩阵', isOnByDefault: true, shownOn: ['overview'] },
  { id: 'metrics', label: '核心指标', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'bands', label: '分数段分布条', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'distribution', label: '成绩分布直方图', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'quality', label: '考试质量', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'classCompare', label: '班级横向比较', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'topList', label: '成绩前列', isOnByDefault: true, shownOn: ['overview', 'analysis'] },
  { id: 'progress', label: '历史对比与进步榜', isOnByDefault: true, shownOn: ['analysis'] },
  { id: 'tScore', label: 'T 分数分布', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'standings', label: '均分位次', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'scatter', label: '进退步散点图', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'trend', label: '总分趋势', isOnByDefault: false, shownOn: ['analysis'] },
  { id: 'target', label: '目标分数模拟', isOnByDefault: true, shownOn: ['analysis'] },
] as const satisfies readonly Section[];

export type AnalysisFocus = Focus;
/** Through the eyes of a homeroom teacher, or of the teacher of one subject. */
export type AnalysisViewMode = 'class' | 'teacher';
/**
 * Drawn from the table, so a new row widens this union, and with it the keys of SectionVisibility.
 */
export type AnalysisSectionId = (typeof ANALYSIS_SECTIONS)[number]['id'];
export type SectionVisibility = Record<AnalysisSectionId, boolean>;

/**
 * Makes a new object at each call, so one caller's changes don't reach another's. The cast is
 * needed because Object.fromEntries knows its keys only as strings.
 */
export const defaultSectionVisibility = () =>
  Object.fromEntries(ANALYSIS_SECTIONS.map(({ id, isOnByDefault }) => [id, isOnByDefault])) as SectionVisibility;

/**
 * Looks at the tab alone, not at whether the section is switched on: flow is false for overview,
 * topList true for both. The cast widens the literal tuples, whose `includes` would otherwise
 * refuse the other tab's name.
 */
export const isInFocus = (id: AnalysisSectionId, focus: Focus): boolean =>
  ANALYSIS_SECTIONS.some((section) => section.id === id && (section.shownOn as readonly Focus[]).includes(focus));
