/*
 * Checks that ids of students, seats and rules inside a solver's sentence give way to the names a
 * teacher knows. Several sentences come from the real conflict builders, so a change of their
 * wording shows up here too.
 */
import { expect, test } from 'vitest';
import { besideEachOther, fixedSeatMissing, twoDeskMates } from './conflicts.ts';
import { readableTexts } from './readable-texts.ts';
import { toFunctionalRoomLayout } from './room-desks.ts';
import { buildClassroomLayout } from './seat-layout.ts';
import { findStrategyPreset } from './strategy-presets.ts';

/**
 * The first id is the beginning of the second, as R1C1 is of R1C10 in the layout below: the longer
 * one must not be cut short.
 */
const students = [
  { id: '3f2a-1', displayName: '黄梓轩' },
  { id: '3f2a-12', displayName: '曹睿' },
  { id: '9b7d', displayName: '王芳' },
];
const layout = buildClassroomLayout(2, 10, { podiumSideSeats: true });
const customRules = [...(findStrategyPreset('exam')?.patch.customRules ?? [])];
const readable = readableTexts({ students, layout, customRules });

// Student ids behind a rule's id become names after its label, here `9b7d` and `3f2a-1`.
test.each([
  [
    besideEachOther('r', ['3f2a-1', '3f2a-12'], ['R1C1', 'R1C2']).reason,
    '学生黄梓轩与曹睿被安排在相邻座位，违反不相邻限制。',
  ],
  [twoDeskMates('r', '9b7d', '3f2a-1', '3f2a-12').reason, '学生王芳同时被设置为黄梓轩和曹睿的固定同桌。'],
  [fixedSeatMissing('r', '9b7d', 'R9C9', layout.layoutVersionId).reason, '固定座位 R9C9 不存在于当前布局中。'],
  ['学生 9b7d 被固定在不可用座位 R1C10。', '学生王芳被固定在不可用座位1行10列。'],
  ['座位 PODIUM-L 已不存在或不可用', '座位讲台左侧已不存在或不可用'],
  ['软约束 · preset:seating:exam:minimum-distance:9b7d:3f2a-1', '软约束 · 尽量间隔 2 格：王芳、黄梓轩'],
  [
    '软约束未满足：preset:seating:exam:staggered-rows，已计入方案评分。',
    '软约束未满足：考试座位隔行错列，已计入方案评分。',
  ],
  ['当前没有可行方案。', '当前没有可行方案。'],
])('%s', (text, expected) => {
  expect(readable(text)).toBe(expected);
});

test('seats of a functional room are named by their desk', () => {
  const inRoom = readableTexts({ students, layout: toFunctionalRoomLayout(layout) });
  expect(inRoom('座位 R1C1 不可用')).toBe('座位第 1 张桌，第 1 座不可用');
});
