import { randomUuidV4 } from '#core/random-uuid.ts';
import { isAnswered } from '#core/request/errors.ts';
import { isStale } from '#roster/client/request.ts';
import { saveSeatingPlan } from '#roster/client/seating-plan.ts';
import type { SeatingPlanRecord, SeatPlanRecord } from '#roster/contract/seating-plan.ts';

interface Save {
  classId: string;
  expectedVersion: number;
  plan: SeatPlanRecord;
}

/** A save without an answer by then counts as unanswered. */
const PATIENCE_MS = 30_000;
const UNANSWERED = '网络没有响应，座位表可能还没有保存。请再次点击“保存并应用”。';

/**
 * Saves plans so that a lost answer does no harm. The same plan saved again is the same save. Another one that finds a newer
 * version first asks whether that is what was saved before.
 */
export function createPlanSaver() {
  let unanswered: (Save & { key: string }) | null = null;

  async function send(save: Save & { key: string }, signal: AbortSignal): Promise<SeatingPlanRecord> {
    const { classId, expectedVersion, plan, key } = save;
    unanswered = save;
    const patience = new AbortController();
    const giveUp = () => patience.abort();
    const timer = setTimeout(giveUp, PATIENCE_MS);
    signal.addEventListener('abort', giveUp);
    try {
      const record = await saveSeatingPlan(classId, { expectedVersion, plan }, key, patience.signal);
      unanswered = null;
      return record;
    } catch (error) {
      if (isAnswered(error)) unanswered = null;
      if (patience.signal.aborted && !signal.aborted) throw new Error(UNANSWERED);
      throw error;
    } finally {
      clearTimeout(timer);
      signal.removeEventListener('abort', giveUp);
    }
  }

  return async function savePlan(save: Save, signal: AbortSignal): Promise<SeatingPlanRecord> {
    const before = unanswered?.classId === save.classId ? unanswered : null;
    if (before?.expectedVersion === save.expectedVersion && isSamePlan(before.plan, save.plan))
      return send(before, signal);
    try {
      return await send({ ...save, key: randomUuidV4() }, signal);
    } catch (error) {
      if (!before || !isStale(error)) throw error;
      const { version } = await send(before, signal).catch(() => Promise.reject(error));
      return send({ ...save, expectedVersion: version, key: randomUuidV4() }, signal);
    }
  };
}

const isSamePlan = (a: SeatPlanRecord, b: SeatPlanRecord) => JSON.stringify(a) === JSON.stringify(b);
