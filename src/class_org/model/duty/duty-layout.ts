import type { DutyLayout } from '../../contract/duty-roster.ts';

/** From Monday on. */
export const DUTY_WEEKDAY_LABELS = ['周一', '周二', '周三', '周四', '周五', '周六', '周日'] as const;

/** As "周一", of a weekday that counts from 1. */
export const dutyWeekdayLabel = (weekday: number) => DUTY_WEEKDAY_LABELS[weekday - 1] ?? '';

const RULES = `1. 不随地乱扔垃圾；
2. 严禁随地吐痰；
3. 个人产生的垃圾离开时自行带走处理；
4. 桌面和抽屉里都要保持整洁，不能留有垃圾；
5. 先扫后拖；
6. 小组长负责监督组内成员完成值日，晚修后负责关灯、关门、关窗、关空调和一体机；
7. 工具按指定地点摆放并要求整齐。`;

const REMARKS = `班级卫生情况会直接影响班级量化分，因为谁没完成或没按质完成值日扣分的谁负责！自己想办法把分加回来，并加罚值日一天。
标 * 为公益岗，根据班级规则与志愿动态安排。
一楼绿化公区（A栋与实验楼之间绿化带，3块）：每天晚修前值日一次，带好手套和垃圾袋。
包干区：3楼B栋与A栋之间连廊。`;

/** What a roster begins with. */
export const defaultDutyLayout = (): DutyLayout => ({
  tasks: [
    '小组长',
    '扫拖地',
    '倒垃圾',
    '擦黑板\n整理讲台',
    '擦门窗\n储物柜台',
    '扫拖内阳台',
    '扫拖外走廊',
    '摆桌椅',
    '包干区',
    '一楼绿化公区',
  ],
  rules: RULES,
  remarks: REMARKS,
  cellNotes: [1, 2, 3, 4, 5].map((weekday) => ({
    task: '摆桌椅',
    weekday,
    text: '自行摆正桌椅，\n小组长监督',
  })),
});
