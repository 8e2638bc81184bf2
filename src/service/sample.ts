import { samplePeople } from '#core/service/sample.ts';
import { sampleClasses } from '#roster/service/sample.ts';
import type { Db } from './database/db.ts';

/** Fills an empty database with a school that one can believe in. Each area adds its part. */
export async function fillWithSample(db: Db) {
  const people = await samplePeople(db);
  await sampleClasses(db, people);
}
