/*
 * Fills the sample classes with charts, grants, leave, duty and chores, one class after another.
 */
import type { SamplePeople } from '#core/service/sample.ts';
import { readSampleClasses } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleChart } from './cadre/sample.ts';
import { sampleChores } from './chores/sample.ts';
import { sampleDuty } from './duty/sample.ts';
import { sampleGrants } from './grants/sample.ts';
import { sampleLeave } from './leave/sample.ts';

/**
 * The classes are read from the database, so they must be stored before this runs. Each step is
 * awaited, and a failure stops all that follow.
 */
export async function sampleClassOrg(db: Db, _people: SamplePeople, _classIds: string[]) {
  for (const sampleClass of await readSampleClasses(db)) {
    await sampleChart(db, sampleClass);
    await sampleGrants(db, sampleClass);
    await sampleLeave(db, sampleClass);
    await sampleDuty(db, sampleClass);
    await sampleChores(db, sampleClass);
  }
}
