/*
 * Runs `saveCourses` against a query that is being observed, as on an open page, and decides by
 * hand when and how each request is answered. This sets the order of reads and writes, on which
 * the outcome depends.
 */
import { QueryObserver } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { queryClient } from '#core/request/query-client.ts';
import { openTab } from '#core/testing.ts';
import type { PersonalTimetableDocument } from '../../client/personal-timetable.ts';
import { blankPersonalTimetableEntry } from '../../model/personal-entry.ts';
import { ownTimetable, saveCourses } from './save-courses.ts';

const PATH = '/api/kelvo/v1/personal/timetable';
const [maths, chinese] = ['数学', '语文'].map((title) => ({ ...blankPersonalTimetableEntry('WEEKLY', ''), title }));
/**
 * Drops nothing at run time; it narrows the type, since destructuring may give undefined.
 */
const courses = [maths, chinese].filter((course) => course !== undefined);

/** A page that shows version 1 of the timetable, with one course. */
async function openTimetable() {
  const tab = openTab();
  const observer = new QueryObserver<PersonalTimetableDocument>(queryClient, ownTimetable);
  // Subscribing starts the first read, which is answered next.
  const close = observer.subscribe(() => {});
  (await tab.request(PATH)).succeed({ version: 1, entries: [maths] });
  const shown = () => observer.getCurrentResult().data?.entries.map((entry) => (entry as typeof maths)?.title);
  await vi.waitFor(() => expect(shown()).toEqual(['数学']));
  return { tab, observer, shown, close };
}

afterEach(() => {
  // The client is shared, so courses left in its cache would show up in the next test.
  queryClient.clear();
  vi.unstubAllGlobals();
});

test('a read that began before the save does not bring the old courses back', async () => {
  const { tab, observer, shown, close } = await openTimetable();
  void observer.refetch();
  // Held unanswered until the save has sent its write, so that its old list arrives late.
  const early = await tab.request(PATH);
  const saved = saveCourses(queryClient, courses);
  const write = await tab.request(PATH);
  // Neither request has been answered yet: the new courses show before the service confirms them.
  expect(shown()).toEqual(['数学', '语文']);
  early.succeed({ version: 1, entries: [maths] });
  write.succeed({ version: 2, entries: courses });
  expect(await saved).toBe('');
  expect(shown()).toEqual(['数学', '语文']);
  close();
});

test.each([
  ['the newest when another device was first', '请确认后重新保存', 2, ['历史']],
  ['the former ones without a network', '网络异常', null, ['数学']],
])('after a failed save the courses shown are %s', async (_case, message, newest, titles) => {
  const { tab, shown, close } = await openTimetable();
  const saved = saveCourses(queryClient, courses);
  const write = await tab.request(PATH);
  if (newest) write.refuse(409, 'VERSION_CONFLICT');
  else write.breakOff();
  // After a failure `saveCourses` reads again before it resolves, so this request must be answered
  // before `saved` is awaited.
  const reading = await tab.request(PATH);
  if (newest) reading.succeed({ version: newest, entries: [{ ...maths, title: '历史' }] });
  else reading.breakOff();
  expect(await saved).toContain(message);
  expect(shown()).toEqual(titles);
  close();
});
