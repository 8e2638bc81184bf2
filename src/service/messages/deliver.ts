import { AnswerAfterCommit } from '../answer-after-commit.ts';
import type { Db } from '../database/db.ts';
import { transaction } from '../database/transaction.ts';
import { fail } from '../fail.ts';
import type { Mail } from './mail-server.ts';
import { NotSent, sendMail } from './send.ts';

type Fate = 'TAKEN' | NotSent['fate'];

/**
 * Waits for a message that goes with committed rows, and answers what became of it. `refused` takes those rows back, with
 * what they counted; `taken` lets go of what the message replaces. After a silence it may still come: all stays as it is,
 * as when the service ends in between.
 */
export async function deliver(
  message: Promise<void>,
  db: Db,
  { taken, refused }: { taken?: (db: Db) => unknown; refused?: (db: Db) => unknown } = {},
): Promise<Fate> {
  const fate = await message.then(
    () => 'TAKEN' as const,
    (error) => {
      if (error instanceof NotSent) return error.fate;
      throw error;
    },
  );
  const settle = fate === 'TAKEN' ? taken : refused;
  if (settle && fate !== 'SILENT') await transaction(db, settle);
  return fate;
}

/** For what is nothing without its mail: gives `answer` once the mail server has taken it. */
export const answerOnceMailed = (mail: Mail, { refused, answer }: { refused: (db: Db) => unknown; answer?: unknown }) =>
  new AnswerAfterCommit(async (db) => {
    const fate = await deliver(sendMail(db, mail), db, { refused });
    return fate === 'TAKEN' ? answer : fail(502, 'NOT_SENT', '邮件没有发出，请稍后重试');
  });
