import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleHomework } from './checkin/sample.ts';

export async function sampleGrades(db: Db, _people: SamplePeople, _classIds: string[]) {
  await sampleHomework(db);
}
