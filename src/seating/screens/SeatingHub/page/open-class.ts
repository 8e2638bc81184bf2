/*
 * Builds the first draft of a class without waiting for a request, from the rule memory, the seat
 * snapshots and the cached plan that this browser holds.
 */
import { readCachedSeatingPlan } from '#roster/client/seating-plan.ts';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { readSeatSnapshots } from '../../../client/seat-snapshots.ts';
import { openSeatingDraft } from '../../../model/class-settings.ts';
import { planRead } from '../../../model/plan-steps.ts';
import { historyFromSnapshots } from '../../../model/seat-snapshots.ts';
import type { SeatingDraft, SeatingMode } from '../../../model/seating-draft.ts';
import type { SeatingStudent } from '../../../model/solver-records.ts';

/** The page as this browser left the class, with its plan at once. What the service has comes later. */
export function openClass(classId: string, students: readonly SeatingStudent[], mode: SeatingMode): SeatingDraft {
  const opened = openSeatingDraft({ classId, students, mode, memory: readSeatingRuleMemory(classId) });
  const snapshots = readSeatSnapshots(classId);
  const input = { ...opened.input, previousHistory: historyFromSnapshots(snapshots) };
  const draft = { ...opened, snapshots, input };
  const record = readCachedSeatingPlan(classId);
  // planRead makes a step from draft to draft, the same one that later takes in the service's
  // answer. It gets the draft with snapshots and history already in place; without a cached record
  // that draft is returned as it is.
  return record ? planRead(record)(draft) : draft;
}
