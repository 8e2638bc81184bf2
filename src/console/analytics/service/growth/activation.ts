/*
 * Counts the rows of `teacher_facts` by stage number and sets the counts against the stage keys
 * and their labels.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { ACTIVATION_STAGES } from '../../../contract/people.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import { STAGE_KEYS } from '../../../service/people/facts.ts';

/** How many teachers stand at each stage of their activation. */
export const activationOverview = (db: Db) =>
  keptAnswer(db, 'activation', async () => {
    const generatedAt = new Date().toISOString();
    const { rows } = await db.execute<{ stage: number; users: number }>(sql`
      select stage, count(*)::int as users from teacher_facts group by 1`);
    // Stages count from 1 and keys from 0, so the order of `STAGE_KEYS` decides which count a key
    // gets. A stage without teachers has no row and shows 0.
    const counted = new Map(rows.map(({ stage, users }) => [stage, users]));
    return {
      generatedAt,
      stages: STAGE_KEYS.map((key, index) => ({
        key,
        label: ACTIVATION_STAGES[key],
        users: counted.get(index + 1) ?? 0,
      })),
    };
  });
