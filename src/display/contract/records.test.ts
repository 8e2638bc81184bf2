/*
 * Spreads the fields of each row over one good record and hands the result to a reader, so a row
 * changes just what it names. The readers answer with a repaired record or with null for all of
 * it, and the tables fix which faults get which answer. Announcements, allowances, pictures and
 * power policies each have a sample and a table of their own.
 */
import { describe, expect, test } from 'vitest';
import { normalizeAnnouncement } from './announcements.ts';
import { DEFAULT_POWER_POLICY, normalizePowerPolicy } from './power-policy.ts';
import { normalizeWatchMedia, normalizeWatchQuota } from './watch.ts';

const announcement = {
  id: 'a',
  content: '明天带圆规',
  priority: 'IMPORTANT',
  status: 'active',
  pinDurationMinutes: 30,
};

describe('an announcement', () => {
  // Only the fields that a row lists are compared. Minutes end up within 0 and 120, so 150.7 reads
  // 120 and -3 reads 0, and with priority normal the sample's 30 reads 0.
  test.each([
    [{}, { priority: 'IMPORTANT', status: 'ACTIVE', pinDurationMinutes: 30, category: 'CLASS_NOTICE', version: 1 }],
    [{ category: 'class_goal' }, { category: 'CLASS_GOAL' }],
    [{ category: 'OTHER' }, { category: 'CLASS_NOTICE' }],
    [{ pinDurationMinutes: 150.7 }, { pinDurationMinutes: 120 }],
    [{ pinDurationMinutes: -3 }, { pinDurationMinutes: 0 }],
    [{ pinDurationMinutes: 'x' }, { pinDurationMinutes: 0 }],
    [{ priority: 'normal' }, { pinDurationMinutes: 0 }],
    [
      { marquee: 'true', version: 0, expiresAt: '', imageFileId: '' },
      { marquee: false, version: 1, expiresAt: null },
    ],
    [{ version: '7' }, { version: 7, imageFileId: null }],
  ])('with %o reads %o', (fields, read) => {
    expect(normalizeAnnouncement({ ...announcement, ...fields })).toMatchObject(read);
  });

  // An unknown category falls back to CLASS_NOTICE, but one of these four costs the whole record.
  test.each([{ priority: 'URGENT' }, { status: 'PENDING' }, { id: '' }, { content: '' }])(
    'with %o is left out',
    (fields) => {
      expect(normalizeAnnouncement({ ...announcement, ...fields })).toBeNull();
    },
  );
});

/**
 * Counts of `shout` and `photo` must be numbers, while the seconds of the video may come as text:
 * '0' passes below, `used: '3'` does not.
 */
const item = { used: 3, limit: 50, unlimited: false, available: true };
const video = { enabled: true, usedSeconds: '0', reservedSeconds: 0, limitSeconds: null, remainingSeconds: null };
const quota = { deviceId: 'd', classGroupId: 'c', shout: item, photo: item, video };

// A null `remainingSeconds` is a value, but an undefined one is refused. `usedSeconds` has no such
// leave: null fails there.
test.each([
  [{}, true],
  [{ deviceId: '' }, false],
  [{ shout: { ...item, used: '3' } }, false],
  [{ shout: { ...item, limit: null } }, true],
  [{ photo: [] }, false],
  [{ video: { ...video, remainingSeconds: undefined } }, false],
  [{ video: { ...video, usedSeconds: null } }, false],
])('an allowance with %o is whole: %s', (fields, isWhole) => {
  expect(normalizeWatchQuota({ ...quota, ...fields }) !== null).toBe(isWhole);
});

const media = { id: 'm', kind: 'live_frame', contentPath: '/api/picture' };

// The path must begin with exactly one slash, because a browser reads //elsewhere.test/x as
// another host.
test.each([
  [{}, { kind: 'LIVE_FRAME', name: '大屏临时实时画面', mimeType: 'image/jpeg', byteCount: 0, durationSeconds: null }],
  [
    { byteCount: '12', durationSeconds: '' },
    { byteCount: 12, durationSeconds: null },
  ],
  [{ contentPath: '//elsewhere.test/x' }, null],
  [{ contentPath: 'https://elsewhere.test/x' }, null],
  [{ kind: 'PHOTO' }, null],
])('a picture with %o reads %o', (fields, read) => {
  const found = normalizeWatchMedia({ ...media, ...fields });
  if (read) expect(found).toMatchObject(read);
  else expect(found).toBeNull();
});

// Undefined stands for a policy refused whole, as `?.` makes it from null. Days are sorted, and
// 1440 is one past the last minute, 1439.
test.each([
  [{ shutdownWeekdays: [5, 1] }, [1, 5]],
  [{ shutdownWeekdays: [3, 1, 3] }, undefined],
  [{ shutdownWeekdays: [] }, undefined],
  [{ shutdownWeekdays: [8] }, undefined],
  [{ version: 2 }, undefined],
  [{ lockTimeMinute: 1440 }, undefined],
])('a policy with %o is shut down on %j', (fields, weekdays) => {
  expect(normalizePowerPolicy({ ...DEFAULT_POWER_POLICY, ...fields })?.shutdownWeekdays).toEqual(weekdays);
});
