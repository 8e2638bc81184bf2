import { expect, test } from 'vitest';
import { formatAssignmentTitlePrefix } from './assignments.ts';
import { validateWebhookUrl } from './notifications.ts';
import { type PreferenceKey, preferenceDefaults, preferenceKeys, validatePreference } from './preference-keys.ts';

const INVALID = undefined;
const letters = (count: number) => 'x'.repeat(count);
const numbered = (count: number) => Array.from({ length: count }, (_, index) => `第${index}项`);

const webhook = { url: 'https://open.feishu.test/hook/1', format: 'feishu', updatedAt: '2026-09-01T08:00:00Z' };
const storedWebhook = {
  ...webhook,
  attendanceResultEnabled: false,
  attendanceFields: expect.objectContaining({ length: 11 }),
  attendanceCustomText: '考勤结果已发布',
};
const memo = { enabled: true, leadMinutes: 15, digestEnabled: false, digestTime: '07:05' };
const assignments = preferenceDefaults['personal.assignments'];
const teaching = preferenceDefaults['personal.teachingPreferences'];
const classId = '6f1b1c1e-0000-4000-8000-00000000000a';
const day = { id: 'custom-1', name: '运动会', targetDate: '2026-10-20' };

const cases: [PreferenceKey, given: unknown, stored: unknown][] = [
  ['personal.appearance', { mode: 'system', extra: 1 }, { mode: 'system' }],
  ['personal.appearance', { mode: 'dark' }, INVALID],
  ['personal.appearance', ['light'], INVALID],
  ['personal.language', 'en', INVALID],
  ['personal.notifications.webhook', null, null],
  ['personal.notifications.webhook', webhook, storedWebhook],
  [
    'personal.notifications.webhook',
    {
      ...webhook,
      url: ` ${webhook.url} `,
      attendanceFields: ['late', 'nonsense', 'date', 'late'],
      attendanceResultEnabled: 1,
    },
    { ...storedWebhook, attendanceFields: ['late', 'date'] },
  ],
  ['personal.notifications.webhook', { ...webhook, attendanceFields: [] }, storedWebhook],
  ['personal.notifications.webhook', { ...webhook, format: 'dingtalk' }, INVALID],
  ['personal.notifications.webhook', { ...webhook, updatedAt: 'yesterday' }, INVALID],
  ['personal.notifications.webhook', { ...webhook, url: `https://a.test/${letters(490)}` }, INVALID],
  ['personal.notifications.teachingMemo', { ...memo, leadMinutes: '15', digestTime: ' 07:05 ' }, memo],
  [
    'personal.notifications.teachingMemo',
    { digestTime: '23:59' },
    { enabled: false, leadMinutes: 10, digestEnabled: false, digestTime: '23:59' },
  ],
  ['personal.notifications.teachingMemo', { ...memo, leadMinutes: 181 }, INVALID],
  ['personal.notifications.teachingMemo', { ...memo, digestTime: '24:00' }, INVALID],
  ['personal.notifications.teachingMemo', { enabled: true }, INVALID],
  [
    'personal.dashboard.quickActions',
    ['QUICK_REWARD', 'RANDOM_PICKER', 'QUICK_REWARD'],
    ['QUICK_REWARD', 'RANDOM_PICKER'],
  ],
  ['personal.dashboard.quickActions', [], []],
  ['personal.dashboard.quickActions', ['QUICK_REWARD', 'UNKNOWN'], INVALID],
  ['personal.dashboard.quickActions', Array(5).fill('QUICK_REWARD'), INVALID],
  ['personal.dashboard.calendarSources', ['EXAMS', 'MANUAL'], ['MANUAL', 'EXAMS']],
  ['personal.dashboard.calendarSources', ['MANUAL', 'MANUAL'], INVALID],
  ['personal.weekStartDay', 'TUESDAY', INVALID],
  ['personal.timetable.showSunday', 'true', INVALID],
  [
    'personal.subjectList',
    [{ id: 7, code: ' YUWEN ', name: '语文', shortName: ' ' }],
    [{ code: 'YUWEN', name: '语文', shortName: null }],
  ],
  [
    'personal.subjectList',
    [
      { code: 'YUWEN', name: '语文' },
      { code: '', name: '数学' },
    ],
    INVALID,
  ],
  ['personal.subjectList', [{ code: 'YUWEN', name: '语文', shortName: letters(101) }], INVALID],
  [
    'personal.orgManagedSettingsSubscriptions',
    { periods: 'ORG', other: 1 },
    { ...preferenceDefaults['personal.orgManagedSettingsSubscriptions'], periods: 'ORG' },
  ],
  ['personal.orgManagedSettingsSubscriptions', { periods: 'SCHOOL' }, INVALID],
  [
    'personal.onboardingProfile',
    { identity: 'HEAD', gradeRange: 'JUNIOR', gradeDetail: ' 初二 ' },
    { identity: null, gradeRange: 'JUNIOR', gradeDetail: '初二' },
  ],
  ['personal.onboardingProfile', { gradeDetail: 8 }, { identity: null, gradeRange: null, gradeDetail: null }],
  ['personal.onboardingProfile', { gradeDetail: letters(65) }, INVALID],
  [
    'personal.assignments',
    { ...assignments, states: assignments.states.map(({ points: _, ...state }) => state) },
    { ...assignments, states: assignments.states.map((state) => ({ ...state, points: 0 })) },
  ],
  ['personal.assignments', { ...assignments, states: assignments.states.slice(1) }, INVALID],
  [
    'personal.assignments',
    { ...assignments, states: [...assignments.states, { status: 'LATE', color: '#12345', points: 1 }] },
    INVALID,
  ],
  ['personal.assignments', { ...assignments, categories: ['练习', ' 练习'] }, INVALID],
  ['personal.assignments', { ...assignments, titlePrefix: { enabled: true } }, INVALID],
  ['personal.commonComments', ['认真', letters(500)], ['认真', letters(500)]],
  ['personal.commonComments', ['认真', ' 认真 '], INVALID],
  ['personal.commonComments', numbered(201), INVALID],
  ['personal.teachingPreferences', {}, teaching],
  [
    'personal.teachingPreferences',
    { excludeLeaveFromDenominator: false, defaultClassId: ' ' },
    { ...teaching, excludeSuspendedFromDenominator: false, excludeLongLeaveFromDenominator: false },
  ],
  [
    'personal.teachingPreferences',
    { excludeLeaveFromDenominator: false, excludeLongLeaveFromDenominator: true },
    { ...teaching, excludeSuspendedFromDenominator: false },
  ],
  [
    'personal.teachingPreferences',
    { attendanceDefaultModes: { evening: 'PREVIOUS' } },
    { ...teaching, attendanceDefaultModes: { evening: 'PREVIOUS' } },
  ],
  ['personal.teachingPreferences', { attendanceDefaultModes: { 晚自习: 'PREVIOUS' } }, INVALID],
  ['personal.teachingPreferences', { classStudentNumberLength: 7 }, INVALID],
  [
    'personal.loginSecurity',
    { rememberSession: true, autoLogoutMinutes: '30' },
    { rememberSession: true, autoLogoutMinutes: 30 },
  ],
  ['personal.loginSecurity', { rememberSession: true, autoLogoutMinutes: 45 }, INVALID],
  ['personal.loginSecurity', { rememberSession: true }, INVALID],
  ['personal.followups.tags', numbered(51), INVALID],
  ['personal.classPositions', [' 班长', '班　长'], ['班长', '班 长']],
  ['personal.classPositions', ['班长', '班长 '], INVALID],
  ['personal.classPositions', [letters(21)], INVALID],
  [
    'personal.evaluation.tags',
    [
      { id: '德', label: '品德' },
      { id: '德', label: '思想' },
    ],
    INVALID,
  ],
  ['personal.countdownEvents', [{ ...day, color: 'red' }], [day]],
  ['personal.countdownEvents', [day, day], INVALID],
  ['personal.countdownEvents', [{ ...day, targetDate: '2026-1-2' }], INVALID],
  [
    'personal.countdownPresetDates',
    { gaokao: { month: '6', day: 31, durationDays: 2 } },
    { gaokao: { month: 6, day: 31, durationDays: 2 } },
  ],
  [
    'personal.countdownPresetDates',
    { gaokao: { month: 6, day: 7, durationDays: 2 }, kaoyan: { month: 12, day: 1, durationDays: 1 } },
    INVALID,
  ],
  ['personal.countdownCard', { enabled: true, source: '' }, { enabled: true, source: null, daysOnly: false }],
  ['personal.countdownCard', { source: 'custom:' }, INVALID],
  ['personal.countdownCard', { source: 'preset:kaoyan' }, INVALID],
  ['personal.seatingRules', JSON.parse('{ "__proto__": {} }'), {}],
  ['personal.seatingRules', [], INVALID],
  ['personal.seatingSnapshots', { [classId]: [{ seats: [1] }] }, { [classId]: [{ seats: [1] }] }],
  ['personal.seatingSnapshots', { [classId.toUpperCase()]: [] }, INVALID],
  ['personal.seatingSnapshots', { [classId]: Array(11).fill({}) }, INVALID],
  ['personal.coursewareFavorites', [' a', '', 5, letters(65), ' a', 'b'], [' a', 'b']],
  ['personal.coursewareFavorites', numbered(201), INVALID],
];

test.each(cases)('%s: %j', (key, given, stored) => {
  const value = validatePreference(key, given);
  expect(value).toEqual(stored);
  // What was stored is read through the same rule again, by the browser and by the service.
  if (value !== undefined) expect(validatePreference(key, JSON.parse(JSON.stringify(value)))).toEqual(value);
});

test('every default is a valid value', () => {
  for (const key of preferenceKeys)
    expect(validatePreference(key, preferenceDefaults[key]), key).toEqual(preferenceDefaults[key]);
});

test('the address of a robot is on the open internet and holds no secrets beside its path', () => {
  const broken = '这不是一个合法的 Webhook 地址，请检查后重试。';
  const verdicts: [string, string | undefined][] = [
    ['', '请先填写 Webhook URL。'],
    ['http://a.test/hook', 'Webhook URL 必须以 https:// 开头。'],
    ['HTTPS://a.test/hook', 'Webhook URL 必须以 https:// 开头。'],
    ['https://', broken],
    ['https://localhost/hook', broken],
    ['https://user:key@a.test/hook', broken],
    ['https://@a.test/hook', broken],
    ['https://a.test:8443/hook', broken],
    ['https://a.test/hook#x', broken],
    [' https://a.test:443/hook?key=a@b ', undefined],
  ];
  for (const [address, verdict] of verdicts) expect(validateWebhookUrl(address), address).toBe(verdict);
});

test('the title of new homework begins with its day', () => {
  const wednesday = new Date(2026, 8, 9);
  expect(formatAssignmentTitlePrefix('DATE', wednesday, 2)).toBe('0909');
  expect(formatAssignmentTitlePrefix('WEEK', wednesday, 2)).toBe('第2周·周三');
  expect(formatAssignmentTitlePrefix('WEEK', wednesday)).toBe('第N周·周三');
  expect(formatAssignmentTitlePrefix('WEEK_DATE', wednesday, 2)).toBe('0909·周三');
});
