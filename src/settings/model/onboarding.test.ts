import { expect, test } from 'vitest';
import { newOnboardingDraft } from './onboarding.ts';

test.each([
  ['2027-01-31', '2026', '2026-2027 学年 第一学期'],
  ['2027-02-01', '2026', '2026-2027 学年 第二学期'],
  ['2027-06-30', '2026', '2026-2027 学年 第二学期'],
  ['2027-08-20', '2027', '2026-2027 学年 第二学期'], // made for September
  ['2027-09-01', '2027', '2027-2028 学年 第一学期'],
])('who begins on %s makes a class of %s, in %s', (day, enrollmentYear, semester) => {
  expect(newOnboardingDraft(new Date(`${day}T08:00`))).toMatchObject({ enrollmentYear, semester });
});
