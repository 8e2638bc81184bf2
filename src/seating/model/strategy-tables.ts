/*
 * Holds the fixed tables of the seating rules: the switches and sliders with their labels, the
 * starting values of both, and the system's own constraints. The definition lists give order and
 * wording, the DEFAULT tables give values under the same keys, and each slider names the switch it
 * depends on. normalizeStrategyWeight is the one function here that works on a changing value.
 */
import type { StrategyToggles, StrategyWeights } from '#shell/preferences/model/seating-rules.ts';
import type { SeatingConstraint } from './solver-records.ts';

/**
 * Taken from StrategyToggles, so a misspelt key in these tables fails to compile. An entry left
 * out of a definition list still compiles, so a new switch has to be added there by hand.
 */
export type SeatingRuleKey = keyof StrategyToggles;

interface SeatingRuleDefinition {
  key: SeatingRuleKey;
  label: string;
  description: string;
  /** It reads the students' private profiles. */
  sensitive: boolean;
  category: 'basic' | 'advanced';
}

/** What the teacher can switch, in the order shown. The basic two choose who is seated, the others what counts. */
export const SEATING_RULE_DEFINITIONS: readonly SeatingRuleDefinition[] = [
  {
    key: 'exclude-suspended',
    label: '休学不排座',
    description: '休学学生不进入本次排座候选。',
    sensitive: false,
    category: 'basic',
  },
  {
    key: 'exclude-long-leave',
    label: '长期请假不排座',
    description: '长期请假学生不进入本次排座候选。',
    sensitive: false,
    category: 'basic',
  },
  {
    key: 'height',
    label: '身高',
    description: '按身高梯度安排前后排，避免遮挡视线。',
    sensitive: true,
    category: 'advanced',
  },
  {
    key: 'vision',
    label: '视力',
    description: '有明确前排需要的学生更靠前。',
    sensitive: true,
    category: 'advanced',
  },
  {
    key: 'gender',
    label: '性别平衡',
    description: '同桌与小组内优先男女交叉，保持性别搭配均衡。',
    sensitive: false,
    category: 'advanced',
  },
  {
    key: 'academic-performance',
    label: '成绩梯度',
    description: 'A 级优先居中，B/C 级向外围安排。',
    sensitive: false,
    category: 'advanced',
  },
  {
    key: 'rotation-fairness',
    label: '公平轮换',
    description: '在锁定座位保持不动的前提下，减少连续同座、同桌和同组。',
    sensitive: false,
    category: 'advanced',
  },
  {
    key: 'group-balance',
    label: '小组均衡',
    description: '把 A/B/C 等学业分组尽量分散到不同物理小组。',
    sensitive: false,
    category: 'advanced',
  },
  {
    key: 'peer-support',
    label: '课堂互助',
    description: '避免高话痨倾向学生相邻，促进课堂秩序。',
    sensitive: true,
    category: 'advanced',
  },
];

/**
 * Only the two rules on who is seated start switched on. Resetting the strategy copies this table,
 * so a change here also changes what a reset gives.
 */
export const DEFAULT_SEATING_RULES: Readonly<StrategyToggles> = {
  height: false,
  vision: false,
  gender: false,
  'academic-performance': false,
  'rotation-fairness': false,
  'group-balance': false,
  'peer-support': false,
  'exclude-suspended': true,
  'exclude-long-leave': true,
};

/**
 * Several weights may hang on one switch: rotation-fairness governs previousSeat, previousNeighbor
 * and previousGroup together.
 */
interface StrategyWeightDefinition {
  key: keyof StrategyWeights;
  /** The weight counts only while this is switched on. */
  toggle: SeatingRuleKey;
  label: string;
}

/** The sliders, in the order shown. */
export const STRATEGY_WEIGHT_DEFINITIONS: readonly StrategyWeightDefinition[] = [
  { key: 'previousSeat', toggle: 'rotation-fairness', label: '连续同座' },
  { key: 'previousNeighbor', toggle: 'rotation-fairness', label: '重复同桌' },
  { key: 'previousGroup', toggle: 'rotation-fairness', label: '重复小组' },
  { key: 'groupBalance', toggle: 'group-balance', label: '小组均衡' },
  { key: 'height', toggle: 'height', label: '身高梯度' },
  { key: 'vision', toggle: 'vision', label: '视力' },
  { key: 'genderBalance', toggle: 'gender', label: '性别平衡' },
  { key: 'gradePlacement', toggle: 'academic-performance', label: '成绩梯度' },
  { key: 'talking', toggle: 'peer-support', label: '课堂互助' },
];

/** From −1.5 to 1.5; a negative weight wants the opposite. */
export const DEFAULT_STRATEGY_WEIGHTS: Readonly<StrategyWeights> = {
  talking: 1,
  vision: 1.1,
  height: 0.6,
  genderBalance: 1,
  gradePlacement: 0.8,
  previousSeat: 1,
  previousNeighbor: 0.9,
  previousGroup: 0.7,
  groupBalance: 0.8,
};

/** So near to 0 a released slider means off. */
const WEIGHT_SNAP_THRESHOLD = 0.1;

/**
 * Rounds to hundredths first and compares afterwards: 0.104 becomes 0.1 and so 0, while 0.106
 * becomes 0.11 and stays. The sign is kept, NaN and infinities become 0, and no range is applied:
 * 2 stays 2.
 */
export function normalizeStrategyWeight(weight: number): number {
  const rounded = Number.isFinite(weight) ? Math.round(weight * 100) / 100 : 0;
  return Math.abs(rounded) <= WEIGHT_SNAP_THRESHOLD ? 0 : rounded;
}

/** Seed of the plan that a class is shown first. */
export const PREVIEW_SEED = 20_260_724;

/**
 * The system's constraints differ only in id and type. Each call makes a `parameters` object of
 * its own, so no two of them share one.
 */
const systemConstraint = (id: string, type: SeatingConstraint['type']): SeatingConstraint => ({
  id,
  type,
  strength: 'hard',
  weight: 0,
  parameters: {},
  enabled: true,
  source: 'system',
});

/** They stand first in every request. */
export const SYSTEM_SEATING_CONSTRAINTS: readonly SeatingConstraint[] = [
  systemConstraint('hard-seat-availability', 'seat_active'),
  systemConstraint('hard-capacity', 'capacity'),
  systemConstraint('hard-one-student-one-seat', 'one_student_one_seat'),
];
