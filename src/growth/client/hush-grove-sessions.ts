/*
 * Starts and completes the quiet sessions of a class. The id in the answer to the start is what
 * completing takes.
 */
import { dailyWorkWrite, ofClass } from '#core/request/daily-work.ts';
import type { HushGroveSession } from '../contract/class-pets.ts';

export async function startHushGroveSession(classId: string, durationMinutes: number): Promise<HushGroveSession> {
  // The contract allows whole minutes from 5 to 1440. The answer is cast, not checked.
  return (await dailyWorkWrite('POST', ofClass(classId, 'hush-grove/sessions'), {
    durationMinutes,
  })) as HushGroveSession;
}

export async function completeHushGroveSession(sessionId: string): Promise<HushGroveSession> {
  const path = `hush-grove/sessions/${encodeURIComponent(sessionId)}/complete`;
  // The session type has no version, so 1 is sent each time.
  return (await dailyWorkWrite('POST', path, { expectedVersion: 1 })) as HushGroveSession;
}
