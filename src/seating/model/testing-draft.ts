/*
 * Makes classes for tests and a seating draft that already has a plan. buildDraft opens the draft
 * first, solves the very input it carries, and hands that single result to candidatesArrived, so
 * plan and draft belong together.
 */
import { openSeatingDraft } from './class-settings.ts';
import type { SeatingRuleMemory } from './rule-memory.ts';
import { candidatesArrived, type SeatingDraft, type SeatingMode } from './seating-draft.ts';
import { solveSeating } from './solve-seating.ts';
import type { SeatingStudent } from './solver-records.ts';

/** Children s1, s2 and so on, boys and girls in turn. */
export const buildClass = (size: number, change?: (index: number) => Partial<SeatingStudent>): SeatingStudent[] =>
  Array.from({ length: size }, (_, index) => ({
    id: `s${index + 1}`,
    displayName: `学生${index + 1}`,
    gender: index % 2 ? 'F' : 'M',
    academicGroup: null,
    enrollmentStatus: 'ATTENDING',
    ...change?.(index),
  }));

/** The page with its first plan. */
export function buildDraft({
  students = buildClass(6),
  mode = 'chart',
  memory,
}: {
  /**
   * Six by default, s1 to s6, with no academic group and all attending.
   */
  students?: SeatingStudent[];
  mode?: SeatingMode;
  memory?: SeatingRuleMemory;
} = {}): SeatingDraft {
  const draft = openSeatingDraft({ classId: 'class', students, mode, memory });
  return candidatesArrived([solveSeating(draft.input)])(draft);
}
