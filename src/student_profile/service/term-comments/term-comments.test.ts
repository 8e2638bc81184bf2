/*
 * Checks term comments through the client functions against a running test service: the way from
 * draft to published to corrected, students who have left the class, and many saves at once.
 * Before each test a teacher, a class and one student are built, along with a draft that the tests
 * send as it is or with a few fields changed.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  correctTermComment,
  listTermComments,
  publishTermComment,
  saveTermComment,
} from '../../client/term-comments.ts';
import { termCommentCorrections } from '../tables.ts';

const service = runTestService();
const term = { academicYear: '2026-2027', termName: '第一学期' };
let teacher: BuiltTeacher;
let draft: Parameters<typeof saveTermComment>[0];

beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  const classId = await buildClass(service.db, teacher.accountId, teacher);
  const studentId = await buildStudent(service.db, teacher.accountId, classId);
  draft = { ...term, classId, studentId, body: '学习认真', expectedVersion: null };
  signInAs(service, teacher);
});

/**
 * The class has one student at first, so the first row is that student's, whether or not a comment
 * exists.
 */
const listed = async (termName = term.termName) =>
  (await listTermComments(draft.classId, term.academicYear, termName))[0];
const refusal = (code: string) => expect.objectContaining({ status: 409, code });

test('a comment is drafted, finalised and corrected, and both texts are kept', async () => {
  expect(await listed()).toMatchObject({ fullName: '陈思远', commentId: null, status: null, version: null });
  const { id } = await saveTermComment(draft);
  // The first save gives version 1, and each later step raises it by one: 2 after this save, 3
  // after publishing, 4 after the correction. Each call has to name the version it starts from.
  await saveTermComment({ ...draft, body: '学习认真，乐于助人', expectedVersion: 1 });
  await expect(correctTermComment(id, 2, '改', '没有定稿')).rejects.toEqual(refusal('RESOURCE_STATE_CONFLICT'));
  expect(await publishTermComment(id, 2)).toEqual({ id, version: 3, status: 'PUBLISHED' });
  // Version 3 is the current one, so it is the published status that refuses this save.
  await expect(saveTermComment({ ...draft, expectedVersion: 3 })).rejects.toEqual(refusal('RESOURCE_STATE_CONFLICT'));
  await correctTermComment(id, 3, '学习刻苦，乐于助人', '用词不当');

  expect(await listed()).toMatchObject({ body: '学习刻苦，乐于助人', status: 'PUBLISHED', version: 4 });
  // The correction belongs to the first term; the second still shows an empty comment.
  expect(await listed('第二学期')).toMatchObject({ commentId: null, body: '' });
  expect(await service.db.select().from(termCommentCorrections)).toMatchObject([
    { bodyBefore: '学习认真，乐于助人', bodyAfter: '学习刻苦，乐于助人', reason: '用词不当' },
  ]);
});

test('who has left the class with a comment stands behind the others, and it can be finished; none is begun for them', async () => {
  const { studentId } = draft;
  const { id } = await saveTermComment(draft);
  // The membership is changed straight in the database, while the comment stays as it was.
  await service.db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, studentId));
  const newcomer = await buildStudent(service.db, teacher.accountId, draft.classId, {
    fullName: '孙逸',
    studentNo: '9',
  });

  const rows = await listTermComments(draft.classId, term.academicYear, term.termName);
  // The newcomer is in the class and comes first, though without a comment. Who has left follows
  // because of the written one.
  expect(rows).toMatchObject([
    { studentId: newcomer, hasLeft: false, commentId: null },
    { studentId, fullName: '陈思远', hasLeft: true, status: 'DRAFT', body: '学习认真' },
  ]);
  await saveTermComment({ ...draft, body: '学习认真，乐于助人', expectedVersion: 1 });
  await publishTermComment(id, 2);
  await correctTermComment(id, 3, '学习刻苦，乐于助人', '用词不当');
  // In a term without a comment the student who has left isn't listed at all, so only the newcomer
  // remains.
  expect(await listTermComments(draft.classId, term.academicYear, '第二学期')).toHaveLength(1);
  // The draft still expects null, which means beginning a comment, and that takes an active member
  // of the class.
  await expect(saveTermComment({ ...draft, termName: '第二学期' })).rejects.toMatchObject({ status: 404 });
});

test('of twenty who save the same draft at once one wins and the others are told', async () => {
  const saveAtOnce = (expectedVersion: number | null) =>
    Promise.allSettled(
      Array.from({ length: 20 }, (_, n) => saveTermComment({ ...draft, body: `稿 ${n}`, expectedVersion })),
    );
  // The first round races to create the comment, which the insert settles. The second races to
  // change version 1, which the version check settles. Each time 19 of 20 must get a version
  // conflict.
  for (const expectedVersion of [null, 1]) {
    const refused = (await saveAtOnce(expectedVersion)).filter((result) => result.status === 'rejected');
    expect(refused.map(({ reason }) => reason)).toEqual(Array(19).fill(refusal('VERSION_CONFLICT')));
  }
});
