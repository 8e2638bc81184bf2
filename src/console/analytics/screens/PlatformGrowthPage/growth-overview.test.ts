/*
 * Checks the pure helpers of the growth page: conversion, slices, channel names and ranking.
 * Nothing is rendered and no request is made; the inputs are small literals chosen for their edge
 * cases.
 */
import { expect, test } from 'vitest';
import { campaignRows, channelLabel, shareText } from './channel-texts.ts';
import { finalConversion } from './FunnelHighlights.tsx';
import { daySlice, withPeople } from './growth-slices.ts';
import { reachRows } from './ReachRankList.tsx';

// No steps and nobody entered both give a dash; the last row shows that the middle step is
// ignored.
test.each([
  [[], '—'],
  [[0, 0], '—'],
  [[8, 4], '50%'],
  [[3, 2, 1], '33.3%'],
])('a funnel of %o ends with %s', (users, text) => {
  expect(finalConversion(users.map((count) => ({ users: count })))).toBe(text);
});

test('a day tells its people, and that there are more', () => {
  const slice = daySlice('newUsers', { date: '2026-05-12', activeTeachers: 3, newUsers: 501 });
  expect(slice).toMatchObject({ key: 'newUsers-2026-05-12', title: '2026-05-12 · 每日新增注册', listState: 'loading' });
  // The empty displayName makes the email stand in as the primary text, and the null time is shown
  // as a dash.
  const user = { userId: 7, displayName: '', email: '139****0000', eventCount: 0, observedAt: null };
  const { list, note } = withPeople(slice, 'newUsers', { totalUsers: 501, users: [user], truncated: true });
  expect(list?.heading).toBe('当日注册用户（501）');
  expect(list?.rows).toEqual([{ key: '7', primary: '139****0000', secondary: '139****0000 · 注册时间 —', value: '—' }]);
  expect(note).toBe('新增注册按账号首次注册时间归因，不代表已完成教学空间初始化。 当前仅展示前 500 位用户。');
});

test('channels of a newer service keep its names; a touch without a campaign is named by its way', () => {
  expect([channelLabel('WECHAT', 'x'), channelLabel('NEW', '新渠道')]).toEqual(['微信', '新渠道']);
  const rows = campaignRows([{ campaign: '', channel: 'WECHAT', medium: 'social', users: 2 }]);
  expect(rows[0]?.name).toBe('微信 · social');
  expect([shareText(1, 3), shareText(0, 0)]).toEqual(['33.3%', '—']);
});

test('the five actions with most teachers are ranked, equal ones as they came', () => {
  // Names are the positions. 9, 5 and 3 teachers lead, then the two with 2 in their first order,
  // which rests on the sort being stable; 1 and 0 fall out.
  const rows = [1, 5, 2, 2, 9, 0, 3].map((teachers, index) => ({ name: `${index}`, teachers, events: 0 }));
  expect(reachRows(rows, (row) => row).map(({ name }) => name)).toEqual(['4', '1', '6', '2', '3']);
});
