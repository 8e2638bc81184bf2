import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleFollowups } from './followups/sample.ts';

export async function sampleAttendance(db: Db, people: SamplePeople, classIds: string[]) {
  const [firstClass = ''] = classIds;
  await sampleFollowups(db, people, firstClass);
}
