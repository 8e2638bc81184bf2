import * as z from 'zod/mini';
import { SEATING_SNAPSHOT_ID_PATTERN } from './private-profile.ts';
import { isWithoutRepeats, time, whole } from './values.ts';

const SEATING_PLAN_CONTRACT = 'class-seating-plan-v1';

const LARGEST_ROOM = 50;
const MOST_SEATS = 500;
const MOST_REMARKS = 100;
const LARGEST_SEED = 4_294_967_295;

/** Versions 1 to 5, letters of either case. */
const UUID = /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

const someText = z.string().check(z.minLength(1));
const remarks = z.array(someText).check(z.maxLength(MOST_REMARKS));

const seat = z.object({
  seatId: someText,
  x: whole(0),
  y: whole(0),
  row: whole(1),
  column: whole(1),
  active: z.boolean(),
  orientation: z.enum(['front', 'back', 'left', 'right']),
  zone: someText,
  groupId: z.nullable(z.string()),
});

const assignment = z.object({
  studentId: z.string(),
  seatId: z.string(),
  locked: z.boolean(),
  source: z.enum(['fixed-seat', 'seeded-generator', 'profile-aware-generator']),
});

const someButNotTooMany = <Entry extends z.core.$ZodType>(entry: Entry) =>
  z.array(entry).check(z.minLength(1), z.maxLength(MOST_SEATS));

/** A plan in which everybody sits on a seat of their own. `isStudentId` tells who may sit there at all. */
export const seatPlan = (isStudentId: (id: string) => boolean = (id) => UUID.test(id)) =>
  z
    .object({
      contractVersion: z.literal(SEATING_PLAN_CONTRACT),
      layout: z.object({
        layoutVersionId: someText,
        width: whole(1, LARGEST_ROOM),
        height: whole(1, LARGEST_ROOM),
        seats: someButNotTooMany(seat),
      }),
      generation: z.object({
        seed: whole(0, LARGEST_SEED),
        strategy: z.object({ id: someText, version: someText }),
        solverVersion: someText,
        profileSnapshotId: z.nullable(z.string().check(z.regex(SEATING_SNAPSHOT_ID_PATTERN))),
        assignments: someButNotTooMany(assignment),
        satisfiedConstraints: remarks,
        softViolations: z.array(z.object({ constraintId: someText, reason: someText })),
        explanations: remarks,
      }),
    })
    .check(
      z.refine(({ layout, generation: { assignments } }) => {
        const seatIds = layout.seats.map(({ seatId }) => seatId);
        const known = new Set(seatIds);
        return (
          isWithoutRepeats(seatIds) &&
          isWithoutRepeats(assignments.map(({ studentId }) => studentId)) &&
          isWithoutRepeats(assignments.map(({ seatId }) => seatId)) &&
          assignments.every(({ studentId, seatId }) => known.has(seatId) && isStudentId(studentId))
        );
      }),
    );

/** The saved plan of a class; version 0 as long as there is none. */
export const seatingPlanRecord = (classId: string, isStudentId?: (id: string) => boolean) =>
  z.union([
    z.object({ classId: z.literal(classId), version: whole(0, 0), plan: z.null() }),
    z.object({
      id: z.string().check(z.regex(UUID)),
      classId: z.literal(classId),
      version: whole(1),
      plan: seatPlan(isStudentId),
      createdAt: time,
      updatedAt: time,
      idempotentReplay: z.optional(z.boolean()),
    }),
  ]);

export const seatingPlanChange = z.object({ expectedVersion: z.int().check(z.minimum(0)), plan: seatPlan() });

export type SeatPlanRecord = z.infer<ReturnType<typeof seatPlan>>;
export type SeatingPlanRecord = z.infer<ReturnType<typeof seatingPlanRecord>>;
