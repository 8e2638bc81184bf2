/*
 * Reads one page of the teaching relations of an account with a single query over two sources:
 * homeroom rows of the class staff and the stored teaching assignments. The union gives both the
 * same columns, then names are joined and a status is worked out from the day in the account's
 * time zone. An end by hand or a last day before today means ENDED, a start after today PLANNED,
 * and the rest is ACTIVE; a last day of today still counts as ACTIVE.
 */
import { sql } from 'drizzle-orm';
import { termOf, todayIn } from '#core/service/catalogue.ts';
import type { Db } from '#service/database/db.ts';
import { type PageQuery, pageFrom } from '#service/paging.ts';
import type { HeldAccount } from '#service/request-context.ts';
import type { TeachingAssignment } from '../../contract/teaching.ts';

/**
 * Who teaches what, by class. Homeroom teachers are those whom the classes name; a relation that has been ended stays in
 * the list, with the names that it had: a teacher may have left, a subject been deleted.
 */
export async function listAssignments(db: Db, { id: accountId, timeZone }: HeldAccount, page: PageQuery) {
  const today = todayIn(timeZone);
  // A homeroom row takes its year from itself, then from its class, and from here only when both
  // are empty. Outside any term found for today it stays null.
  const year = (await termOf(db, accountId, today))?.year.id ?? null;
  // The classes are numbered once and used by both the homeroom branch and the final order.
  // Sorting by the length of the name before the name puts 高一2班 ahead of 高一10班. The union matches
  // columns by position, so its two branches must keep the same order. Within a class, rows
  // without a subject come first, and the id settles ties so that pages stay stable. Recycled
  // classes drop out with their relations.
  const { rows } = await db.execute<TeachingAssignment & Record<string, unknown>>(sql`
    with class as materialized (
      select class.id, class.academic_year_id,
        row_number() over (order by grade.sequence nulls last, length(class.name), class.name, class.id) as place
      from classes class left join grade_levels grade on grade.id = class.grade_level_id
      where class.account_id = ${accountId} and class.type = 'CLASS' and class.status <> 'RECYCLED')
    select relation.id, relation."teacherProfileId", relation."classId", relation."academicYearId", relation."termId",
      relation."subjectId", relation.duty, relation."startsOn"::text, relation."endsOn"::text, relation.version,
      users.display_name as "teacherName", subject.name as "subjectName",
      case
        when relation.is_ended or relation.last_day < ${today} then 'ENDED'
        when relation."startsOn" > ${today} then 'PLANNED'
        else 'ACTIVE'
      end as status
    from (
      select staff.id, profile.id as "teacherProfileId", staff.class_id as "classId",
        coalesce(staff.academic_year_id, class.academic_year_id, ${year}) as "academicYearId",
        staff.term_id as "termId", null::uuid as "subjectId", staff.duty, staff.valid_from as "startsOn",
        staff.valid_until as "endsOn", staff.valid_until as last_day, staff.status = 'REMOVED' as is_ended, staff.version
      from class_staff staff
      join class on class.id = staff.class_id
      join teacher_profiles profile on profile.account_id = ${accountId} and profile.principal_id = staff.user_id
      where staff.duty = 'HOMEROOM'
      union all
      select given.id, given.teacher_profile_id, given.class_id, given.academic_year_id, given.term_id, given.subject_id,
        given.duty, given.starts_on, given.ends_on, coalesce(given.ends_on, terms.ends_on), given.ended_at is not null,
        given.version
      from teaching_assignments given
      join terms on terms.id = given.term_id
      where given.account_id = ${accountId}
    ) relation
    join class on class.id = relation."classId"
    join teacher_profiles teacher on teacher.id = relation."teacherProfileId"
    join users on users.id = teacher.principal_id
    left join subjects subject on subject.id = relation."subjectId"
    order by class.place, subject.sequence nulls first, relation."startsOn", relation.id
    limit ${page.limit + 1} offset ${page.cursor}`);
  // The query asked for one row more than the page holds, which reveals whether there is a next
  // page.
  return pageFrom(rows, page);
}
