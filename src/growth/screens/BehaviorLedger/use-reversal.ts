/*
 * Carries a reversal from the question to the reread ledger. `prepare` sets the target,
 * `setReason` collects the text, and `confirm` sends both with the entry's version; the record
 * passed in then reads the ledger again.
 */
import { useState } from 'react';
import { useSaving } from '#core/request/use-saving.ts';
import { reverseGrowthEvaluation } from '../../client/growth-ledger.ts';
import type { GrowthTransaction } from '../../contract/growth-ledger.ts';
import { classifyGrowthError, describeGrowthError } from '../../model/growth-errors.ts';
import type { StudentRecordPage } from './use-student-record.ts';

const IDLE = { target: null, reason: '' };

/** Takes one entry back, once the teacher has said why. */
export function useReversal({ readLedgerAgain, refreshLedger }: StudentRecordPage) {
  const [asked, setAsked] = useState<{ target: GrowthTransaction | null; reason: string }>(IDLE);
  const [isDone, setDone] = useState(false);
  const { isSaving, message, setMessage, save } = useSaving({ wordsFor: describeGrowthError });

  async function reverse({ evaluationId, version }: GrowthTransaction) {
    try {
      await reverseGrowthEvaluation(evaluationId, version, asked.reason.trim());
    } catch (refusal) {
      // On a conflict the entries shown are out of date, so they are read again; the error is
      // still thrown on for `save` to handle.
      if (classifyGrowthError(refusal) === 'conflict') refreshLedger();
      throw refusal;
    }
    // The dialog stays open until the ledger has been reread, and closes even if that failed.
    // Success is announced only when the new ledger could be read.
    setDone(await readLedgerAgain());
    setAsked(IDLE);
  }

  return {
    ...asked,
    isBusy: isSaving,
    error: message,
    isDone,
    prepare(target: GrowthTransaction) {
      // Clears the outcome of the former reversal, which would otherwise stand beside the new
      // question.
      setDone(false);
      setMessage('');
      setAsked({ ...IDLE, target });
    },
    setReason: (reason: string) => setAsked({ ...asked, reason }),
    /** The reason why it failed stays on the page. */
    cancel: () => setAsked(IDLE),
    confirm() {
      const { target } = asked;
      if (target) void save(() => reverse(target), '撤销失败，请检查记录版本后重试。');
    },
  };
}
