import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { samplePublicResources } from './public-resources/sample.ts';

export async function sampleConsole(db: Db, _people: SamplePeople, _classIds: string[], filesFolder: string) {
  await samplePublicResources(db, filesFolder);
}
