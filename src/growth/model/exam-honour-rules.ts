import type { BadgeScope, BadgeTier } from '../contract/achievements.ts';

/** How a student did in one subject or over all, or how a class did there. */
export interface ExamResult {
  /** In the grade; null for a class that has none to be compared with. */
  place: number | null;
  /** Of the full score; that of a class is its average. */
  share: number;
  /** The lowest share: among the student's subjects, or among the students of a class. */
  lowest: number;
  /** How much of the grade was overtaken since the exams compared with. */
  rise: number | null;
  passing: number;
  excellent: number;
}

interface HonourFamily {
  key: string;
  scope: BadgeScope;
  label: string;
  /** The picture of its bronze badge; those of the higher tiers follow. */
  firstIcon: number;
}

export const examHonourFamilies: readonly HonourFamily[] = [
  { key: 'exam-place', scope: 'PERSONAL', label: '考试 · 名列前茅', firstIcon: 48 },
  { key: 'exam-excellent', scope: 'PERSONAL', label: '考试 · 优秀', firstIcon: 54 },
  { key: 'exam-passed', scope: 'PERSONAL', label: '考试 · 合格', firstIcon: 60 },
  { key: 'exam-progress', scope: 'PERSONAL', label: '考试 · 进步', firstIcon: 66 },
  { key: 'exam-all', scope: 'PERSONAL', label: '考试 · 全科', firstIcon: 72 },
  { key: 'exam-all', scope: 'CLASS', label: '考试 · 全员合格', firstIcon: 20 },
  { key: 'exam-class', scope: 'CLASS', label: '考试 · 班级荣誉', firstIcon: 26 },
];

export interface HonourRule {
  scope: BadgeScope;
  family: string;
  tier: BadgeTier;
  /** Judged in each subject, or over all of them, which takes at least two. */
  of: 'SUBJECT' | 'TOTAL';
  name: string;
  condition: string;
  holds: (result: ExamResult) => boolean;
}

const isAmong =
  (places: number) =>
  ({ place }: ExamResult) =>
    place !== null && place <= places;
const hasRisen =
  (share: number) =>
  ({ rise }: ExamResult) =>
    rise !== null && rise >= share;
const isExcellent = ({ share, excellent }: ExamResult) => share >= excellent;
const isPassed = (result: ExamResult) => result.share >= result.passing && !isExcellent(result);
const areAllPassed = ({ lowest, passing }: ExamResult) => lowest >= passing;

type RuleRow = [HonourRule['tier'], HonourRule['of'], name: string, condition: string, HonourRule['holds']];

const rulesOf = (scope: BadgeScope, family: string, rows: RuleRow[]): HonourRule[] =>
  rows.map(([tier, of, name, condition, holds]) => ({ scope, family, tier, of, name, condition, holds }));

/** In each subject and over all the first rule of a family that holds is honoured. */
export const examHonourRules: readonly HonourRule[] = [
  ...rulesOf('PERSONAL', 'exam-place', [
    ['LEGENDARY', 'TOTAL', '同届第一', '总分位列同届第一名', isAmong(1)],
    ['EPIC', 'TOTAL', '同届三甲', '总分进入同届前三名', isAmong(3)],
    ['PLATINUM', 'TOTAL', '同届十佳', '总分进入同届前十名', isAmong(10)],
    ['GOLD', 'SUBJECT', '单科第一', '单科位列同届第一名', isAmong(1)],
    ['SILVER', 'SUBJECT', '单科三甲', '单科进入同届前三名', isAmong(3)],
    ['BRONZE', 'SUBJECT', '单科十佳', '单科进入同届前十名', isAmong(10)],
  ]),
  ...rulesOf('PERSONAL', 'exam-excellent', [
    ['GOLD', 'TOTAL', '总分优秀', '总分达到优秀线', isExcellent],
    ['SILVER', 'SUBJECT', '单科优秀', '单科达到优秀线', isExcellent],
  ]),
  ...rulesOf('PERSONAL', 'exam-passed', [
    ['SILVER', 'TOTAL', '总分合格', '总分达到及格线', isPassed],
    ['BRONZE', 'SUBJECT', '单科合格', '单科达到及格线', isPassed],
  ]),
  ...rulesOf('PERSONAL', 'exam-progress', [
    ['LEGENDARY', 'TOTAL', '一飞冲天', '总分名次较对比基线前进了同届人数的四成以上', hasRisen(0.4)],
    ['EPIC', 'TOTAL', '突飞猛进', '总分名次较对比基线前进了同届人数的两成以上', hasRisen(0.2)],
    ['PLATINUM', 'TOTAL', '稳步攀登', '总分名次较对比基线前进了同届人数的一成以上', hasRisen(0.1)],
    ['GOLD', 'SUBJECT', '单科飞跃', '单科名次较对比基线前进了同届人数的四成以上', hasRisen(0.4)],
    ['SILVER', 'SUBJECT', '单科跃升', '单科名次较对比基线前进了同届人数的两成以上', hasRisen(0.2)],
    ['BRONZE', 'SUBJECT', '单科进步', '单科名次较对比基线前进了同届人数的一成以上', hasRisen(0.1)],
  ]),
  ...rulesOf('PERSONAL', 'exam-all', [
    ['PLATINUM', 'TOTAL', '科科优秀', '每一科都达到优秀线', ({ lowest, excellent }) => lowest >= excellent],
    ['SILVER', 'TOTAL', '科科合格', '每一科都达到及格线', areAllPassed],
  ]),
  ...rulesOf('CLASS', 'exam-all', [
    ['LEGENDARY', 'TOTAL', '总分全员合格', '全班每个人的总分都达到及格线', areAllPassed],
    ['EPIC', 'SUBJECT', '单科全员合格', '全班每个人的单科都达到及格线', areAllPassed],
  ]),
  ...rulesOf('CLASS', 'exam-class', [
    ['LEGENDARY', 'TOTAL', '同届第一班', '总分平均分位列同届各班第一', isAmong(1)],
    ['EPIC', 'TOTAL', '优秀班集体', '总分平均分达到优秀线', isExcellent],
    ['SILVER', 'TOTAL', '整体进步', '全班总分名次较对比基线平均前进了同届人数的 5% 以上', hasRisen(0.05)],
    ['PLATINUM', 'SUBJECT', '单科第一班', '单科平均分位列同届各班第一', isAmong(1)],
    ['GOLD', 'SUBJECT', '单科优秀班', '单科平均分达到优秀线', isExcellent],
    ['BRONZE', 'SUBJECT', '单科齐进步', '全班单科名次较对比基线平均前进了同届人数的 5% 以上', hasRisen(0.05)],
  ]),
];
