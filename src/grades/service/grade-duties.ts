import { and, eq, inArray } from 'drizzle-orm';
import { subjects } from '#core/service/tables.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isHeldBy, reachOf } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';

/** Whose grades somebody sees and changes: a whole class as its leader, or one subject of it as its teacher. */
export interface GradeDuty {
  userId: number;
  classId: string;
  /** null: every subject. */
  subjectName: string | null;
}

async function readDuties(db: Db, whose: ReturnType<typeof and>): Promise<GradeDuty[]> {
  const rows = await db
    .select({
      userId: classAccess.userId,
      classId: classAccess.classId,
      role: classAccess.role,
      subjectName: subjects.name,
    })
    .from(classAccess)
    .innerJoin(classes, and(eq(classes.id, classAccess.classId), eq(classes.type, 'CLASS'))) // clubs sit no exams
    .leftJoin(subjects, eq(subjects.id, classAccess.subjectId))
    .where(whose);
  return rows.flatMap(({ role, subjectName, ...duty }) => {
    if (isHeldBy('GRADES_MANAGE', role)) return { ...duty, subjectName: null };
    return role === 'SUBJECT' && subjectName ? { ...duty, subjectName } : [];
  });
}

export const ownDuties = (db: Db, ctx: AccountContext) =>
  readDuties(db, and(reachOf(ctx), eq(classAccess.accountId, ctx.account.id)));

export const dutiesOf = (db: Db, accountId: string, userIds: number[]) =>
  readDuties(db, and(eq(classAccess.accountId, accountId), inArray(classAccess.userId, userIds)));

/** The catalogues of subjects and of grades call one subject differently; no class has both. */
const OTHER_NAMES = new Map([
  ['信息技术', '信息'],
  ['政治', '道德与法治'],
]);

const usualName = (subjectName: string) => OTHER_NAMES.get(subjectName.trim()) ?? subjectName.trim();

/** All that exams of these subjects may be called. */
export function examNamesOf(subjectNames: readonly string[]): string[] {
  const usual = new Set(subjectNames.map(usualName));
  return [...usual, ...[...OTHER_NAMES.keys()].filter((name) => usual.has(usualName(name)))];
}

export function classesFor(duties: readonly GradeDuty[], subjectName: string): Set<string> {
  const name = usualName(subjectName);
  return new Set(
    duties
      .filter((duty) => duty.subjectName === null || usualName(duty.subjectName) === name)
      .map(({ classId }) => classId),
  );
}
