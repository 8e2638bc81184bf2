/*
 * Runs the subject functions against a test service with its own database. The first test follows
 * one school subject through creation, refusals, removal and return, switching between accounts on
 * the way, so its steps depend on their order. The second follows a teacher's personal list from
 * the usual subjects to one of her own.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { defaultSubjectCatalog, defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import { buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import { runTestService } from '#service/testing.ts';
import { changePersonalSubjects, loadPersonalSubjects } from './personal-subjects.ts';
import { createOrgSubject, deleteOrgSubject, listSubjects } from './school-subjects.ts';

const service = runTestService();
afterAll(() => void vi.unstubAllGlobals());

test("a school's subjects: its administrator adds and removes them, its teachers read them", async () => {
  const { db } = service;
  const admin = await buildTeacher(db);
  const colleague = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin, teachers: [colleague] });
  const names = async () => (await listSubjects()).map(({ name }) => name);
  const drama = { code: 'SUB_1', name: '戏剧', shortName: '戏' };

  signInAs(service, admin, accountId);
  const made = await createOrgSubject(drama);
  expect(made).toMatchObject({ ...drama, version: 1 });
  // The same code and name a second time conflict with the subject that exists.
  await expect(createOrgSubject(drama)).rejects.toMatchObject({ status: 409 });

  signInAs(service, colleague, accountId);
  // A school's list is the usual subjects followed by its own, and a teacher may read it though
  // she may not write.
  expect(await names()).toEqual([...defaultSubjectNames, '戏剧']);
  await expect(createOrgSubject({ ...drama, code: 'SUB_2' })).rejects.toMatchObject({ status: 403 });
  await expect(deleteOrgSubject(made.id as string, 1, '从学科标签列表删除')).rejects.toMatchObject({ status: 403 });

  signInAs(service, colleague); // in their own account the subject is a stranger's
  await expect(deleteOrgSubject(made.id as string, 1, '从学科标签列表删除')).rejects.toMatchObject({ status: 404 });

  signInAs(service, admin, accountId);
  // The subject is still at version 1, so a removal that expects version 2 is refused and the next
  // one, with 1, succeeds.
  await expect(deleteOrgSubject(made.id as string, 2, '从学科标签列表删除')).rejects.toMatchObject({ status: 409 });
  await deleteOrgSubject(made.id as string, 1, '从学科标签列表删除');
  expect(await names()).toEqual(defaultSubjectNames);
  // Typed again it is the old one, though pages make up another code.
  expect(await createOrgSubject({ ...drama, code: 'SUB_2' })).toMatchObject({ id: made.id, code: 'SUB_1' });
  expect(await names()).toContain('戏剧');
});

test("a teacher's own list takes the place of the usual one", async () => {
  openTab();
  const teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
  expect(await loadPersonalSubjects(teacher.userId)).toEqual(defaultSubjectCatalog);
  const drama = { code: 'SUB_1', name: '戏剧', shortName: '戏' };
  // The extra `id` is there to be dropped: only code, name and short name are stored, so the list
  // read back equals `drama` without it.
  await changePersonalSubjects(teacher.userId, (usual) => [...usual, { ...drama, id: 'x' }]);
  expect(await loadPersonalSubjects(teacher.userId)).toEqual([...defaultSubjectCatalog, drama]);
  // By now the callback gets the stored list, not the usual one. Cutting off its first entry must
  // last, and the missing subject must not come back from the defaults.
  await changePersonalSubjects(teacher.userId, (own) => own.slice(1));
  expect(await loadPersonalSubjects(teacher.userId)).toEqual([...defaultSubjectCatalog.slice(1), drama]);
});
