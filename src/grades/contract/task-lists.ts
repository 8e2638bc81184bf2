// The addresses of a class's tasks. Apart from the rest of the contract: the first screen needs no more than this.

export const CHECKIN = '/api/checkin';

/** Which tasks of a class; without any of these all that it ever had. */
export interface TasksAsked {
  /** So many homeworks that the class was given last. */
  newest?: number;
  dueFrom?: string;
  dueTo?: string;
  /** Those of the present term, and what is not over yet. */
  term?: 'CURRENT';
}

/** The address of such a list. Pages read it as soon as they open, and the service ahead of them. */
export const taskListPath = (classId: string, asked: TasksAsked = {}) =>
  `${CHECKIN}/tasks?classId=${classId}${Object.entries(asked)
    .map(([name, value]) => `&${name}=${value}`)
    .join('')}`;
/** The homeworks whose dots the roster shows. */
export const RECENT_HOMEWORK: TasksAsked = { newest: 5 };
export const OF_TERM: TasksAsked = { term: 'CURRENT' };
