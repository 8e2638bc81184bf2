import { fail, TOO_MANY_REQUESTS } from './fail.ts';

const MOST_WAITING = 20;

/** Lets everybody do one piece of work at a time; what they ask for besides waits, so that it delays nobody else. */
export function oneAtATime<Person>() {
  const waiting = new Map<Person, (() => void)[]>();
  return async <Answer>(person: Person, work: () => Promise<Answer>): Promise<Answer> => {
    const queue = waiting.get(person);
    if (!queue) waiting.set(person, []);
    else if (queue.length >= MOST_WAITING) fail(...TOO_MANY_REQUESTS);
    else await new Promise<void>((resolve) => queue.push(resolve));
    try {
      return await work();
    } finally {
      const next = waiting.get(person)?.shift();
      if (next) next();
      else waiting.delete(person);
    }
  };
}
