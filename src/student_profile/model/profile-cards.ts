import { type GrowthDimensionKey, GrowthDimensions, isGrowthDimensionKey } from '#growth/model/growth-dimensions.ts';
import type { GrowthSummary, ProfileAction, RecentScore, SourceSection, StudentProfile360 } from '../contract.ts';
import type { GrowthTrendPoint } from './trend-chart.ts';

/** What each card of the student's page says: its data, or why there is none. */

export type ProfileLoadState =
  | { kind: 'loading' }
  | { kind: 'ready'; profile: StudentProfile360 }
  | { kind: 'failed'; tone: 'permission' | 'conflict' | 'error'; message: string };

export interface CardPanel {
  tone: 'empty' | 'permission' | 'conflict' | 'error';
  title: string;
  description?: string;
}

export type ProfileCardContent<Data> =
  { kind: 'ready'; data: Data } | { kind: 'state'; panel: CardPanel } | { kind: 'loading' };

const ready = <Data>(data: Data) => ({ kind: 'ready' as const, data });
const panel = (tone: CardPanel['tone'], title: string, description?: string) => ({
  kind: 'state' as const,
  panel: { tone, title, description },
});

const SECTION_STATES: Partial<Record<string, CardPanel>> = {
  EMPTY: { tone: 'empty', title: '暂无数据', description: '暂无数据，可前往来源继续记录。' },
  FORBIDDEN: { tone: 'permission', title: '无权查看', description: '无权查看：服务端未授予此来源动作。' },
  CONFLICT: { tone: 'conflict', title: '数据正在更新', description: '数据正在更新，请稍后重新读取。' },
  UNAVAILABLE: { tone: 'error', title: '来源暂不可用', description: '来源暂不可用，其他来源仍可查看。' },
};

/** null when the section's data can be shown. */
export const describeSectionState = (state: string, isAllowed: boolean): CardPanel | null =>
  SECTION_STATES[state === 'READY' && !isAllowed ? 'FORBIDDEN' : state] ?? null;

/** What a card shows when it has nothing to draw. */
export function sectionStatePanel(state: string, isAllowed: boolean, emptyTitle: string): CardPanel {
  if (state === 'EMPTY') return { tone: 'empty', title: emptyTitle };
  return describeSectionState(state, isAllowed) ?? { tone: 'error', title: '暂时无法读取' };
}

export const isAllowed = ({ allowedActions }: StudentProfile360, action: ProfileAction) =>
  allowedActions.includes(action);

/** `read` gives null when the section holds nothing for this card. */
function contentOf<Data, Shown>(
  { state, data }: SourceSection<Data>,
  mayView: boolean,
  emptyTitle: string,
  read: (data: Data) => ProfileCardContent<Shown> | null,
): ProfileCardContent<Shown> {
  if (state === 'READY' && data) return read(data) ?? panel('empty', emptyTitle);
  return { kind: 'state', panel: sectionStatePanel(state, mayView, emptyTitle) };
}

/** The same for every card, until there is a profile. */
export function whenReady<Data>(
  load: ProfileLoadState,
  read: (profile: StudentProfile360) => ProfileCardContent<Data>,
  failureTitle = '暂时无法读取',
): ProfileCardContent<Data> {
  if (load.kind === 'ready') return read(load.profile);
  return load.kind === 'failed' ? panel(load.tone, failureTitle, load.message) : load;
}

const listOrNull = <Item>(items: Item[]) => (items.length > 0 ? ready(items) : null);

// Growth

export interface DimensionScore {
  key: GrowthDimensionKey;
  label: string;
  rawValue: number;
  targetValue: number;
  targetVersion: number | null;
  normalizedScore: number;
  targetSourceLabel: string;
}

function dimensionScores({ dimensions }: GrowthSummary): DimensionScore[] | null {
  const scores = GrowthDimensions.flatMap(({ key }) => {
    const found = dimensions.find(({ dimensionKey }) => dimensionKey === key);
    if (!found) return [];
    const { label, rawValue, targetValue, targetVersion, normalizedScore, targetSource } = found;
    const targetSourceLabel = targetSource === 'CLASS' ? '班级目标' : '默认目标';
    return { key, label, rawValue, targetValue, targetVersion, normalizedScore, targetSourceLabel };
  });
  return scores.length === GrowthDimensions.length ? scores : null;
}

const mayView = (profile: StudentProfile360) => isAllowed(profile, 'PROFILE_360_VIEW');

export const fiveEducationOf = (profile: StudentProfile360): ProfileCardContent<DimensionScore[]> =>
  contentOf(profile.growth, mayView(profile), '暂无五育记录', (growth) => {
    const scores = dimensionScores(growth);
    return scores ? ready(scores) : panel('error', '五育维度不完整', '请检查成长规则的维度映射。');
  });

/** For the small figure at the top of the page. */
export const radarOf = ({ growth }: StudentProfile360): ProfileCardContent<DimensionScore[]> =>
  contentOf(growth, true, '暂无五育记录', (summary) => {
    const scores = dimensionScores(summary);
    return scores ? ready(scores) : panel('error', '五育维度不完整');
  });

export const growthTotalsOf = ({ growth }: StudentProfile360) =>
  contentOf(growth, true, '暂无成长记录', ({ growthValueBalance, beanBalance }) =>
    ready({ growthValueTotal: growthValueBalance, beanBalance }),
  );

const MOST_EVALUATIONS = 5;

export interface RecentEvaluationItem {
  id: string;
  ruleName: string;
  dimensionKey: GrowthDimensionKey | null;
  dimensionLabel: string | null;
  growthValueDelta: number;
  beanDelta: number;
  occurredAt: string;
  evaluatorName: string | null;
  reversed: boolean;
}

export const recentEvaluationsOf = (profile: StudentProfile360): ProfileCardContent<RecentEvaluationItem[]> =>
  contentOf(profile.growth, mayView(profile), '暂无点评记录', ({ recentTransactions }) =>
    listOrNull(
      recentTransactions.slice(0, MOST_EVALUATIONS).map((entry, place) => ({
        id: entry.evaluationId ?? `${entry.occurredAt}-${place}`,
        ruleName: entry.ruleName || entry.reason || '成长评价',
        dimensionKey: isGrowthDimensionKey(entry.dimensionKey) ? entry.dimensionKey : null,
        dimensionLabel: entry.dimensionLabel,
        growthValueDelta: entry.growthValueDelta,
        beanDelta: entry.beanDelta,
        occurredAt: entry.occurredAt,
        evaluatorName: entry.evaluatorName,
        reversed: entry.reversed === true,
      })),
    ),
  );

export const growthTrendOf = (profile: StudentProfile360): ProfileCardContent<GrowthTrendPoint[]> =>
  contentOf(profile.growth, mayView(profile), '暂无成长趋势', ({ monthlyTrend }) =>
    listOrNull(
      monthlyTrend.map(({ month, growthValueDelta, beanDelta, dimensions }) => ({
        monthKey: month,
        monthLabel: `${month.slice(5).replace(/^0/, '')}月`,
        growthValueDelta,
        beanDelta,
        dimensions: Object.fromEntries(dimensions.map(({ dimensionKey, value }) => [dimensionKey, value])),
      })),
    ),
  );

// Grades

export interface ExamOption {
  id: string;
  label: string;
  scores: RecentScore[];
}

/** An exam of several subjects may have been entered as one for each: what is called the same is one choice. */
export function examOptions(scores: readonly RecentScore[]): ExamOption[] {
  const labels = new Map(scores.map(({ examId, examTitle, occurredOn }) => [examId, `${examTitle} · ${occurredOn}`]));
  const options = new Map<string, ExamOption>();
  for (const score of scores) {
    const label = labels.get(score.examId) ?? '';
    const option = options.get(label) ?? { id: score.examId, label, scores: [] };
    options.set(label, option);
    option.scores.push(score);
  }
  return [...options.values()];
}

export function recentGradesOf(profile: StudentProfile360, chosenExamId: string | null) {
  const options = examOptions(profile.grades.data?.recent ?? []);
  const chosen = options.find(({ id }) => id === chosenExamId) ?? options[0];
  const content = contentOf(profile.grades, mayView(profile), '暂无成绩记录', () => listOrNull(chosen?.scores ?? []));
  return { options, chosenId: chosen?.id, content };
}

// Honours and notes

const MOST_HONOURS = 3;

export const honoursOf = ({ honors }: StudentProfile360) =>
  contentOf(honors, true, '暂无荣誉', ({ items }) => listOrNull(items.slice(0, MOST_HONOURS)));

export const noteOf = (profile: StudentProfile360) =>
  contentOf(
    profile.observations,
    isAllowed(profile, 'PROFILE_360_VIEW_OBSERVATIONS'),
    '暂无备注',
    ({ items: [latest] }) => (latest ? ready(latest) : null),
  );
