import { randomUuidV4 } from '#core/random-uuid.ts';
import type { ClassGrowth } from './read-class-growth.ts';

/** A write that must not happen twice, also when no answer came and the teacher presses again. */
export interface OnceOnly {
  /** Two presses with the same content are the same write. */
  content: unknown;
  /** All records of its kind that the class has. Once there is a new one, the write has been done. */
  made: (growth: ClassGrowth) => readonly { id: string }[];
  /** Closes the dialog that sent it: pressed there once more it would now be a second write. */
  whenFound?: () => void;
}

interface Unanswered extends OnceOnly {
  key: string;
  known: ReadonlySet<string>;
  done: string;
}

/** The writes of a page that wait for their answer. Each keeps its key until one comes, or until the class shows it. */
export function createUnansweredWrites() {
  const waiting = new Map<string, Unanswered>();
  const nameOf = ({ content }: OnceOnly) => JSON.stringify(content);
  return {
    /** The key to send it with: that of the first press, when it is pressed again. */
    begin(write: OnceOnly, growth: ClassGrowth, done: string): string {
      const name = nameOf(write);
      const known = new Set(write.made(growth).map(({ id }) => id));
      const unanswered = { key: randomUuidV4(), known, done, ...waiting.get(name), ...write };
      waiting.set(name, unanswered);
      return unanswered.key;
    },
    end: (write: OnceOnly) => waiting.delete(nameOf(write)),
    isWaiting: (write: OnceOnly) => waiting.has(nameOf(write)),
    /** Ends those that a class shows to be done, and answers what there is to say of them. */
    findDone(growth: ClassGrowth): string[] {
      const found = [...waiting].filter(([, { made, known }]) => made(growth).some(({ id }) => !known.has(id)));
      for (const [name, { whenFound }] of found) {
        waiting.delete(name);
        whenFound?.();
      }
      return found.map(([, { done }]) => done);
    },
  };
}
