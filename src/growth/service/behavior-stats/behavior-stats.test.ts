/*
 * Tests the behaviour statistics of a class through the HTTP endpoints of a running test service.
 * They cover versioned saving, repeated requests, input checks, the removal of students and the
 * size of a full year. Each test opens its own class, so versions start at 0 and no test depends
 * on another.
 */
import { expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, openBrowser } from '#core/service/testing.ts';
import { removeStudents } from '#roster/service/remove-students.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { forgettings } from '#start/service/areas.ts';

const service = runTestService();

/**
 * Builds a teacher with a class and returns shortcuts for its endpoint. `save` takes the version
 * and the idempotency key separately, so that a stale save and a repeated one can be told apart.
 */
async function openClass() {
  const teacher: BuiltTeacher = await buildTeacher(service.db);
  const classId = await buildClass(service.db, teacher.accountId, teacher);
  const ask = openBrowser(service.origin, teacher.cookie);
  const path = `/api/kelvo/v1/daily-work/classes/${classId}/behavior-stats`;
  const read = async () => (await ask('GET', path)).body.data;
  const save = (state: unknown, expectedVersion: number, key: string) =>
    ask('PUT', path, { state, expectedVersion }, { 'idempotency-key': key });
  return { read, save, classId, teacher };
}

test('of two teachers the second is told, and a save sent again answers what the class has by then', async () => {
  const { read, save } = await openClass();
  const { state: empty, version } = await read();
  expect([version, Object.keys(empty)]).toEqual([0, ['records', 'revoked', 'custom', 'events', 'rules', 'followups']]);
  const late = (count: unknown) => ({ ...empty, records: { '2026-09-01': { a: { 'attendance-late': count } } } });
  expect((await save(late(1), 0, 'first-save')).body.data).toEqual({ state: late(1), version: 1 });
  // A new key with version 0, while the class is already at 1: this is the second teacher, who
  // must not overwrite the first.
  expect((await save(late(9), 0, 'stale-save')).body.error.code).toBe('VERSION_CONFLICT');
  await save(late(2), 1, 'second-save');
  // The same key as the first save. Although version 0 is outdated by now, this is no conflict,
  // and the answer is the present state and not the one that was sent.
  expect((await save(late(1), 0, 'first-save')).body.data).toEqual({ state: late(2), version: 2 });
  expect(await read()).toEqual({ state: late(2), version: 2 });

  // An event without its required fields refuses the whole save. The version stays at 2, which the
  // next save relies on.
  const { body } = await save({ ...late(-1), events: [{ id: 'no event' }] }, 2, 'broken-save');
  expect(body.error.code).toBe('INVALID_INPUT');
  // Odd entries do not refuse the save but are left out: the count 1.5 goes while its student
  // stays with no counts, and `yesterday` goes because it is not a date.
  expect((await save({ ...late(1.5), revoked: { yesterday: {} } }, 2, 'odd-counts')).body.data.state).toEqual({
    ...empty,
    records: { '2026-09-01': { a: {} } },
  });
});

test('a student who is removed for good leaves the statistics, too', async () => {
  const { read, save, classId, teacher } = await openClass();
  const { db } = service;
  const [gone, stays] = [
    await buildStudent(db, teacher.accountId, classId),
    await buildStudent(db, teacher.accountId, classId),
  ];
  // `stateOf` builds the same state for any set of students, so the expected result is simply the
  // state without the removed one.
  const event = { id: 'e', behaviorId: 'talking', date: '2026-09-01', amount: 1, source: 'manual' };
  const stateOf = (...studentIds: string[]) => ({
    records: { '2026-09-01': Object.fromEntries(studentIds.map((studentId) => [studentId, { talking: 1 }])) },
    revoked: {},
    custom: [],
    events: studentIds.map((studentId) => ({ ...event, studentId, createdAt: '2026-09-01T08:00:00Z' })),
    rules: [],
    followups: [],
  });
  await save(stateOf(gone, stays), 0, 'both-students');
  await removeStudents(db, [gone], forgettings);
  // Saving made version 1 and the removal raised it to 2, so a page that was opened before cannot
  // bring the student back.
  expect(await read()).toEqual({ state: stateOf(stays), version: 2 });
});

test('the records of a whole year find room', async () => {
  const { save } = await openClass();
  const events = Array.from({ length: 12_000 }, (_, index) => ({
    id: crypto.randomUUID(),
    studentId: crypto.randomUUID(),
    behaviorId: 'talking',
    date: '2026-09-01',
    amount: 1,
    source: 'manual',
    note: `第 ${index} 次，和同桌讲话`.repeat(8),
    createdAt: '2026-09-01T08:00:00.000Z',
  }));
  const state = { records: {}, revoked: {}, custom: [], events, rules: [], followups: [] };
  // Makes sure the sample is really large. This counts characters, and the Chinese ones take three
  // bytes each in UTF-8, so the request body is larger still.
  expect(JSON.stringify(state).length).toBeGreaterThan(3_000_000);
  expect((await save(state, 0, 'whole-year')).status).toBe(200);
});
