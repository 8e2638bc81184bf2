/*
 * Holds the table of strategy presets and makes the texts that describe them. A preset is a patch
 * that names only the switches, weights and rules it cares about, to be laid over a teacher's
 * settings. Its rules carry ids with a common prefix, which tells them from the teacher's own. For
 * the summary, weights and rules are turned into the same pairs of label and number.
 */
import type { CustomSeatRule, StrategyToggles, StrategyWeights } from '#shell/preferences/model/seating-rules.ts';
import { PRESET_RULE_PREFIX } from './custom-rules.ts';
import { STRATEGY_WEIGHT_DEFINITIONS } from './strategy-tables.ts';

// Ready-made strategies: each switches a few goals on, sets weights and may bring rules of its own.

export type StrategyPresetId = 'daily-balanced' | 'rotation-first' | 'group-work' | 'exam' | 'minimum-change';

export interface StrategyPreset {
  id: StrategyPresetId;
  name: string;
  description: string;
  /**
   * A missing key and a key set to false or 0 differ: the first names nothing, the second switches
   * something off, as 'minimum-change' does with the rotation.
   */
  patch: {
    algorithmRules?: Partial<StrategyToggles>;
    algorithmWeights?: Partial<StrategyWeights>;
    customRules?: readonly CustomSeatRule[];
  };
}

/**
 * The id is how a rule of a preset is found again, for instance to change its weight, so names
 * must be unique and stay the same. The weight lies among the parameters, and the subject is the
 * class with no single ids.
 */
const presetRule = (
  name: string,
  kind: string,
  parameters: CustomSeatRule['condition']['parameters'],
): CustomSeatRule => ({
  id: `${PRESET_RULE_PREFIX}${name}`,
  subject: { kind: 'class', ids: [] },
  condition: { kind, parameters },
  strength: 'preferred',
});

/**
 * 'minimum-change' turns the rotation off and sets its three weights to 0, because they pull away
 * from the seats that its own rule wants to keep. Weights under `algorithmWeights` belong in the
 * range of the solver request, -1.5 to 1.5.
 */
export const STRATEGY_PRESETS: readonly StrategyPreset[] = [
  {
    id: 'daily-balanced',
    name: '日常均衡',
    description: '兼顾公平轮换和小组内学业分布；其他教师规则保留。',
    patch: {
      algorithmRules: { 'rotation-fairness': true, 'group-balance': true },
      algorithmWeights: { previousSeat: 0.9, previousNeighbor: 0.8, previousGroup: 0.7, groupBalance: 0.9 },
    },
  },
  {
    id: 'rotation-first',
    name: '轮换优先',
    description: '加大座位、同桌和小组轮换权重，减少连续重复。',
    patch: {
      algorithmRules: { 'rotation-fairness': true },
      algorithmWeights: { previousSeat: 1.4, previousNeighbor: 1.25, previousGroup: 1.1 },
    },
  },
  {
    id: 'group-work',
    name: '小组合作',
    description: '让不同学业层次均衡分布到各小组，方便组内互助。',
    patch: { algorithmRules: { 'group-balance': true }, algorithmWeights: { groupBalance: 1.3 } },
  },
  {
    id: 'exam',
    name: '考试排座',
    description: '尽量拉开间距并隔行错列；座位紧张时无法保证隔位。',
    patch: {
      customRules: [
        presetRule('exam:minimum-distance', 'minimum-distance', {
          minimumDistance: 2,
          metric: 'physical',
          includeDiagonals: true,
          weight: 1.2,
        }),
        presetRule('exam:staggered-rows', 'staggered-rows', { offsetAlternateRows: true, weight: 0.9 }),
      ],
    },
  },
  {
    id: 'minimum-change',
    name: '最少变更',
    description: '以当前座位为基准优先减少换座人数；其他教师规则保留。',
    patch: {
      algorithmRules: { 'rotation-fairness': false },
      algorithmWeights: { previousSeat: 0, previousNeighbor: 0, previousGroup: 0 },
      customRules: [
        presetRule('minimum-change:baseline', 'minimize-changes', {
          baseline: 'current-assignment',
          priority: 'high',
          weight: 1.5,
        }),
      ],
    },
  },
];

export const findStrategyPreset = (id: string): StrategyPreset | undefined =>
  STRATEGY_PRESETS.find((preset) => preset.id === id);

/**
 * Keyed by the kind of condition. 'minimum-distance' is not here because its label contains a
 * number from the rule.
 */
const RULE_LABELS: Readonly<Record<string, string>> = {
  'group-together': '同一成绩分组尽量安排在一起',
  'staggered-rows': '考试座位隔行错列',
  'group-rotation': '学习小组整组轮换',
  'group-leader-anchor': '小组长座位锚定',
  'minimize-changes': '优先减少学生换座',
};

export function presetRuleLabel({ condition: { kind, parameters } }: CustomSeatRule): string {
  // Only a missing or null distance is shown as 2; a 0 would be shown as 0.
  if (kind === 'minimum-distance') return `尽量间隔 ${parameters.minimumDistance ?? 2} 格`;
  return RULE_LABELS[kind] ?? '自定义座位条件';
}

/**
 * A weight without a definition is labelled with its key, so the summary never has an empty label.
 */
const weightLabel = (key: string) =>
  STRATEGY_WEIGHT_DEFINITIONS.find((definition) => definition.key === key)?.label ?? key;

/** What a preset's card says of it. A weight of 0 is not worth a word. */
export const presetSummary = ({ patch }: StrategyPreset): { label: string; value: number }[] =>
  [
    ...Object.entries(patch.algorithmWeights ?? {}).map(([key, value]) => ({ label: weightLabel(key), value })),
    ...(patch.customRules ?? []).map((rule) => {
      // Parameters can hold any kind of value, so a weight that is no number is shown as 1. For
      // 'exam' this gives 尽量间隔 2 格 with 1.2.
      const { weight } = rule.condition.parameters;
      return { label: presetRuleLabel(rule), value: typeof weight === 'number' ? weight : 1 };
    }),
  ].filter(({ value }) => value !== 0);
