/*
 * Fills a sample school with colleagues who teach in the given classes. Each is registered, joins
 * the school and then receives one relation per class, in the current term or the following one.
 * The relations are written straight to the table, so that the sample can include one that has
 * already ended.
 */
import { and, asc, eq } from 'drizzle-orm';
import { registerUser } from '#core/service/registration.ts';
import type { SamplePeople } from '#core/service/sample.ts';
import { joinSchool } from '#core/service/schools.ts';
import { subjects, teacherProfiles, terms } from '#core/service/tables.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { teachingAssignments } from '../tables.ts';

const COLLEAGUES = {
  沈若琳: '语文',
  许志恒: '数学',
  何悦: '英语',
  罗建平: '物理',
  唐思敏: '历史',
  冯立: '体育',
};

/** Six more teachers, each with a subject in all classes of the school, one of them from next term on. */
export async function sampleTeaching(db: Db, { school }: SamplePeople, classIds: string[]) {
  const { accountId } = school;
  const schoolTerms = await db.select().from(terms).where(eq(terms.accountId, accountId)).orderBy(asc(terms.startsOn));
  const today = shanghaiToday();
  const now = schoolTerms.findIndex(({ startsOn, endsOn }) => startsOn <= today && today <= endsOn);
  // The terms are sorted by their start, so the slice begins with the current one and the second
  // is the one after it; in the last term there is no second.
  const [term, next] = schoolTerms.slice(now);
  if (!term) return;

  for (const [displayName, subjectName] of Object.entries(COLLEAGUES)) {
    // The place in the list gives each colleague a number of her own, with endings from 1001 to
    // 1006.
    const phone = `1380000${String(1001 + Object.keys(COLLEAGUES).indexOf(displayName))}`;
    const identity = { kind: 'PHONE', subject: phone };
    const userId = await registerUser(db, { displayName, identity, method: 'PHONE' });
    await joinSchool(db, school, userId);
    // The profile is looked up by account and user, so this has to follow the joining of the
    // school.
    const [profile] = await db
      .select({ id: teacherProfiles.id })
      .from(teacherProfiles)
      .where(and(eq(teacherProfiles.accountId, accountId), eq(teacherProfiles.principalId, userId)));
    const [subject] = await db
      .select({ id: subjects.id })
      .from(subjects)
      .where(and(eq(subjects.accountId, accountId), eq(subjects.name, subjectName)));
    // The sports teacher begins next term, or in the current one when none follows.
    const from = subjectName === '体育' && next ? next : term;
    // In history the classes at places 1, 3 and so on get an assistant, those at 0 and 2 a subject
    // teacher. Physics in the first class is stored as ended, so the sample shows that state too.
    await db.insert(teachingAssignments).values(
      classIds.map((classId, place) => ({
        accountId,
        classId,
        teacherProfileId: profile?.id as string,
        academicYearId: from.academicYearId,
        termId: from.id,
        subjectId: subject?.id,
        duty: subjectName === '历史' && place % 2 ? ('ASSISTANT' as const) : ('SUBJECT' as const),
        startsOn: from.startsOn,
        endedAt: subjectName === '物理' && place === 0 ? new Date() : null,
      })),
    );
  }
}
