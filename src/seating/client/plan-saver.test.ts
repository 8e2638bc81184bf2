/*
 * Runs two plan savers, one for each of two teachers of a class, against a running test service,
 * to show which earlier saves count as one's own and which as a colleague's. Both are wrapped in
 * functions that sign their teacher in, may break fetch first and then send the plan. The tests
 * chain such saves and read the stored plan back through saved().
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { getSeatingPlan } from '#roster/client/seating-plan.ts';
import type { SeatPlanRecord } from '#roster/contract/seating-plan.ts';
import { buildClass, buildSeatPlan, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { createPlanSaver } from './plan-saver.ts';

type Network = 'works' | 'loses the answer' | 'is broken';
type Save = (plan: SeatPlanRecord, expectedVersion: number, network?: Network) => Promise<{ version: number }>;

const service = runTestService();
let classId: string;
let one: SeatPlanRecord;
let other: SeatPlanRecord;
let homeroom: Save;
let colleague: Save;

beforeEach(async () => {
  const { db } = service;
  const teachers = [await buildTeacher(db), await buildTeacher(db)] as const;
  const { accountId } = await buildSchool(db, { admin: teachers[1], teachers: [teachers[0]] });
  classId = await buildClass(db, accountId, teachers[0]);
  await buildStaff(db, classId, teachers[1], 'SUBJECT');
  const students = [
    await buildStudent(db, accountId, classId),
    await buildStudent(db, accountId, classId, { studentNo: '2' }),
  ];
  [one, other] = [buildSeatPlan(students), buildSeatPlan([...students].reverse())];

  [homeroom, colleague] = teachers.map((teacher): Save => {
    // One saver per teacher for the whole test: it holds the unanswered save in its closure, and a
    // new one per call would have forgotten it.
    const savePlan = createPlanSaver();
    return (plan, expectedVersion, network = 'works') => {
      signInAs(service, teacher, accountId);
      const { fetch } = globalThis;
      if (network !== 'works') {
        vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
          // The request gets through before the throw, so the service has saved although the
          // caller sees a failure. With 'is broken' nothing is sent.
          if (network === 'loses the answer') await fetch(...request);
          throw new TypeError('Failed to fetch');
        });
      }
      return savePlan({ classId, expectedVersion, plan }, new AbortController().signal);
    };
  }) as [Save, Save];
});

const saved = async () => {
  const { version, plan } = await getSeatingPlan(classId);
  return [version, plan === null ? plan : JSON.stringify(plan) === JSON.stringify(one) ? 'one' : 'other'];
};

test('a plan whose answer was lost is the same save when it is saved again', async () => {
  await expect(homeroom(one, 0, 'loses the answer')).rejects.toThrow();
  expect(await homeroom(one, 0)).toMatchObject({ version: 1, idempotentReplay: true });
  expect(await homeroom(one, 1)).toMatchObject({ version: 2 });
});

test('who goes on working after a lost answer is in no conflict with herself', async () => {
  await expect(homeroom(one, 0, 'loses the answer')).rejects.toThrow();
  // Refused at first, as the service is at version 1 by now. The saver then repeats the lost save
  // with its old key, learns version 1 from it and sends this plan on top: version 2.
  expect(await homeroom(other, 0)).toMatchObject({ version: 2 });
  expect(await saved()).toEqual([2, 'other']);
});

test.each([
  ['loses the answer', 1],
  ['is broken', 0],
] as const)('a network that %s overwrites no colleague', async (network, version) => {
  await expect(homeroom(one, 0, network)).rejects.toThrow();
  await colleague(other, version);
  const edited = { ...one, generation: { ...one.generation, seed: 7 } };
  // The changed seed makes it another plan with a key of its own. Expecting 0, it is stale against
  // 2 or 1, and repeating the first save finds no way past the colleague's plan.
  await expect(homeroom(edited, 0)).rejects.toMatchObject({ status: 409 });
  expect(await saved()).toEqual([version + 1, 'other']);
});
