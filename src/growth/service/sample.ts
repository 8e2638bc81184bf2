/*
 * Runs the sample makers for each class that readSampleClasses gives, one after another. The
 * position of the class in that list is the seed, so each class has its own.
 */
import { readSampleClasses } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { sampleBadges } from './badges/sample.ts';
import { sampleBehavior } from './behavior-stats/sample.ts';
import { sampleEvaluations } from './ledger/sample.ts';
import { sampleScheme, sampleShop } from './shop/sample.ts';

/** A term in every class: praise by the hour, a shop, pets, and what was noticed beside. */
export async function sampleGrowth(db: Db) {
  const withScheme = new Set<string>();
  for (const [seed, sampleClass] of (await readSampleClasses(db)).entries()) {
    await sampleEvaluations(db, sampleClass, seed);
    await sampleShop(db, sampleClass, seed);
    await sampleBehavior(db, sampleClass, seed);
    await sampleBadges(db, sampleClass);
    const teacher = `${sampleClass.accountId} ${sampleClass.teacherId}`;
    // Schemes belong to a user within an account, so a teacher of several classes gets one only
    // with the first.
    if (!withScheme.has(teacher)) await sampleScheme(db, sampleClass);
    withScheme.add(teacher);
  }
}
