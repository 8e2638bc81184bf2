/*
 * Measures how fast the growth reads answer over a large ledger. The first setup fills the
 * database and leaves `classId` and `studentId` pointing into the last class made, which the four
 * measurements then read through the client functions. The filling must end with the sign-in,
 * since those calls are made as the teacher it built.
 */
import { sql } from 'drizzle-orm';
import { bench } from 'vitest';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass } from '#roster/service/testing.ts';
import { vacuum } from '#service/database/vacuum.ts';
import { runTestService } from '#service/testing.ts';
import {
  fetchGrowthEvaluationSummary,
  listGrowthBalances,
  listGrowthBalancesForPeriod,
  listGrowthTransactions,
} from '../../client/growth-ledger.ts';

// A school year of evaluations in six classes, 198,000 entries: `npm run bench -- growth`. Every open growth page asks
// for the balances each five seconds.
const CLASSES = 6;
const STUDENTS = 55;
const ENTRIES_EACH = 600;

const service = runTestService();
let classId = '';
let studentId = '';

async function fillSchool() {
  if (classId) return; // asked once for the warm-up and once more for the runs
  const { db } = service;
  const teacher = await buildTeacher(db);
  for (let made = 0; made < CLASSES; made += 1) {
    classId = await buildClass(db, teacher.accountId, teacher);
    const { rows } = await db.execute<{ id: string }>(sql`
      insert into students (account_id, full_name, student_no)
      select ${teacher.accountId}, '学生' || place, place::text from generate_series(1, ${STUDENTS}::int) place returning id`);
    studentId = rows[0]?.id ?? '';
    // Joined once as a list of SQL rows, because both the memberships and the ledger entries are
    // built from it.
    const ids = sql.join(
      rows.map(({ id }) => sql`(${id}::uuid)`),
      sql`, `,
    );
    await db.execute(sql`
      insert into class_memberships (class_id, class_type, student_id) select ${classId}, 'CLASS', id from (values ${ids}) pupil (id)`);
    // Gives each student 600 entries eight hours apart, so 4,800 hours or 200 days back from now.
    // `right(code, -5)` cuts `RULE-` off and leaves the number: entry 55 gets `RULE-7`, as 55 % 48
    // = 7.
    await db.execute(sql`
      with rules as (
        insert into growth_rules (class_id, code, name, growth_value_delta, bean_delta, dimension_key, category)
        select ${classId}, 'RULE-' || place, '规则' || place, 2, 2, 'MORAL', '德' from generate_series(0, 47) place
        returning id, right(code, -5)::int place)
      insert into growth_ledger (batch_id, class_id, student_id, rule_id, rule_name, dimension_key,
        growth_value_delta, bean_delta, occurred_at)
      select gen_random_uuid(), ${classId}, pupil.id, rules.id, '规则', 'MORAL', 2, 2,
        now() - make_interval(hours => (entry * 8)::int)
      from generate_series(1, ${ENTRIES_EACH}::int) entry cross join (values ${ids}) pupil (id)
      join rules on place = entry % 48`);
  }
  await vacuum(db);
  signInAs(service, teacher);
}

/**
 * Takes a function rather than a promise or an id, so that `classId` and `studentId` are read when
 * the work runs, after `fillSchool` has set them.
 */
const measure = (name: string, work: () => Promise<unknown>) =>
  bench(name, async () => void (await work()), { setup: fillSchool, iterations: 100 });

measure('the balances of a class with 33,000 entries', () => listGrowthBalances(classId));
measure('those of this month', () => listGrowthBalancesForPeriod(classId, 'THIS_MONTH'));
measure("a student's latest entries", () => listGrowthTransactions(classId, studentId));
measure('what a student was praised for in ninety days', () => fetchGrowthEvaluationSummary(classId, studentId));
