/*
 * Follows a teacher's seat snapshots between browser storage and the account, against a running
 * test service. Each test gets a new teacher, and a stubbed fetch sends requests to the service
 * with her cookie, or fails while isOffline is set. Clearing localStorage plays the move to
 * another computer, where the account is what is left. Changes go in as functions on a list, and
 * the tests compare the names that come back from either place.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildTeacher } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { runTestService } from '#service/testing.ts';
import { buildSeatingPlan } from '../model/saved-plan.ts';
import { type SeatSnapshot, withoutSnapshot, withSnapshot, withSnapshotName } from '../model/seat-snapshots.ts';
import type { SeatingResult } from '../model/solver-records.ts';
import { buildClass, buildDraft } from '../model/testing-draft.ts';
import { changeSeatSnapshots, loadAccountSnapshots, readSeatSnapshots } from './seat-snapshots.ts';

/**
 * Taken before the stub is set, which would otherwise call itself.
 */
const realFetch = globalThis.fetch;
const service = runTestService();
const classId = randomUUID();
const draft = buildDraft({
  students: buildClass(2, (index) => ({ id: `00000000-0000-4000-8000-00000000000${index}` })),
});
const plan = buildSeatingPlan(draft.input, draft.result as SeatingResult);
const snapshot = (id: string, day: number, ofClass = classId): SeatSnapshot => ({
  id,
  name: id,
  createdAt: new Date(Date.UTC(2026, 6, day)).toISOString(),
  record: { classId: ofClass, version: day, plan },
});
const names = (snapshots: SeatSnapshot[] | null) => snapshots?.map(({ name }) => name).join(' ');
const add = (one: SeatSnapshot) =>
  changeSeatSnapshots(owner, one.record.classId, (stored) => withSnapshot(stored, one, 10));

let owner: string;
let isOffline: boolean;
const goToAnotherComputer = () => window.localStorage.clear();

beforeEach(async () => {
  const teacher = await buildTeacher(service.db);
  owner = String(teacher.userId);
  isOffline = false;
  openTab();
  vi.stubGlobal('fetch', async (path: string, init: RequestInit = {}) => {
    if (isOffline) throw new TypeError('Failed to fetch');
    const headers = new Headers(init.headers);
    headers.set('Cookie', teacher.cookie);
    return realFetch(new URL(path, service.origin), { ...init, headers });
  });
});
afterEach(() => vi.unstubAllGlobals());

test('two computers that save in turn keep the snapshots of both, and those of other classes', async () => {
  const otherClass = randomUUID();
  await add(snapshot('elsewhere', 1, otherClass));
  await add(snapshot('monday', 1));
  goToAnotherComputer();
  expect(readSeatSnapshots(classId)).toEqual([]);
  // This browser's list is empty, yet monday survives: the change is applied to the list that the
  // account holds, not sent as a finished list.
  await add(snapshot('tuesday', 2));
  expect(names(await loadAccountSnapshots(owner, classId))).toBe('tuesday monday');
  expect(names(readSeatSnapshots(classId))).toBe('tuesday monday');

  await changeSeatSnapshots(owner, classId, (stored) => withSnapshotName(stored, 'monday', '开学'));
  await changeSeatSnapshots(owner, classId, (stored) => withoutSnapshot(stored, 'tuesday'));
  goToAnotherComputer();
  expect(names(await loadAccountSnapshots(owner, classId, { limit: 1 }))).toBe('开学');
  expect(names(await loadAccountSnapshots(owner, otherClass))).toBe('elsewhere');
});

test('a browser that had snapshots before the account keeps them', async () => {
  await changeSeatSnapshots(null, classId, () => [snapshot('old', 1)]);
  // The account has none, which comes back as null and leaves the browser's list alone. An empty
  // list written over it would lose 'old'.
  expect(await loadAccountSnapshots(owner, classId)).toBeNull();
  // With nothing in the account the change starts from the browser's list as it was before, so
  // 'old' goes along.
  await add(snapshot('new', 2));
  expect(names(await loadAccountSnapshots(owner, classId))).toBe('new old');
});

test('without a connection the browser remembers', async () => {
  isOffline = true;
  // Resolves even though fetch throws: the browser's copy is changed first, and a failed change of
  // the account is swallowed.
  await add(snapshot('monday', 1));
  expect(await loadAccountSnapshots(owner, classId)).toBeNull();
  expect(names(readSeatSnapshots(classId))).toBe('monday');
});
