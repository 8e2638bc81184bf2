/*
 * Fills the ledger of one class with made-up evaluations for the last twelve weeks. The rules are
 * inserted first, since every entry needs the id of one. Single entries are drawn per student and
 * school day, a few of them get a reversal, and each Monday adds one entry for the whole class.
 * All of it is gathered in memory, cut off shortly before the present and written in a single
 * statement.
 */
import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import { addCalendarDays, calendarDaysUpTo, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import { drawer } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { type EvaluationTag, evaluationTemplateCatalogue } from '../../model/evaluation-tags.ts';
import { growthDimensionFromCategory } from '../../model/growth-dimensions.ts';
import { growthRules } from '../tables.ts';

const WEEKS = 12;

// The more common one is, the further in front it stands.
const PRAISES = (
  'ACADEMIC-04 MORAL-05 ACADEMIC-05 LABOR-02 ACADEMIC-02 MORAL-06 PHYSICAL-02 ACADEMIC-06 LABOR-03 ACADEMIC-03 ' +
  'MORAL-03 ACADEMIC-10 AESTHETIC-05 PHYSICAL-04 LABOR-05 ACADEMIC-09 MORAL-04 AESTHETIC-01 LABOR-04 PHYSICAL-03'
).split(' ');
const COMPLAINTS = 'ACADEMIC-I3 ACADEMIC-I1 MORAL-I1 ACADEMIC-I2 LABOR-I1'.split(' ');
/** On Monday, after the flag was raised, the whole class gets it. */
const OF_ALL = 'MORAL-07';

/**
 * A tag of the catalogue together with the id of the row made from it.
 */
type Rule = EvaluationTag & { id: string };

/**
 * One ledger row before it is written. The field names must equal the column names in the
 * jsonb_to_recordset list below, as a key that is not found there becomes null.
 */
interface Entry {
  /**
   * Made here and not by the database, so that a reversal can name its entry before either is
   * stored.
   */
  id: string;
  batch: string;
  student: string;
  rule: string;
  name: string;
  dimension: string | null;
  mode: 'INDIVIDUAL' | 'GROUP';
  /**
   * Booked twice, as growth value and as beans.
   */
  points: number;
  reason: string | null;
  reverses: string | null;
  /**
   * Milliseconds since the epoch; the insert divides by 1000 because to_timestamp takes seconds.
   */
  at: number;
}

/** A term of evaluations up to this minute, most of them praise; who is praised often is so all term long. */
export async function sampleEvaluations(db: Db, { classId, teacherId, studentIds }: SampleClass, seed: number) {
  const rules = await makeRules(db, classId);
  const draw = drawer(seed * 4099 + 7);
  const today = shanghaiToday();
  // Keeps Monday to Friday: Friday is Monday plus 4 and stays, Saturday is Monday plus 5 and falls
  // out. Of 84 days in a row 60 remain.
  const days = calendarDaysUpTo(today, 7 * WEEKS).filter((day) => day < addCalendarDays(mondayOf(day), 5));
  const entryOf = (student: string, code: string, at: number): Entry => {
    const { id, name, category, growthValueDelta } = rules.get(code) as Rule;
    return {
      id: randomUUID(),
      batch: randomUUID(),
      student,
      rule: id,
      name,
      dimension: growthDimensionFromCategory(category),
      mode: 'INDIVIDUAL',
      points: growthValueDelta,
      reason: null,
      reverses: null,
      at,
    };
  };
  const moment = (day: string) => Date.parse(`${day}T08:00:00+08:00`) + draw.below(9 * 3600) * 1000;

  const single = studentIds.flatMap((student) => {
    // Drawn once per student, outside the filter over the days, so it holds for the whole term. A
    // draw of 30 gives 0.45, an entry on somewhat under half of the days.
    const zeal = 0.15 + draw.below(60) / 100;
    return days
      .filter(() => draw.chance(zeal))
      .map((day) =>
        entryOf(student, draw.chance(0.88) ? draw.pickCommon(PRAISES) : draw.pickCommon(COMPLAINTS), moment(day)),
      );
  });
  // The copy keeps student, rule and batch, but has its own id and the opposite points, so both
  // add up to 0.
  const mistaken = single
    .filter(() => draw.chance(0.004))
    .map((entry) => ({
      ...entry,
      id: randomUUID(),
      points: -entry.points,
      reason: '点错了人',
      reverses: entry.id,
      at: entry.at + 90_000,
    }));
  const ofAll = days
    .filter((day) => day === mondayOf(day))
    .flatMap((day) => {
      // Made once per Monday and spread last, so all students get the same batch and time in place
      // of their own.
      const shared = { batch: randomUUID(), mode: 'GROUP' as const, at: Date.parse(`${day}T07:55:00+08:00`) };
      return studentIds.map((student) => ({ ...entryOf(student, OF_ALL, 0), ...shared }));
    });
  // Drops what still lies ahead today. A reversal is 90 seconds later than its entry, so whenever
  // it passes, its entry has passed too.
  const booked = [...single, ...ofAll, ...mistaken].filter(({ at }) => at < Date.now() - 90_000);
  // All rows travel as one JSON parameter, so their number does not run into the limit on bind
  // parameters.
  await db.execute(sql`
    insert into growth_ledger (id, batch_id, class_id, student_id, rule_id, rule_name, dimension_key, type, target_mode,
      growth_value_delta, bean_delta, reason, reversal_of_id, created_by, occurred_at, created_at)
    select id, batch, ${classId}, student, rule, name, dimension,
      case when reverses is null then 'EVALUATION' else 'REVERSAL' end, mode,
      points, points, reason, reverses, ${teacherId}, to_timestamp(at / 1000.0), to_timestamp(at / 1000.0)
    from jsonb_to_recordset(${JSON.stringify(booked)}) as entry (id uuid, batch uuid, student uuid, rule uuid, name text,
      dimension text, mode text, points int, reason text, reverses uuid, at float8)`);
}

/** The class has a rule for each tag that was ever used. */
async function makeRules(db: Db, classId: string): Promise<Map<string, Rule>> {
  const used = [...PRAISES, OF_ALL, ...COMPLAINTS].map((code) => `EVAL-${code}`);
  const tags = evaluationTemplateCatalogue.filter(({ code }) => used.includes(code));
  // A rule whose category gives no dimension is stored under MORAL, while its ledger entries keep
  // null.
  const made = await db
    .insert(growthRules)
    .values(
      tags.map((tag) => ({ ...tag, classId, dimensionKey: growthDimensionFromCategory(tag.category) ?? 'MORAL' })),
    )
    .returning({ id: growthRules.id, code: growthRules.code });
  // Ids are matched by code, so the order of the returned rows does not matter.
  const ids = new Map(made.map(({ id, code }) => [code, id]));
  return new Map(tags.map((tag) => [tag.code.replace('EVAL-', ''), { ...tag, id: ids.get(tag.code) as string }]));
}
