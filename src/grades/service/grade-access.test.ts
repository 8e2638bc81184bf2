import { expect, test, vi } from 'vitest';
import { createSession, SESSION_COOKIE } from '#core/service/sessions.ts';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { grants } from '#service/tables.ts';
import { runTestService } from '#service/testing.ts';
import { getGradesContext, listExams } from '../client/exams.ts';
import {
  confirmGradeAccess,
  getGradeAccessStatus,
  setGradeAccessToken,
  unlockGradeAccess,
} from '../client/grade-access.ts';
import { getStudentScoreHistory, listExamScores } from '../client/scores.ts';
import { buildExam } from './testing.ts';

vi.mock('../contract/grade-access.ts', () => ({ GRADE_ACCESS_QR_ENABLED: true }));
vi.mock('#service/this-machine.ts', async (original) => ({
  ...(await original<object>()),
  seemsOnThisMachine: () => false,
}));

const service = runTestService();

test('where the setting asks for it, scores wait for the same person on a second device', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const classId = await buildClass(db, teacher.accountId, teacher);
  const studentId = await buildStudent(db, teacher.accountId, classId);
  const examId = await buildExam(db, teacher.accountId, teacher);
  const phone = { ...teacher, cookie: `${SESSION_COOKIE}=${(await createSession(db, teacher.userId, {})).token}` };
  const isOpen = () =>
    listExamScores(examId).then(
      () => true,
      () => false,
    );

  signInAs(service, teacher);
  expect([await getGradesContext(), await listExams()]).toMatchObject([[{}], [{ id: examId }]]);
  expect(await isOpen()).toBe(false);
  await expect(getStudentScoreHistory(studentId)).rejects.toMatchObject({ status: 403 });

  const { token } = await unlockGradeAccess();
  setGradeAccessToken(token);
  expect(await getGradeAccessStatus(token)).toEqual({ status: 'WAITING' });
  await expect(confirmGradeAccess(token)).rejects.toMatchObject({ status: 409 });
  signInAs(service, await buildTeacher(db));
  await expect(confirmGradeAccess(token)).rejects.toMatchObject({ status: 410 });
  signInAs(service, teacher);
  expect(await isOpen()).toBe(false);

  signInAs(service, phone);
  expect(await confirmGradeAccess(token)).toEqual({ status: 'CONFIRMED' });
  signInAs(service, teacher);
  expect(await getGradeAccessStatus(token)).toEqual({ status: 'CONFIRMED' });
  expect(await isOpen()).toBe(true);

  await db.update(grants).set({ expiresAt: new Date(Date.now() + 60_000) });
  expect(await isOpen()).toBe(true);
  const [{ expiresAt } = { expiresAt: new Date(0) }] = await db.select().from(grants);
  expect(expiresAt.getTime() - Date.now()).toBeGreaterThan(200_000);
  await db.update(grants).set({ expiresAt: new Date(0) });
  expect(await getGradeAccessStatus(token)).toEqual({ status: 'EXPIRED' });
  expect(await isOpen()).toBe(false);
});
