/*
 * Lists the families of everyday badges, each with six targets and the texts shown for them. The
 * badge book walks this list by scope and pairs the tiers with targets and names by position. A
 * family's place among those of its scope also fixes its picture numbers, so inserting or moving
 * one shifts the pictures of those after it.
 */
import type { BadgeScope } from '../contract/achievements.ts';

interface BadgeFamily {
  /**
   * Unique only within a scope: growth and attendance occur in both, so a lookup needs the scope
   * too.
   */
  key: string;
  scope: BadgeScope;
  label: string;
  description: string;
  /** From bronze to legendary, as the targets. */
  names: string;
  /**
   * Ascending, one for each tier. The tuple type makes a missing or seventh target a type error,
   * which the names, being one string split at spaces, can't offer.
   */
  targets: readonly [number, number, number, number, number, number];
  unit: string;
  condition: (target: number) => string;
}

/**
 * Takes the dimension first and leaves a function of the target, as condition expects:
 * praised('德') called with 10 speaks of 10 praises for 德.
 */
const praised = (dimension: string) => (target: number) => `在「${dimension}」方面累计获得 ${target} 次表扬`;

/**
 * What is earned in everyday life. The order is that of the pictures (`scripts/pictures/badges/signs`): six for each family,
 * counted from 0 in either scope.
 */
export const badgeFamilies: readonly BadgeFamily[] = [
  {
    key: 'growth',
    scope: 'PERSONAL',
    label: '成长值',
    description: '一点一滴的努力，都长成了自己的枝叶。',
    names: '破土 抽芽 展叶 拔节 成荫 参天',
    targets: [20, 60, 150, 300, 600, 1000],
    unit: '点',
    condition: (target) => `累计获得 ${target} 点成长值`,
  },
  {
    key: 'moral',
    scope: 'PERSONAL',
    label: '德 · 思想品德',
    description: '心里装着别人，走到哪里都带着光。',
    names: '善意微光 暖心伙伴 友善使者 担当先锋 品德榜样 仁者之心',
    targets: [3, 10, 25, 50, 100, 200],
    unit: '次',
    condition: praised('德'),
  },
  {
    key: 'intellectual',
    scope: 'PERSONAL',
    label: '智 · 学业水平',
    description: '每一个认真的问题，都点亮了一盏灯。',
    names: '好奇新星 勤学少年 思考能手 学海领航 智慧先锋 智慧之光',
    targets: [3, 10, 25, 50, 100, 200],
    unit: '次',
    condition: praised('智'),
  },
  {
    key: 'physical',
    scope: 'PERSONAL',
    label: '体 · 身心健康',
    description: '跑得更远一点，跌倒了也站得起来。',
    names: '起跑时刻 活力少年 运动能手 赛场先锋 耐力之王 永不止步',
    targets: [3, 10, 20, 40, 80, 150],
    unit: '次',
    condition: praised('体'),
  },
  {
    key: 'aesthetic',
    scope: 'PERSONAL',
    label: '美 · 艺术素养',
    description: '用眼睛发现美，用双手把它留下来。',
    names: '初识色彩 妙笔生花 美的发现者 艺术新秀 舞台之光 大美无言',
    targets: [3, 10, 20, 40, 80, 150],
    unit: '次',
    condition: praised('美'),
  },
  {
    key: 'labor',
    scope: 'PERSONAL',
    label: '劳 · 劳动实践',
    description: '教室亮堂堂的，有你的一份功劳。',
    names: '小小帮手 勤劳双手 劳动能手 巧手工匠 劳动模范 匠心独运',
    targets: [3, 10, 20, 40, 80, 150],
    unit: '次',
    condition: praised('劳'),
  },
  {
    key: 'attendance',
    scope: 'PERSONAL',
    label: '准时到校',
    description: '每个清晨都准时出现，是最长久的约定。',
    names: '准时新星 守时少年 风雨无阻 百日之约 持之以恒 全勤传奇',
    targets: [5, 20, 50, 100, 200, 400],
    unit: '天',
    // This is about an unbroken row, so one long row is needed: two rows of 12 days don't reach
    // the target of 20.
    condition: (target) => `连续 ${target} 个点名日不迟到、不缺勤（请假不计，也不中断）`,
  },
  {
    key: 'weeks',
    scope: 'PERSONAL',
    label: '周周闪光',
    description: '不是偶尔的火花，而是一直燃着的火苗。',
    names: '小火苗 暖炉火 火炬手 燎原火 不夜星 长明灯',
    targets: [2, 4, 8, 12, 20, 40],
    unit: '周',
    // As the eighth personal family it has the indexes 42 to 47. The next would begin at 48, where
    // badgePicture switches to its second run of pictures.
    condition: (target) => `连续 ${target} 个教学周都获得表扬`,
  },
  {
    key: 'growth',
    scope: 'CLASS',
    label: '众木成林',
    description: '每个人长高一点，就有了一片森林。',
    names: '一片苗圃 绿意初成 小树成行 众木成林 万顷林海 万木争荣',
    targets: [500, 2000, 5000, 10000, 20000, 40000],
    unit: '点',
    condition: (target) => `全班累计获得 ${target} 点成长值`,
  },
  {
    key: 'attendance',
    scope: 'CLASS',
    label: '全员准时',
    description: '一个都不少，一个都不晚。',
    names: '同时启航 齐步向前 满员一周 同舟共济 整月满员 满员传奇',
    targets: [1, 3, 5, 10, 20, 40],
    unit: '天',
    // Shares its key with the personal family, so growthBadges adds currentProgress here too.
    condition: (target) => `全班连续 ${target} 个点名日无人迟到、缺勤（请假不计）`,
  },
  {
    key: 'dimensions',
    scope: 'CLASS',
    label: '五育并举',
    description: '德智体美劳，样样都有人闪光。',
    names: '五色初芽 五彩月历 五育同行 花开五瓣 五谷丰登 五星闪耀',
    targets: [1, 4, 10, 20, 40, 80],
    unit: '周',
    // A total, unlike the personal weeks: a week that misses a dimension doesn't undo the earlier
    // ones.
    condition: (target) => `累计有 ${target} 周，德、智、体、美、劳五方面都有同学获得表扬`,
  },
  {
    key: 'medals',
    scope: 'CLASS',
    label: '群星闪耀',
    description: '一颗星照亮自己，一群星照亮夜空。',
    names: '点点星光 星星之火 星光满屋 群星闪耀 璀璨星河 浩瀚星空',
    targets: [10, 50, 150, 300, 600, 1000],
    unit: '枚',
    condition: (target) => `全班同学共获得 ${target} 枚成长勋章`,
  },
];
