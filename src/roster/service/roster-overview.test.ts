/*
 * Checks the overview of a class through the client: order, tags, guardians, the views for
 * attention and archive, and loading in pages. Both tests share one teacher and service, set up
 * once. The first changes its class step by step, so each expectation rests on the lines above it.
 * The second fills a club of its own and isn't affected by that.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { getRosterOverview, getWholeRosterOverview } from '../client/roster-overview.ts';
import { archiveStudent } from '../client/students.ts';
import { DEFAULT_COCKPIT_QUERY } from '../model/cockpit-query.ts';
import { classMemberships, students } from './tables.ts';
import { buildClass, buildGuardians, buildStudent } from './testing.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
beforeAll(async () => {
  teacher = await buildTeacher(service.db);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  signInAs(service, teacher);
}, 60_000);

const namesOf = ({ students }: { students: { fullName: string }[] }) => students.map(({ fullName }) => fullName);

test('rows come in the order of a printed roll, with clubs, guardians and what needs attention', async () => {
  const { db } = service;
  const { accountId } = teacher;
  const ids = new Map<string, string>();
  // Entered in an order that fits neither sorting. The numbers 2 and 10 tell sorting by number
  // from sorting by text, which would put 10 first, and one student has no number at all.
  for (const [fullName, studentNo] of [
    ['张三', '2'],
    ['曾一', '10'],
    ['陈二', '1'],
    ['蔡四', ''],
  ] as const) {
    ids.set(fullName, await buildStudent(db, accountId, classId, { fullName, studentNo, clubTags: ['围棋'] }));
  }
  const clubId = await buildClass(db, accountId, teacher, { name: '合唱团', type: 'CLUB' });
  const singer = ids.get('陈二') as string;
  await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId: singer });
  await buildGuardians(db, accountId, singer, teacher);

  const byNumber = await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY);
  expect(namesOf(byNumber)).toEqual(['蔡四', '陈二', '张三', '曾一']);
  // The club tag typed in for the student and the club actually joined come together in clubTags,
  // while clubMembershipTags holds only the latter.
  expect(byNumber.students[1]).toMatchObject({
    clubTags: ['合唱团', '围棋'],
    clubMembershipTags: ['合唱团'],
    activeGuardianCount: 1,
    attentionKinds: [],
  });
  // The value counts those without a guardian: one of four has one, so 3 are left.
  expect(byNumber.summary.guardianBinding).toEqual({ state: 'READY', value: 3, total: 4 });
  expect(byNumber.teachingDays).toHaveLength(7);

  // Names are sorted by their pronunciation. 曾 is read zeng as a surname and so stands just before
  // zhang; read as ceng it would come before 陈.
  expect(namesOf(await getRosterOverview(classId, { ...DEFAULT_COCKPIT_QUERY, sort: 'NAME' }))).toEqual([
    '蔡四',
    '陈二',
    '曾一',
    '张三',
  ]);
  // While most of the class has none, a missing parent is nothing to look at.
  const attention = { ...DEFAULT_COCKPIT_QUERY, view: 'ATTENTION' as const };
  expect(namesOf(await getRosterOverview(classId, attention))).toEqual([]);
  // Now two of four lack a guardian, which is no longer most of the class, so both need attention.
  // The search for the initials zs leaves only 张三 of them.
  await buildGuardians(db, accountId, ids.get('曾一') as string, teacher);
  expect(namesOf(await getRosterOverview(classId, { ...attention, q: 'zs' }))).toEqual(['张三']);

  await archiveStudent(ids.get('张三') as string, { expectedStudentVersion: 1, reason: '转学' });
  const archive = await getRosterOverview(classId, { ...DEFAULT_COCKPIT_QUERY, view: 'ARCHIVED' });
  expect(namesOf(archive)).toEqual(['张三']);
  // The archived student no longer counts. Of the three that remain, only 蔡四 has no guardian.
  expect(archive.summary.guardianBinding).toMatchObject({ value: 1, total: 3 });
});

test('a class of more than one page is loaded whole, unless the address asks for a page', async () => {
  const { db } = service;
  const clubId = await buildClass(db, teacher.accountId, teacher, { name: '运动会', type: 'CLUB' });
  // The numbers run from 0 to 229 in the order of entry, so the sorted overview must give back
  // exactly this order.
  const rows = Array.from({ length: 230 }, (_, index) => ({
    accountId: teacher.accountId,
    fullName: `学生${index}`,
    studentNo: `${index}`,
  }));
  const made = await db.insert(students).values(rows).returning({ id: students.id });
  await db
    .insert(classMemberships)
    .values(made.map(({ id }) => ({ classId: clubId, classType: 'CLUB' as const, studentId: id })));

  const whole = await getWholeRosterOverview(clubId, DEFAULT_COCKPIT_QUERY);
  expect(namesOf(whole)).toEqual(rows.map(({ fullName }) => fullName));
  // The 230 students come as two pages of 100 and one of 30, and still arrive as one list.
  expect(whole.pagination).toMatchObject({ total: 230, totalPages: 3 });
  // A page named in the query is taken at its word: only the 30 students of the third page come
  // back.
  const third = await getWholeRosterOverview(clubId, { ...DEFAULT_COCKPIT_QUERY, page: 3 });
  expect(namesOf(third)).toHaveLength(30);
});
