import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

export const SHORTEST_DUTY_NAME = 2;
export const LONGEST_DUTY_NAME = 80;
export const MOST_DUTY_TASKS = 20;
export const LONGEST_DUTY_TASK = 80;
/** Of the rules and of the remarks below the table. */
export const LONGEST_DUTY_TEXT = 2000;
/** Of the text in a cell, and of a note to one student there. */
export const LONGEST_DUTY_NOTE = 200;
export const MOST_CYCLE_DAYS = 7;

const name = trimmedText(LONGEST_DUTY_NAME, SHORTEST_DUTY_NAME);
const task = z.string().check(z.regex(/\S/), z.maxLength(LONGEST_DUTY_TASK));
const weekday = z.int().check(z.minimum(1), z.maximum(7));
const longText = z.string().check(z.maxLength(LONGEST_DUTY_TEXT));
const note = z.string().check(z.maxLength(LONGEST_DUTY_NOTE));

/** The text of a cell, beside or instead of students. Weekdays count from 1 for Monday. */
const dutyCellNote = z.object({ task, weekday, text: note });

/** Fields that this version doesn't know are kept and sent back. */
export const dutyLayout = z.looseObject({
  /** The rows, in order. One may have several lines. */
  tasks: z
    .array(task)
    .check(z.minLength(1), z.maxLength(MOST_DUTY_TASKS))
    .check(z.refine((tasks) => new Set(tasks).size === tasks.length)),
  rules: longText,
  remarks: longText,
  cellNotes: z.array(dutyCellNote),
});

/** A student may have left the class by now. */
const dutyAssignment = z.object({ studentId: z.uuid(), weekday, task, note: z.nullable(note) });
const assignments = z.array(dutyAssignment);

const beginning = { classId: z.uuid(), name, startDate: z.iso.date() };
export const newDutyRoster = z.object({
  ...beginning,
  cycleDays: z.int().check(z.minimum(1), z.maximum(MOST_CYCLE_DAYS)),
});
export const newDutyRosterFromResource = z.object({ ...beginning, resourceId: z.uuid(), revisionId: z.uuid() });
export const dutyRosterGrid = z.object({ name, layout: dutyLayout, assignments });
export const newDutyRosterSnapshot = z.object({ classId: z.uuid(), name, layout: dutyLayout, assignments });
export const dutyRosterSnapshotChange = z.object({ name });

export type DutyCellNote = z.infer<typeof dutyCellNote>;
export type DutyLayout = z.infer<typeof dutyLayout>;
export type DutyAssignment = z.infer<typeof dutyAssignment>;
export type NewDutyRoster = z.infer<typeof newDutyRoster>;
export type NewDutyRosterFromResource = z.infer<typeof newDutyRosterFromResource>;
/** What a teacher edits and saves as a whole. */
export type DutyRosterGrid = z.infer<typeof dutyRosterGrid>;
export type NewDutyRosterSnapshot = z.infer<typeof newDutyRosterSnapshot>;

export interface DutyRosterRecord {
  id: string;
  name: string;
  /** From Monday. */
  cycleDays: number;
  version: number;
  /** A new one has none: it begins with the usual duties. */
  layout?: DutyLayout | null;
}

export interface DutyStudent {
  id: string;
  fullName: string;
  studentNo: string;
}

export interface DutyRosterContext {
  class: { id: string; name: string };
  roster: DutyRosterRecord | null;
  /** With the names of those who have left, as long as they are known. */
  assignments: (DutyAssignment & { fullName: string })[];
  students: DutyStudent[];
}

export interface DutyRosterSnapshot {
  id: string;
  name: string;
  layout: DutyLayout;
  assignments: DutyAssignment[];
  createdAt: string;
}

/** A layout that the resource centre publishes. */
export interface DutyTemplate {
  cycleDays: number;
  layout: DutyLayout;
}
