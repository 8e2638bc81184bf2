/*
 * Puts together one student's profile from many sources. The file is opened first, which settles
 * the class and what the asker may do; an error there fails the whole request, and without
 * MEMBER_VIEW a closed profile is returned. Otherwise the sources are read side by side and each
 * section turns its own outcome into a state. Exams, growth, follow-ups and comments are each read
 * once and used twice, for their own section and for the timeline.
 */
import { and, desc, eq, isNull } from 'drizzle-orm';
import { readStudentFollowups } from '#attendance/service/followups/student-followups.ts';
import { attendanceSection, followupSection } from '#attendance/service/roster-sections.ts';
import { countStudentDays } from '#attendance/service/student-days.ts';
import { readLeavePlans } from '#class_org/service/leave/leave-plans.ts';
import { todayIn } from '#core/service/catalogue.ts';
import { addCalendarDays, shanghaiTimeOf } from '#core/time/school-dates.ts';
import { homeworkSection } from '#grades/service/checkin/roster-section.ts';
import { mayReadTasks } from '#grades/service/checkin/task-access.ts';
import { type Attention, countActiveGuardians, readAttention } from '#roster/service/roster-overview.ts';
import { openStudentFile } from '#roster/service/student-rights.ts';
import type { Db } from '#service/database/db.ts';
import { Refusal } from '#service/fail.ts';
import { logError } from '#service/log.ts';
import type { AccountContext } from '#service/request-context.ts';
import {
  type AttentionItem,
  MOST_KEYWORDS,
  type ProfileAction,
  type SourceSection,
  type StudentProfile360,
  type TermSelection,
} from '../../contract.ts';
import { studentHonours, studentKeywords } from '../tables.ts';
import { readStudentComments } from '../term-comments/term-comments.ts';
import { readExams } from './grades.ts';
import { readGrowth } from './growth.ts';
import { newestFirst, toldByComments, toldByExams, toldByFollowups, toldByGrowth } from './timeline.ts';

const ATTENDANCE_DAYS = 30;
/**
 * Growth entries and follow-ups are asked for with the same limit that the merged timeline has, so
 * either of them alone could fill it.
 */
const MOST_ENTRIES = 20;

/**
 * Granted to whoever passes the MEMBER_VIEW check. They don't promise data: a section may still
 * come back FORBIDDEN.
 */
const VIEWS: ProfileAction[] = [
  'PROFILE_360_VIEW',
  'PROFILE_360_VIEW_OBSERVATIONS',
  'PROFILE_360_VIEW_TERM_COMMENT',
  'PROFILE_360_VIEW_GUARDIAN_BINDING',
];
const CHANGES: ProfileAction[] = ['PROFILE_360_MANAGE_GROWTH_TARGETS', 'PROFILE_360_MANAGE_HONORS'];

/** A source that fails takes its own section along and no other, and what could not be read never looks like nothing. */
async function section<Data>(reading: Promise<Data | null>): Promise<SourceSection<Data>> {
  try {
    // Only null means EMPTY. A zero count or an empty list inside an object would be READY, so
    // readers have to return null when they have nothing to show.
    const data = await reading;
    return { state: data === null ? 'EMPTY' : 'READY', data };
  } catch (error) {
    // Just a 403 is told as FORBIDDEN and goes unlogged; a refusal with another status is logged
    // and becomes UNAVAILABLE.
    if (error instanceof Refusal && error.status === 403) return { state: 'FORBIDDEN', data: null };
    logError(error);
    return { state: 'UNAVAILABLE', data: null };
  }
}

const isRefusal = ({ reason }: PromiseRejectedResult) => reason instanceof Refusal;

/** What several sources know of one thing. Nothing at all only counts as nothing when each of them has answered. */
async function gathered<Data>(readings: Promise<Data | undefined>[]): Promise<Data[]> {
  // Waits for each reading to settle, so one that fails doesn't discard what the others found.
  const results = await Promise.allSettled(readings);
  // Undefined results drop out here, as rejected ones do.
  const found = results.flatMap((result) => (result.status === 'fulfilled' ? (result.value ?? []) : [])) as Data[];
  const failure = results.find((result) => result.status === 'rejected' && !isRefusal(result));
  // If one source finds something and another breaks, the finding is returned and the failure
  // passed over. If the rest find nothing, the failure is thrown, and section makes it
  // UNAVAILABLE. Refusals are not thrown, so with refusals alone the result is an empty list.
  if (found.length === 0 && failure?.status === 'rejected') throw failure.reason;
  return found;
}

/** What knows whether a child needs attention. */
const ATTENTIVE = [attendanceSection, followupSection, homeworkSection];

/**
 * Gives null for an empty list, which section reads as EMPTY.
 */
const listed = <Item>(items: Item[]) => (items.length > 0 ? { total: items.length, items } : null);

/** All that the school knows of one student, for who teaches the child in the class that keeps the file. */
export async function readPanorama(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  term: TermSelection,
): Promise<StudentProfile360> {
  const { classId, classType, actions } = await openStudentFile(db, ctx, studentId);
  const student = { classId, studentId };
  if (!actions.includes('MEMBER_VIEW')) return closedPanorama(student);

  const { timeZone } = ctx.account;
  // These promises are started here and awaited further down. No await may come between them and
  // the Promise.all, or one that rejects early would have no handler yet and be reported as an
  // unhandled rejection.
  const exams = readExams(db, ctx, studentId);
  const growth = readGrowth(db, timeZone, student, MOST_ENTRIES);
  const followups = readStudentFollowups(db, ctx, student, MOST_ENTRIES);
  const guardians = countActiveGuardians(db, studentId);
  // Term comments are read only when the file is kept by a class of type CLASS; otherwise the
  // section is EMPTY and the timeline gets none.
  const comments = classType === 'CLASS' ? readStudentComments(db, student) : Promise.resolve([]);

  // Matched by position with the readings below, so a section added to one list needs the same
  // place in the other. growthSection has a longer name because growth is already the promise.
  const [
    attendance,
    grades,
    growthSection,
    observations,
    termComment,
    guardianBinding,
    attention,
    mayReadHomework,
    timeline,
    keywords,
    honors,
  ] = await Promise.all([
    section(readAttendance(db, timeZone, studentId)),
    section(exams.then((sat) => (sat.length > 0 ? { recent: sat.flatMap(({ scores }) => scores) } : null))),
    section(growth.then(({ summary }) => summary)),
    section(followups.then(({ noted }) => (noted.total > 0 ? observationsOf(noted) : null))),
    section(comments.then((written) => commentOf(written, term))),
    section(guardians.then((activeCount) => ({ activeCount }))),
    section(
      gathered(readAttention(db, ctx, ATTENTIVE, student, guardians)).then(async (found) => {
        // Awaiting the shared promise again throws its refusal here, which turns the section
        // FORBIDDEN. When something was found this is skipped, and the finding is shown despite
        // the refusal.
        if (found.length === 0) await followups; // who is refused them doesn't know that there is nothing
        return listed(found.map(attentionItem));
      }),
    ),
    section(mayReadTasks(db, ctx, classId)),
    section(
      gathered([
        exams.then(toldByExams),
        growth.then((read) => toldByGrowth(student, read)),
        followups.then((read) => toldByFollowups(classId, read)),
        comments.then(toldByComments),
      ]).then((told) => {
        // The total still counts what the cut to 20 leaves out.
        const newest = newestFirst(told, MOST_ENTRIES);
        return newest.items.length > 0 ? newest : null;
      }),
    ),
    section(readKeywords(db, studentId)),
    section(readHonours(db, studentId)),
  ]);
  // The rights to change things depend on GROWTH_MANAGE alone. isHomeworkHidden compares with
  // false on purpose: if the right could not be read, data is null and nothing is claimed to be
  // hidden.
  return {
    studentId,
    classGroupId: classId,
    allowedActions: [...VIEWS, ...(actions.includes('GROWTH_MANAGE') ? CHANGES : [])],
    attendance,
    grades,
    growth: growthSection,
    observations,
    termComment,
    guardianBinding,
    attention: { ...attention, isHomeworkHidden: mayReadHomework.data === false },
    timeline,
    keywords,
    honors,
  };
}

/**
 * For an asker who may open the file but not view the member. It reads nothing further, so the
 * answer doesn't even reveal which sections have data.
 */
function closedPanorama({ classId, studentId }: { classId: string; studentId: string }): StudentProfile360 {
  const forbidden = { state: 'FORBIDDEN', data: null } as const;
  return {
    studentId,
    classGroupId: classId,
    allowedActions: [],
    attendance: forbidden,
    grades: forbidden,
    growth: forbidden,
    observations: forbidden,
    termComment: forbidden,
    guardianBinding: forbidden,
    attention: forbidden,
    timeline: forbidden,
    keywords: forbidden,
    honors: forbidden,
  };
}

async function readAttendance(db: Db, timeZone: string, studentId: string) {
  const today = todayIn(timeZone);
  // Today counts as one of the 30 days, so on 2026-03-30 the window starts on 2026-03-01.
  const from = addCalendarDays(today, 1 - ATTENDANCE_DAYS);
  const [counts, plans] = await Promise.all([
    countStudentDays(db, studentId, from, today),
    readLeavePlans(db, { studentId, from }),
  ]);
  // A leave plan alone is enough for a section; the counts are then an empty object. Null is kept
  // for when there are neither marks nor plans.
  if (!counts && plans.length === 0) return null;
  // Picks the four fields to pass on, so other fields of a plan don't reach the profile.
  const leavePlans = plans.map(({ id, startDate, endDate, status }) => ({ id, startDate, endDate, status }));
  return { windowDays: ATTENDANCE_DAYS, counts: counts ?? {}, leavePlans };
}

/**
 * total may be larger than the number of items, because the notes are read with a limit.
 */
const observationsOf = ({ total, items }: Awaited<ReturnType<typeof readStudentFollowups>>['noted']) => ({
  total,
  items: items.map(({ id, tag, text, isShared, createdAt }) => ({
    id: String(id),
    dimensionKey: 'followup',
    label: tag ?? '跟进记录',
    value: text,
    sensitivity: isShared ? 'ORGANIZATION' : 'PRIVATE',
    observedAt: shanghaiTimeOf(createdAt),
  })),
});

function commentOf(
  written: Awaited<ReturnType<typeof readStudentComments>>,
  { academicYear, termName }: TermSelection,
) {
  // Year and term must both match. Only the comment's status and time are passed on, not its text;
  // with no match the section is EMPTY.
  const comment = written.find((one) => one.academicYear === academicYear && one.termName === termName);
  return comment ? { academicYear, termName, status: comment.status, updatedAt: comment.updatedAt } : null;
}

/**
 * The kind doubles as the id, so a list must not hold the same kind twice. Its first word becomes
 * the source: ATTENDANCE_EXCEPTION gives ATTENDANCE.
 */
const attentionItem = ({ kind, title, reason, occurredAt, sourceId, deepLink }: Attention): AttentionItem => ({
  id: kind,
  kind,
  source: kind.split('_')[0] ?? kind,
  title,
  reason,
  occurredAt: occurredAt ? shanghaiTimeOf(occurredAt) : null,
  sourceId: sourceId ?? null,
  deepLink,
});

async function readKeywords(db: Db, studentId: string) {
  // Removed keywords stay in the table and are filtered out here; the rest come oldest first.
  const rows = await db
    .select()
    .from(studentKeywords)
    .where(and(eq(studentKeywords.studentId, studentId), isNull(studentKeywords.removedAt)))
    .orderBy(studentKeywords.createdAt);
  const items = rows.map(({ id, keyword, version, createdAt, updatedAt }) => ({
    ...{ id, keyword, version },
    createdAt: shanghaiTimeOf(createdAt),
    updatedAt: shanghaiTimeOf(updatedAt),
  }));
  return items.length > 0 ? { maxItems: MOST_KEYWORDS, items } : null;
}

async function readHonours(db: Db, studentId: string) {
  // Honours awarded on the same day are ordered by when they were entered, the latest first.
  const rows = await db
    .select()
    .from(studentHonours)
    .where(and(eq(studentHonours.studentId, studentId), isNull(studentHonours.archivedAt)))
    .orderBy(desc(studentHonours.awardedOn), desc(studentHonours.createdAt));
  // The two named fields are dropped and the rest is spread, so a column added to the table would
  // go out with the profile as well.
  return listed(
    rows.map(({ studentId: _, archivedAt: _live, createdAt, updatedAt, ...honour }) => ({
      ...honour,
      createdAt: shanghaiTimeOf(createdAt),
      updatedAt: shanghaiTimeOf(updatedAt),
    })),
  );
}
