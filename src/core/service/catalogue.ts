import { and, eq, gte, lte } from 'drizzle-orm';
import { defaultSubjectCatalog } from '#core/classes/subject-catalogue.ts';
import type { Db } from '#service/database/db.ts';
import { academicYears, gradeLevels, subjects, terms } from './tables.ts';

const GRADES = '一年级 二年级 三年级 四年级 五年级 六年级 七年级 八年级 九年级 高一 高二 高三'.split(' ');

/** Making one takes longer than most queries. */
const dayFormats = new Map<string, Intl.DateTimeFormat>();

/** The calendar day that it is now in `timeZone`, as YYYY-MM-DD. */
export function todayIn(timeZone: string): string {
  const format = dayFormats.get(timeZone) ?? new Intl.DateTimeFormat('sv-SE', { timeZone });
  dayFormats.set(timeZone, format);
  return format.format(new Date());
}

/** The calendar year in which the school year of `day` began: school years run from September to August. */
function schoolYearOf(day: string) {
  const year = Number(day.slice(0, 4));
  return day.slice(5, 7) >= '09' ? year : year - 1;
}

/** Gives a new account its grades, the usual subjects and the present school year. */
export async function seedCatalogue(db: Db, accountId: string, timeZone: string) {
  await db
    .insert(gradeLevels)
    .values(GRADES.map((name, index) => ({ accountId, code: `G${index + 1}`, name, sequence: index + 1 })));
  await db
    .insert(subjects)
    .values(defaultSubjectCatalog.map((subject, index) => ({ ...subject, accountId, sequence: index + 1 })));
  await openAcademicYear(db, accountId, schoolYearOf(todayIn(timeZone)));
}

/** The id of the school year that begins in `year`, made with its two terms when the account has none yet. */
export async function openAcademicYear(db: Db, accountId: string, year: number) {
  const name = `${year}-${year + 1}`;
  const startsOn = `${year}-09-01`;
  const endsOn = `${year + 1}-08-31`;
  await db.insert(academicYears).values({ accountId, code: name, name, startsOn, endsOn }).onConflictDoNothing();
  const [opened] = await db
    .select({ id: academicYears.id })
    .from(academicYears)
    .where(and(eq(academicYears.accountId, accountId), eq(academicYears.code, name)));
  const academicYearId = opened?.id as string;
  const own = { accountId, academicYearId };
  await db
    .insert(terms)
    .values([
      { ...own, code: `${name}-1`, name: '第一学期', sequence: 1, startsOn, endsOn: `${year + 1}-01-31` },
      { ...own, code: `${name}-2`, name: '第二学期', sequence: 2, startsOn: `${year + 1}-02-01`, endsOn },
    ])
    .onConflictDoNothing();
  return academicYearId;
}

/** The school year and term in which `day` falls. */
export async function termOf(db: Db, accountId: string, day: string) {
  const find = () =>
    db
      .select({
        year: { id: academicYears.id, name: academicYears.name },
        term: { id: terms.id, name: terms.name, endsOn: terms.endsOn },
      })
      .from(terms)
      .innerJoin(academicYears, eq(academicYears.id, terms.academicYearId))
      .where(and(eq(terms.accountId, accountId), lte(terms.startsOn, day), gte(terms.endsOn, day)))
      .limit(1);
  const [found] = await find();
  if (found) return found;
  await openAcademicYear(db, accountId, schoolYearOf(day)); // the first visit of a new school year
  const [opened] = await find();
  return opened ?? null;
}
