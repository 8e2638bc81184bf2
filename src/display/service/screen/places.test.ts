import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';

// The display's page is plain JavaScript, served as it is.
const page = pathToFileURL(join(process.cwd(), 'site/student/display/places.js')).href;
const { noteSeen, placeAnnouncements } = await import(page);

const NOW = Date.parse('2026-09-01T08:00:00Z');
const SECOND = 1000;
const HOUR = 3_600_000;

const one = (id: string, priority = 'NORMAL', pinDurationMinutes = 0) => ({ id, priority, pinDurationMinutes });
const normal = one('normal');
const important = one('important', 'IMPORTANT', 5);
const loud = one('loud', 'SUPER');

/** What stands where, so many seconds after the screen first had all of them. */
function placed(announcements: object[], seconds: number) {
  const seen = { normal: NOW, important: NOW, loud: NOW };
  const { full, stage, foot } = placeAnnouncements(announcements, seen, NOW + seconds * SECOND);
  return [full?.id, stage?.id, foot?.id];
}

test.each([
  [[], 0, [undefined, undefined, undefined]],
  [[normal], 29, [undefined, 'normal', 'normal']],
  [[normal], 30, [undefined, 'normal', undefined]],
  [[normal, important], 0, [undefined, 'important', 'normal']],
  [[normal, important], 299, [undefined, 'important', undefined]],
  [[normal, important], 300, [undefined, 'normal', 'important']],
  [[loud, important], 59, ['loud', 'important', undefined]],
  [[loud, important], 60, [undefined, 'important', undefined]],
])('%j after %i s: %j', (announcements, seconds, places) => {
  expect(placed(announcements, seconds)).toEqual(places);
});

test.each([
  ['has just been paired', undefined, { new: NOW, known: 7, weekend: 0, old: 0 }],
  ['was on an hour ago', HOUR, { new: NOW, known: 7, weekend: 0, old: 0 }],
  ['was off over the weekend', 63 * HOUR, { new: NOW, known: 7, weekend: NOW, old: 0 }],
])('what is new on a display that %s', (_, ago, expected) => {
  const told = (id: string, hours: number) => ({ id, createdAt: new Date(NOW - hours * HOUR).toISOString() });
  const announcements = [told('new', 2), told('known', 62), told('weekend', 62), told('old', 64)];
  const lastShownAt = ago && NOW - ago;
  expect(noteSeen({ known: 7, gone: 8 }, announcements, NOW, lastShownAt)).toEqual(expected);
});
