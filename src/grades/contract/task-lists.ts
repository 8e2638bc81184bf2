import * as z from 'zod/mini';

// Which tasks of a class a page asks for. Apart from the rest of the contract: the first screen needs no more than this.

export const CHECKIN = '/api/checkin';

const day = z.iso.date();
/** Which tasks of a class; without any of these all that it ever had. */
const tasksAsked = {
  /** So many homeworks that the class was given last. */
  newest: z.optional(z.coerce.number().check(z.int(), z.minimum(1), z.maximum(100))),
  dueFrom: z.optional(day),
  dueTo: z.optional(day),
  /** Those of the present term, and what is not over yet. */
  term: z.optional(z.literal('CURRENT')),
};
export const taskListQuery = z.object({ classId: z.uuid(), ...tasksAsked });
export type TasksAsked = Omit<z.output<typeof taskListQuery>, 'classId'>;

/** The address of such a list. Pages read it as soon as they open, and the service ahead of them. */
export const taskListPath = (classId: string, asked: TasksAsked = {}) =>
  `${CHECKIN}/tasks?classId=${classId}${Object.entries(asked)
    .map(([name, value]) => `&${name}=${value}`)
    .join('')}`;
/** The homeworks whose dots the roster shows. */
export const RECENT_HOMEWORK: TasksAsked = { newest: 5 };
export const OF_TERM: TasksAsked = { term: 'CURRENT' };
