/*
 * Fills the console with sample data by running the sample functions of its areas one after
 * another, on the same database handle. A failure in one stops those after it.
 */
import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleInterfaces } from '../analytics/service/interfaces/sample.ts';
import { sampleLocations } from '../analytics/service/locations/sample.ts';
import { sampleTelemetry } from '../analytics/service/sample.ts';
import { sampleOperators } from './members/sample.ts';
import { samplePeopleNotes } from './people/sample.ts';
import { samplePublicResources } from './public-resources/sample.ts';

export async function sampleConsole(db: Db, people: SamplePeople, _classIds: string[], filesFolder: string) {
  await sampleOperators(db);
  await samplePeopleNotes(db, people);
  // The one step here that is given the files folder, as its tables are also written to disk.
  await samplePublicResources(db, filesFolder);
  await sampleTelemetry(db);
  await sampleInterfaces(db);
  await sampleLocations(db);
}
