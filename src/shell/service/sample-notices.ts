import { asc, eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { notify } from './notifications.ts';
import { answerReminder, createReminder } from './reminders.ts';

/** Three students of a class were reminded by its teacher, and two have answered. */
export async function sampleNotices(db: Db, { lin }: SamplePeople, classId: string) {
  await notify(db, [lin.userId], {
    kind: 'school',
    type: '组织',
    title: '周明远加入了青禾实验学校',
    content: '现在可以在教师协作中邀请周老师一起管理班级。',
  });
  const reminded = await db
    .select({ id: students.id })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(eq(classMemberships.classId, classId))
    .orderBy(asc(students.studentNo))
    .limit(3);
  const studentIds = reminded.map(({ id }) => id);
  const draft = { studentIds, content: '大课间请到办公室领取校服尺码表', expiresHours: 168, scheduledAt: null };
  const reminder = await createReminder(db, lin.userId, classId, draft);
  const [first = '', second = ''] = studentIds;
  await answerReminder(db, reminder?.id ?? '', first, { received: true });
  await answerReminder(db, reminder?.id ?? '', second, { text: '老师，我下午再来可以吗？' });
}
