/*
 * Fills in sample data: two clubs with leader, advisor and members in the school's account, then a
 * competition with participants and entries in one teacher's own account. The students must be
 * there beforehand, as both parts pick them from the ordered list of `studentsOf`. The order is
 * fixed, so the same data gives the same members.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { createClass } from '#roster/service/classes.ts';
import { classMemberships, classStaff, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { taskCollectionEntries, taskCollectionParticipants, taskCollections } from '../tables.ts';

/**
 * The choir takes the students at 0 to 17 and the second club those at 18 to 26, so nobody is in
 * both. This needs more than 18 active students: an empty slice would make an insert without rows,
 * which Drizzle refuses.
 */
const SINGERS = 18;
const BUILDERS = 9;

/**
 * The id decides between students born on the same day.
 */
const studentsOf = (db: Db, accountId: string) =>
  db
    .select({ id: students.id })
    .from(students)
    .where(and(eq(students.accountId, accountId), eq(students.status, 'ACTIVE')))
    .orderBy(asc(students.birthDate), asc(students.id));

/** Two clubs of the school, and a competition in a teacher's own class. */
export async function sampleClubs(db: Db, { school, lin, zhou }: SamplePeople) {
  const members = await studentsOf(db, school.accountId);
  for (const { name, from, size, leader, advisor } of [
    { name: '合唱团', from: 0, size: SINGERS, leader: lin, advisor: zhou },
    { name: '机器人社', from: SINGERS, size: BUILDERS, leader: zhou, advisor: lin },
  ]) {
    const club = { name, code: `2026-${name}`, groupType: 'CLUB' } as const;
    // The user given here becomes the club's leader, so just the advisor is added by hand.
    const { id: classId } = await createClass(db, { accountId: school.accountId, userId: leader.userId }, club);
    await db.insert(classStaff).values({ classId, userId: advisor.userId, role: 'MEMBER', duty: 'ASSISTANT' });
    await db
      .insert(classMemberships)
      .values(
        members
          .slice(from, from + size)
          .map(({ id: studentId }) => ({ classId, classType: 'CLUB' as const, studentId })),
      );
  }

  // Inserted first, because participants and entries refer to its id.
  const collectionId = await insertRow(db, taskCollections, {
    accountId: lin.accountId,
    createdBy: lin.userId,
    kind: 'COMPETITION',
    title: '校园植物图鉴大赛',
    description: '三至四人一组，记录校园里的二十种植物：名称、照片、花期。十二月在走廊展出。',
    status: 'ACTIVE',
    phase: 'SUBMISSION',
  });
  // Seven students allow one group of three and one of four, in keeping with the description and
  // the two groups in the entries.
  const own = await studentsOf(db, lin.accountId);
  await db
    .insert(taskCollectionParticipants)
    .values(own.slice(0, 7).map(({ id: studentId }) => ({ collectionId, studentId })));
  // `day` is the index 0, 1 or 2, so the entries date from 9, 6 and 3 days ago, in the order of
  // the phases.
  await db.insert(taskCollectionEntries).values(
    [
      { type: 'RECORD' as const, phase: 'REGISTRATION', text: '两个小组报名，已经分好操场和生物园两个区域。' },
      { type: 'RECORD' as const, phase: 'SUBMISSION', text: '第一组交来十二种植物的照片，缺少花期。' },
      { type: 'DOCUMENT' as const, phase: 'SUBMISSION', text: '操场东侧植物照片', kind: 'WORK' },
    ].map((entry, day) => ({
      ...entry,
      collectionId,
      createdBy: lin.userId,
      createdAt: new Date(Date.now() - (9 - 3 * day) * 86_400_000),
    })),
  );
}
