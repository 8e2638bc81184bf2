import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';

export async function sampleConsole(_db: Db, _people: SamplePeople, _classIds: string[]) {}
