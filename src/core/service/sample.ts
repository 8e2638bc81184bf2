import type { Db } from '#service/database/db.ts';
import { type Newcomer, registerTeacher, registerUser } from './registration.ts';
import { foundSchool, joinSchool } from './schools.ts';
import { consoleMembers } from './tables.ts';

const byPhone = (displayName: string, phone: string): Newcomer => ({
  displayName,
  identity: { kind: 'PHONE', subject: phone },
  method: 'PHONE',
});

/** Two teachers who share a school, the first with a personal account too, and an operator of the console. */
export async function samplePeople(db: Db) {
  const lin = await registerTeacher(db, byPhone('林晓雨', '13800000001'));
  const zhou = await registerUser(db, byPhone('周明远', '13800000002'));
  const operator = await registerTeacher(db, byPhone('何静', '13800000009'));
  await db.insert(consoleMembers).values({ userId: operator.userId, role: 'admin' });

  const school = await foundSchool(db, {
    name: '青禾实验学校',
    schoolName: '青禾实验学校',
    slug: 'qinghe',
    province: '浙江省',
    city: '杭州市',
    district: '西湖区',
    creatorUserId: lin.userId,
  });
  await joinSchool(db, school, zhou);
  return { school, lin, zhou: { userId: zhou } };
}

export type SamplePeople = Awaited<ReturnType<typeof samplePeople>>;
