/*
 * Fills the grades part of the sample: exams for the sample people first, then homework for the
 * given classes.
 */
import type { SamplePeople } from '#core/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleHomework } from './checkin/sample.ts';
import { sampleExams } from './sample-exams.ts';

export async function sampleGrades(db: Db, people: SamplePeople, classIds: string[]) {
  await sampleExams(db, people);
  await sampleHomework(db, people, classIds);
}
