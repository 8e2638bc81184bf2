import { expect, test } from 'vitest';
import type { SectionState } from '#roster/contract/roster-overview.ts';
import type { GrowthSummary, Observation, RecentScore, StudentProfile360 } from '../contract.ts';
import { attendanceStripEndDate, toAttendanceHealthDays } from './attendance-strip.ts';
import {
  describeSectionState,
  examOptions,
  fiveEducationOf,
  growthTrendOf,
  noteOf,
  recentEvaluationsOf,
  recentGradesOf,
  whenReady,
} from './profile-cards.ts';

const section = (state: SectionState, data: unknown = null) => ({ state, data });
const profileOf = (sections: Partial<Record<keyof StudentProfile360, unknown>>, allowedActions: string[] = []) =>
  ({ studentId: 's', classGroupId: 'c', allowedActions, ...sections }) as unknown as StudentProfile360;

const growth: GrowthSummary = {
  growthValueBalance: 35,
  beanBalance: 4,
  recentTransactions: [],
  dimensions: (['LABOR', 'MORAL', 'INTELLECTUAL', 'PHYSICAL', 'AESTHETIC'] as const).map((dimensionKey) => ({
    ...{ dimensionKey, label: dimensionKey, rawValue: 30, targetValue: 40, targetVersion: 1, normalizedScore: 75 },
    targetSource: 'CLASS' as const,
  })),
  monthlyTrend: [
    { month: '2026-02', growthValueDelta: 1, beanDelta: 1, dimensions: [{ dimensionKey: 'MORAL', value: 1 }] },
    { month: '2026-10', growthValueDelta: 2, beanDelta: 0, dimensions: [] },
  ],
};
const titleOf = (content: { kind: string; panel?: { title: string } }) => content.panel?.title ?? content.kind;

test.each<[SectionState, boolean, string | undefined]>([
  ['READY', true, undefined],
  ['READY', false, '无权查看'],
  ['EMPTY', false, '暂无数据'],
  ['FORBIDDEN', true, '无权查看'],
  ['CONFLICT', true, '数据正在更新'],
  ['UNAVAILABLE', true, '来源暂不可用'],
])('a section that is %s, allowed: %s', (state, isAllowed, title) => {
  expect(describeSectionState(state, isAllowed)?.title).toBe(title);
});

test('growth is drawn in the order of the five dimensions, or says why not', () => {
  const ready = fiveEducationOf(profileOf({ growth: section('READY', growth) }));
  expect(ready.kind === 'ready' && ready.data.map(({ key }) => key)).toEqual([
    ...['MORAL', 'INTELLECTUAL', 'PHYSICAL', 'AESTHETIC', 'LABOR'],
  ]);
  const four = { ...growth, dimensions: growth.dimensions.slice(1) };
  expect(titleOf(fiveEducationOf(profileOf({ growth: section('READY', four) })))).toBe('五育维度不完整');
  expect(titleOf(fiveEducationOf(profileOf({ growth: section('READY') })))).toBe('无权查看');
  expect(titleOf(fiveEducationOf(profileOf({ growth: section('READY') }, ['PROFILE_360_VIEW'])))).toBe('暂时无法读取');
  expect(titleOf(recentEvaluationsOf(profileOf({ growth: section('READY', growth) })))).toBe('暂无点评记录');
  const trend = growthTrendOf(profileOf({ growth: section('READY', growth) }));
  expect(trend.kind === 'ready' && trend.data.map(({ monthLabel }) => monthLabel)).toEqual(['2月', '10月']);
});

const score = (examId: string, examTitle: string, subjectName: string): RecentScore => ({
  ...{ examId, examTitle, subjectName, occurredOn: '2026-11-10', scoreStatus: '正常', rawScore: 0, fullScore: 100 },
});

test('an exam entered by subject is one choice, with the scores of all', () => {
  const scores = [score('a', '期中', '语文'), score('b', '期中', '数学'), score('c', '月考', '语文')];
  expect(examOptions(scores).map(({ id, label }) => [id, label])).toEqual([
    ['a', '期中 · 2026-11-10'],
    ['c', '月考 · 2026-11-10'],
  ]);
  const profile = profileOf({ grades: section('READY', { recent: scores }) });
  const shown = (chosen: string | null) => {
    const { chosenId, content } = recentGradesOf(profile, chosen);
    return [chosenId, content.kind === 'ready' && content.data.map(({ subjectName }) => subjectName)];
  };
  expect(shown(null)).toEqual(['a', ['语文', '数学']]);
  expect(shown('c')).toEqual(['c', ['语文']]);
  expect(shown('of another student')).toEqual(['a', ['语文', '数学']]);
  expect(titleOf(recentGradesOf(profileOf({ grades: section('EMPTY') }), null).content)).toBe('暂无成绩记录');
});

test('a note is shown only to who may see observations', () => {
  const latest = { id: '1', label: '家校沟通', value: '妈妈上早班' } as Observation;
  const forbidden = { observations: section('FORBIDDEN', { total: 1, items: [latest] }) };
  expect(titleOf(noteOf(profileOf(forbidden, ['PROFILE_360_VIEW_OBSERVATIONS'])))).toBe('无权查看');
  expect(noteOf(profileOf({ observations: section('READY', { total: 1, items: [latest] }) }))).toMatchObject({
    data: latest,
  });
  expect(titleOf(noteOf(profileOf({ observations: section('READY', { total: 0, items: [] }) })))).toBe('暂无备注');
});

test('while the profile is read or has failed, every card says the same', () => {
  expect(whenReady({ kind: 'loading' }, fiveEducationOf)).toEqual({ kind: 'loading' });
  expect(whenReady({ kind: 'failed', tone: 'permission', message: '没有权限' }, fiveEducationOf)).toEqual({
    kind: 'state',
    panel: { tone: 'permission', title: '暂时无法读取', description: '没有权限' },
  });
});

test('the days of one student as those of a class of one', () => {
  const days = ['present', 'LATE', 'NO_RECORD', 'UNKNOWN'].map((status, place) => ({
    date: `2026-11-1${place}`,
    status,
  }));
  expect(toAttendanceHealthDays(days)).toMatchObject([
    { date: '2026-11-10', healthScore: 100, healthIndex: 0 },
    { date: '2026-11-11', healthScore: 70, lateCount: 1 },
    { date: '2026-11-13', healthScore: 0, absentCount: 1 },
  ]);
  expect(attendanceStripEndDate(days, '2026-11-12')).toBe('2026-11-13');
  expect(attendanceStripEndDate(days, '2026-12-01')).toBe('2026-12-01');
});
