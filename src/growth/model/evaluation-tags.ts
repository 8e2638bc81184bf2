/**
 * Holds the catalogue of ready-made praise and criticism, and sorts and groups rules for display.
 * Each row of the table is built by praise or improve, which fix the tone and leave the rest to
 * the row. The catalogue is a set of defaults: mergeEvaluationRuleTemplates lays the class's own
 * rules over it by code. The two functions at the end return new arrays and leave the rules they
 * are given as they were.
 */
export type EvaluationTone = 'PRAISE' | 'IMPROVE';

import type { GrowthDimensionLabel } from './growth-dimensions.ts';

/** A template of a growth rule: a class that has no rule with its code gets one at the first use. */
export interface EvaluationTag {
  /**
   * Has to be unique in the catalogue, for a class's rule is matched by it, trimmed and in lower
   * case; change one and the rules made under the old code no longer belong to the tag.
   */
  code: string;
  name: string;
  category: GrowthDimensionLabel;
  tone: EvaluationTone;
  /**
   * Below zero for IMPROVE; once the class has an active rule of this code, the rule's figure
   * holds instead.
   */
  growthValueDelta: number;
  beanDelta: number;
  /** What repeated uses amount to, in the summary of a student; several tags share one. */
  summaryTerm: string;
  icon: string;
}

/**
 * Takes the tone first and the row after it, so the table needs no tone column. One delta serves
 * for both growth value and beans: 'MORAL-01' with 2 becomes EVAL-MORAL-01 with 2 and 2.
 */
const tag =
  (tone: EvaluationTone) =>
  (code: string, name: string, category: GrowthDimensionLabel, summaryTerm: string, icon: string, delta: number) => ({
    code: `EVAL-${code}`,
    name,
    category,
    tone,
    growthValueDelta: delta,
    beanDelta: delta,
    summaryTerm,
    icon,
  });
const praise = tag('PRAISE');
/**
 * Does not turn the sign: a row has to bring its own minus, as MORAL-I1 does with -1.
 */
const improve = tag('IMPROVE');

/** In the order in which they are shown. */
// biome-ignore format: a table, one row a line
export const evaluationTemplateCatalogue: readonly EvaluationTag[] = [
  praise('MORAL-01', '诚实守信', '德', '诚实守信', 'Handshake', 2),
  praise('MORAL-02', '尊重他人', '德', '尊重他人', 'Users', 2),
  praise('MORAL-03', '遵守规则', '德', '遵守规则', 'ShieldCheck', 1),
  praise('MORAL-04', '主动担当', '德', '责任感强', 'HeartHandshake', 3),
  praise('MORAL-05', '帮助同学', '德', '乐于助人', 'HelpingHand', 2),
  praise('MORAL-06', '文明礼貌', '德', '文明礼貌', 'MessageCircleHeart', 1),
  praise('MORAL-07', '集体意识', '德', '集体意识较好', 'UsersRound', 2),
  praise('MORAL-08', '主动反思', '德', '善于反思', 'RefreshCw', 2),
  praise('ACADEMIC-01', '认真学习', '智', '学习主动', 'BookOpen', 1),
  praise('ACADEMIC-02', '积极思考', '智', '积极思考', 'Brain', 2),
  praise('ACADEMIC-03', '主动提问', '智', '主动提问', 'HelpCircle', 2),
  praise('ACADEMIC-04', '积极回答', '智', '积极回答', 'Hand', 2),
  praise('ACADEMIC-05', '作业认真', '智', '作业认真', 'PenLine', 2),
  praise('ACADEMIC-06', '主动订正', '智', '主动订正', 'RotateCcw', 2),
  praise('ACADEMIC-07', '主动预习', '智', '主动预习', 'BookMarked', 2),
  praise('ACADEMIC-08', '主动复习', '智', '主动复习', 'BookOpenCheck', 2),
  praise('ACADEMIC-09', '明显进步', '智', '进步明显', 'TrendingUp', 3),
  praise('ACADEMIC-10', '帮助同学学习', '智', '乐于助人', 'Users', 2),
  praise('PHYSICAL-01', '积极参加体育活动', '体', '热爱运动', 'Dumbbell', 2),
  praise('PHYSICAL-02', '坚持锻炼', '体', '坚持锻炼', 'Activity', 2),
  praise('PHYSICAL-03', '体育表现优秀', '体', '体育表现优秀', 'Trophy', 3),
  praise('PHYSICAL-04', '积极参加集体活动', '体', '积极参与集体活动', 'Users', 2),
  praise('PHYSICAL-05', '保持良好卫生习惯', '体', '卫生习惯良好', 'Sparkles', 1),
  praise('PHYSICAL-06', '作息规律', '体', '作息规律', 'Moon', 1),
  praise('AESTHETIC-01', '积极参与艺术活动', '美', '热爱艺术', 'Palette', 2),
  praise('AESTHETIC-02', '艺术作品优秀', '美', '艺术表现优秀', 'Award', 3),
  praise('AESTHETIC-03', '审美表现良好', '美', '审美表现良好', 'Eye', 2),
  praise('AESTHETIC-04', '积极参加文艺活动', '美', '积极参与文艺活动', 'Music', 2),
  praise('AESTHETIC-05', '主动展示作品', '美', '乐于展示', 'Presentation', 2),
  praise('LABOR-01', '主动劳动', '劳', '热爱劳动', 'Brush', 2),
  praise('LABOR-02', '认真完成值日', '劳', '认真负责', 'Brush', 2),
  praise('LABOR-03', '主动维护班级卫生', '劳', '讲究卫生', 'Sparkles', 2),
  praise('LABOR-04', '承担班级任务', '劳', '责任感强', 'ClipboardCheck', 3),
  praise('LABOR-05', '主动帮助老师', '劳', '乐于助人', 'Handshake', 2),
  praise('LABOR-06', '劳动表现优秀', '劳', '劳动表现优秀', 'Trophy', 3),
  praise('LABOR-07', '爱护公共环境', '劳', '爱护公物', 'Leaf', 2),
  improve('MORAL-I1', '上课迟到', '德', '迟到', 'AlarmClock', -1),
  improve('MORAL-I2', '课堂纪律', '德', '课堂纪律', 'BellRing', -2),
  improve('MORAL-I3', '不尊重他人', '德', '尊重他人', 'XCircle', -2),
  improve('MORAL-I4', '破坏班级秩序', '德', '班级秩序', 'TriangleAlert', -2),
  improve('ACADEMIC-I1', '作业未完成', '智', '作业完成', 'FileX', -1),
  improve('ACADEMIC-I2', '课堂走神', '智', '课堂专注', 'EyeOff', -1),
  improve('ACADEMIC-I3', '上课讲话', '智', '课堂纪律', 'MessageCircleX', -1),
  improve('PHYSICAL-I1', '不积极参加活动', '体', '参与活动', 'PersonStanding', -1),
  improve('PHYSICAL-I2', '作息不规律', '体', '作息规律', 'MoonStar', -1),
  improve('AESTHETIC-I1', '不积极参与文艺活动', '美', '参与活动', 'Music2', -1),
  improve('LABOR-I1', '不认真完成值日', '劳', '值日负责', 'Brush', -1),
  improve('LABOR-I2', '不维护班级卫生', '劳', '班级卫生', 'Trash2', -1),
];

/** From so many uses on, a tag speaks in the summary of a student. */
export const summaryTermMinUses = 2;

/**
 * The filter makes a new array, so sorting in place does not disturb the caller's. Rules with a
 * count of 0 drop out, and equal counts keep their order.
 */
export function rulesByClassUsage<Rule extends { classCount: number }>(rules: readonly Rule[]): Rule[] {
  return rules.filter(({ classCount }) => classCount > 0).sort((a, b) => b.classCount - a.classCount);
}

interface DimensionTag {
  id: string;
  label: string;
}

/** One group for each tag that has rules, and a last one for the rules of all other categories. */
export function groupRulesByEvaluationTag<Rule extends { category: string }>(
  tags: readonly DimensionTag[],
  rules: readonly Rule[],
): { tag: DimensionTag; rules: Rule[] }[] {
  // A rule belongs to a tag if its category is the tag's id; what matches none is kept here, so no
  // rule gets lost in the grouping.
  const others = rules.filter(({ category }) => !tags.some(({ id }) => id === category));
  // The first stranger names the whole last group. With no strangers that group has no rules and
  // falls to the filter below, whatever its name.
  const category = others[0]?.category ?? '';
  return [
    ...tags.map((tag) => ({ tag, rules: rules.filter((rule) => rule.category === tag.id) })),
    { tag: { id: category, label: category }, rules: others },
  ].filter((group) => group.rules.length > 0);
}
