import { type BrowserStore, browserStore } from '#core/browser-store.ts';
import { parseSeatingRuleMemory, type SeatingRuleMemory } from '../model/rule-memory.ts';

const memoryOf = (classId: string): BrowserStore<SeatingRuleMemory | undefined> =>
  browserStore(`kelvo:seating-rule-memory:${classId}`, parseSeatingRuleMemory);

/** The seating set-up of a class as this browser knows it. */
export const readSeatingRuleMemory = (classId: string): SeatingRuleMemory | undefined => memoryOf(classId).read();

/** Works on what stands there by now. Without room in the browser the page goes on, and forgets when it is closed. */
export function changeSeatingRuleMemory(
  classId: string,
  make: (stored: SeatingRuleMemory | undefined) => SeatingRuleMemory,
): void {
  memoryOf(classId).change(make);
}
