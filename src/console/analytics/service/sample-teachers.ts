/*
 * Invents teachers and describes how they behave, as lists of steps that are turned into events
 * elsewhere. Weighted lists hold the ways to begin and the later visits. For each given moment
 * addTeachers registers one teacher, picks her beginning and habits and, where the beginning has a
 * class, stores it with its pupils. The dates of the class follow from the moment, so that they
 * fit the events told later.
 */
import { sql } from 'drizzle-orm';
import { registerTeacher } from '#core/service/registration.ts';
import type { drawer } from '#roster/service/sample.ts';
import { classes, classStaff } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { UsageEventName } from '../model/behavior-presets-model.ts';

/** A page, and what is done there; `!` marks what fails. */
export type Step = [path: string, ...events: (UsageEventName | `${UsageEventName}!`)[]];

const classMade: Step = ['/', 'class_created'];
/**
 * Each of these lists contains the one before, so whoever reaches a later stage of the import has
 * also reported the earlier ones.
 */
const opened = ['student_import_opened'] as const;
const started = [...opened, 'student_import_started'] as const;
const mapped = [...started, 'student_import_mapping_reached'] as const;
const imported = [...mapped, 'student_import_succeeded', 'roster_imported'] as const;

interface Beginning {
  /** How many of a hundred begin like this. */
  share: number;
  /**
   * The events here should agree with students below, as the steps become events while the class
   * and its pupils are stored separately.
   */
  steps: Step[];
  /** None at all: she has no class. */
  students?: number;
  /**
   * Without it she comes back just for LOOKS, and for three days.
   */
  teaches?: boolean;
}

/** Names on paper become a class. Each line gets further than the one before; most of those who stop do so at the fields. */
const BEGINNINGS: Beginning[] = [
  { share: 8, steps: [['/'], ['/tools/calendar']] },
  { share: 5, steps: [classMade], students: 0 },
  { share: 4, steps: [classMade, ['/class/roster']], students: 0 },
  { share: 5, steps: [classMade, ['/class/roster', ...opened]], students: 0 },
  { share: 4, steps: [classMade, ['/class/roster', ...started]], students: 0 },
  { share: 14, steps: [classMade, ['/class/roster', ...mapped, 'student_import_failed!']], students: 0 },
  { share: 3, steps: [classMade, ['/class/roster', ...imported]], students: 6 },
  { share: 5, steps: [classMade, ['/class/roster', ...imported]], students: 41 },
  { share: 47, steps: [classMade, ['/class/roster', ...imported]], students: 44, teaches: true },
  { share: 5, steps: [classMade, ['/class/roster', ...opened, 'student_added']], students: 12, teaches: true },
];
/**
 * The shares add up to 100, so this has 100 places and an index stands for one in a hundred.
 */
const beginnings = BEGINNINGS.flatMap((beginning) => Array<Beginning>(beginning.share).fill(beginning));

/**
 * The copies are one and the same array, so a visit taken from these lists must not be changed in
 * place.
 */
const repeated = (times: number, ...steps: Step[]) => Array<Step[]>(times).fill(steps);

/** What somebody who teaches does in one go, as often as it happens. */
const TEACHING = [
  ...repeated(4, ['/'], ['/class/attendance', 'attendance_submitted']),
  ...repeated(2, ['/'], ['/growth/evaluate', 'behavior_point_recorded', 'behavior_point_recorded']),
  ...repeated(1, ['/class/attendance', 'attendance_submitted'], ['/growth/evaluate', 'behavior_point_recorded']),
  ...repeated(1, ['/'], ['/tasks/assignments', 'homework_published']),
];
const OTHER_WORK = [
  ...repeated(6, ['/'], ['/tools/calendar'], ['/tools/timetable']),
  ...repeated(5, ['/'], ['/class/roster'], ['/class/roster/:id']),
  ...repeated(4, ['/'], ['/data/grades', 'grade_entered', 'grade_entered']),
  ...repeated(3, ['/'], ['/tasks/assignments', 'homework_published']),
  ...repeated(3, ['/'], ['/tools/seating', 'seating_saved']),
  ...repeated(1, ['/data/grades', 'grade_imported!', 'grade_imported']),
  ...repeated(1, ['/class/attendance', 'attendance_submitted!', 'attendance_submitted']),
  ...repeated(1, ['/class/roster', 'guardian_invited']),
  ...repeated(1, ['/class/roster', ...opened, 'student_added']),
  ...repeated(1, ['/class/roster', ...imported]),
  ...repeated(1, ['/growth/term-comments', 'term_comment_published']),
];
/**
 * TEACHING counts twice: 16 of these 43 visits come from it.
 */
export const VISITS = [...TEACHING, ...TEACHING, ...OTHER_WORK];

/** Who has no class looks in a few times more. */
export const LOOKS: Step[][] = [[['/']], [['/'], ['/tools/calendar']], [['/'], ['/tools/timer']]];

/**
 * Carries one teacher from here to the telemetry, which plays the beginning once and then picks
 * from visits day by day.
 */
export interface SampleTeacher {
  userId: number;
  /**
   * The moment she is meant to have registered, whatever time her rows were written.
   */
  registeredAt: Date;
  /** What she does first. */
  beginning: Step[];
  /** What she does later: everybody has habits. */
  visits: Step[][];
  /** For how many days. */
  stays: number;
}

/** Of who teaches. Half of them stay. */
const STAYS = [4, 4, 5, 8, 12, 20, 35, 99, 99, 99, 99, 99, 99, 99];

/**
 * Spreading the text gives one surname for each character.
 */
const SURNAMES = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗'];
const NAMES = ['雅琴', '建国', '思敏', '海燕', '志强', '晓东', '文静', '立新', '丽华', '春梅'];
/**
 * Someone who came by WECHAT or SSO gets a phone identity below, as just EMAIL is treated apart.
 */
const METHODS = ['PHONE', 'PHONE', 'WECHAT', 'PHONE', 'EMAIL', 'SSO', 'PHONE'] as const;
const MINUTE_MS = 60_000;

/** Of other schools, as figures in the console: one registers at each of these moments and makes her class. */
export async function addTeachers(db: Db, moments: Date[], draw: ReturnType<typeof drawer>): Promise<SampleTeacher[]> {
  const drawName = () => draw.pick(SURNAMES) + draw.pick(NAMES);
  const teachers: SampleTeacher[] = [];
  for (const [index, registeredAt] of moments.entries()) {
    // Four digits, so that position 7 gives 0007; it keeps the phone numbers, mail names and class
    // codes distinct.
    const number = String(index).padStart(4, '0');
    const method = METHODS[index % METHODS.length] ?? 'PHONE';
    const identity =
      method === 'EMAIL'
        ? { kind: 'EMAIL', subject: `teacher${number}@school.test` }
        : { kind: 'PHONE', subject: `1390000${number}` };
    // The moment is not passed on here; sampleTelemetry writes it to the user afterwards.
    const { userId, accountId } = await registerTeacher(db, { displayName: drawName(), identity, method });
    // 37 and 100 have no common factor, so any hundred teachers in a row meet each place once and
    // the shares come out exactly. Neighbours still differ: positions 0 to 3 take places 0, 37, 74
    // and 11, which are a look round, a failed import, a teacher at work and a class without
    // pupils.
    const { steps, students, teaches } = beginnings[(index * 37) % beginnings.length] as Beginning;
    // The first habit comes from TEACHING, so whoever teaches does at least some of its work.
    const habits = [draw.pick(TEACHING), ...Array.from({ length: draw.below(6) }, () => draw.pick(VISITS))];
    const later = teaches ? { visits: habits, stays: draw.pick(STAYS) } : { visits: LOOKS, stays: 3 };
    teachers.push({ userId, registeredAt, beginning: steps, ...later });
    // Undefined means no class, while 0 means a class without pupils, so a test for falsy would
    // lose those classes. She has been added to the list already.
    if (students === undefined) continue;

    // Her first visit begins five minutes after registering and reports class_created soon after,
    // which fits six. The pupils follow at eleven minutes, still in the past, as the caller leaves
    // out moments of the last fifteen.
    const createdAt = new Date(registeredAt.getTime() + 6 * MINUTE_MS);
    const joinedAt = new Date(createdAt.getTime() + 5 * MINUTE_MS).toISOString();
    const classId = await insertRow(db, classes, {
      accountId,
      name: `七年级${1 + draw.below(9)}班`,
      code: number,
      createdAt,
    });
    await db.insert(classStaff).values({ classId, userId, role: 'OWNER', duty: 'HOMEROOM' });
    // One statement stores the pupils and puts the returned ids into the class. ordinality numbers
    // them from 1. sql.param keeps the names one array parameter, where a bare array would be
    // spread into a list. With no names, nothing is inserted.
    await db.execute(sql`
      with pupils as (
        insert into students (account_id, full_name, student_no, created_at)
        select ${accountId}, name, n, ${joinedAt}
        from unnest(${sql.param(Array.from({ length: students }, drawName))}::text[]) with ordinality pupil (name, n)
        returning id
      )
      insert into class_memberships (class_id, class_type, student_id, joined_at)
      select ${classId}, 'CLASS', id, ${joinedAt} from pupils`);
  }
  return teachers;
}
