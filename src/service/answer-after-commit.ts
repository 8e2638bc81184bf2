import type { Db } from './database/db.ts';

/**
 * What an endpoint returns when somebody outside has to be asked before it can answer: its transaction is committed first,
 * and none is open while `answer` waits. Whatever that returns or refuses travels in its place.
 */
export class AnswerAfterCommit {
  readonly answer: (db: Db) => unknown;

  constructor(answer: (db: Db) => unknown) {
    this.answer = answer;
  }
}
