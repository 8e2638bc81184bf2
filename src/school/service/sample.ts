/*
 * Fills the sample school by running its four parts one after another on the same database and
 * people; only the teaching part is given the class ids.
 */
import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleClubs } from './clubs/sample.ts';
import { sampleSignOn } from './sign-on/sample.ts';
import { sampleTeaching } from './teaching/sample.ts';
import { sampleUnits } from './units/sample.ts';

export async function sampleSchool(db: Db, people: SamplePeople, classIds: string[]) {
  await sampleTeaching(db, people, classIds);
  await sampleClubs(db, people);
  await sampleSignOn(db, people);
  await sampleUnits(db, people);
}
