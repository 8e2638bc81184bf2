/*
 * Checks the announcement rules, and how a display is judged online and named. The functions get
 * plain values and a fixed clock, so no case depends on when the tests run.
 */
import { expect, test } from 'vitest';
import type { AnnouncementDraft } from '../contract/announcements.ts';
import { validateAnnouncementDraft } from './announcements.ts';
import { deviceDisplayName, isDeviceOnline, pairedLabel } from './displays.ts';

const draft: AnnouncementDraft = { content: '明天带圆规', marquee: true, priority: 'NORMAL' };

// Each change is spread over a valid draft, so a refusal has one cause. Outer spaces don't count:
// 1000 characters between two spaces pass, 1001 don't.
test.each([
  [{ content: 'x'.repeat(1000), expiresHours: 720 }, null],
  [{ content: ` ${'x'.repeat(1000)} ` }, null],
  [{ content: 'x'.repeat(1001) }, '公告内容不得超过 1000 个字符。'],
  [{ content: '   ' }, '请填写公告内容。'],
  [{ priority: 'URGENT' as never }, '公告优先级无效。'],
  [{ pinDurationMinutes: 5 }, '置顶时长仅适用于重要公告。'],
  [{ priority: 'IMPORTANT' as const, pinDurationMinutes: 120 }, null],
  [{ priority: 'IMPORTANT' as const, pinDurationMinutes: 121 }, '公告置顶时长无效。'],
  [{ category: 'OTHER' as never }, '公告分类无效。'],
  [{ expiresHours: 0 }, '公告有效期无效。'],
  [{ expiresHours: 721 }, '公告有效期无效。'],
])('a draft %#: %s', (change, refusal) => {
  expect(validateAnnouncementDraft({ ...draft, ...change })).toBe(refusal);
});

const NOW = Date.parse('2026-09-01T08:00:00Z');

// The limit itself is offline: 45 000 ms is too old, 44 900 isn't. A time ahead of the clock still
// counts as online.
test.each([
  [45_000, false],
  [44_900, true],
  [-5000, true],
])('seen %i ms ago, a display is online: %s', (ago, isOnline) => {
  expect(isDeviceOnline(new Date(NOW - ago).toISOString(), NOW)).toBe(isOnline);
});

test('a display that was never seen is offline', () => {
  expect([null, undefined, '', 'soon'].some((time) => isDeviceOnline(time, NOW))).toBe(false);
});

test.each([
  ['班级大屏（808 前屏）', '808 前屏'],
  ['班级大屏 (808 前屏)', '808 前屏'],
  [pairedLabel('前屏（左）'), '前屏（左）'],
  ['班级大屏（）', '班级大屏（）'],
  ['班级大屏', '设备名称未记录'],
  [' ', '设备名称未记录'],
  ['三年级二班大屏', '三年级二班大屏'],
])('%j is shown as %s', (label, name) => {
  expect(deviceDisplayName(label, 'x-a1b2c3')).toBe(`${name} · A1B2C3`);
});
