import type { Db } from '#service/database/db.ts';
import { type Newcomer, registerTeacher, registerUser } from './registration.ts';
import { foundSchool, joinSchool } from './schools.ts';
import { consoleMembers } from './tables.ts';

/** Who may sign in to the sample, with a code sent to the phone: there are no passwords. */
export const SAMPLE_SIGN_INS = {
  lin: { displayName: '林晓雨', phone: '13800000001', note: '班主任、学校管理员，另有个人账号' },
  zhou: { displayName: '周明远', phone: '13800000002', note: '同校教师' },
  operator: { displayName: '何静', phone: '13800000009', note: '平台运营人员，登录地址 /workbench/admin' },
};

const newcomer = ({ displayName, phone }: { displayName: string; phone: string }): Newcomer => ({
  displayName,
  identity: { kind: 'PHONE', subject: phone },
  method: 'PHONE',
});

/** Two teachers who share a school, the first with a personal account too, and an operator of the console. */
export async function samplePeople(db: Db) {
  const lin = await registerTeacher(db, newcomer(SAMPLE_SIGN_INS.lin));
  const zhou = await registerUser(db, newcomer(SAMPLE_SIGN_INS.zhou));
  const operator = await registerTeacher(db, newcomer(SAMPLE_SIGN_INS.operator));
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
  return { school, lin, zhou: { userId: zhou }, operator };
}

export type SamplePeople = Awaited<ReturnType<typeof samplePeople>>;
