import type { SamplePeople } from '#core/service/sample.ts';
import { readSampleClasses } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleChores } from './chores/sample.ts';
import { sampleDuty } from './duty/sample.ts';

export async function sampleClassOrg(db: Db, _people: SamplePeople, _classIds: string[]) {
  for (const sampleClass of await readSampleClasses(db)) {
    await sampleDuty(db, sampleClass);
    await sampleChores(db, sampleClass);
  }
}
