import { useState } from 'react';
import { reverseGrowthEvaluation } from '../../client/growth-ledger.ts';
import type { GrowthTransaction } from '../../contract/growth-ledger.ts';
import { classifyGrowthError, describeGrowthError } from '../../model/growth-errors.ts';
import type { StudentRecordPage } from './use-student-record.ts';

const IDLE = { target: null, reason: '', isBusy: false, error: '' };

/** Takes one entry back, once the teacher has said why. */
export function useReversal({ readLedgerAgain, refreshLedger }: StudentRecordPage) {
  const [state, setState] = useState<{
    target: GrowthTransaction | null;
    reason: string;
    isBusy: boolean;
    error: string;
  }>(IDLE);
  const [isDone, setDone] = useState(false);
  const { target, reason } = state;

  return {
    ...state,
    isDone,
    prepare(entry: GrowthTransaction) {
      setDone(false);
      setState({ ...IDLE, target: entry });
    },
    setReason: (text: string) => setState({ ...state, reason: text }),
    /** The reason why it failed stays on the page. */
    cancel: () => setState({ ...IDLE, error: state.error }),
    async confirm() {
      if (!target) return;
      setState({ ...state, isBusy: true, error: '' });
      try {
        await reverseGrowthEvaluation(target.evaluationId, target.version, reason.trim());
      } catch (refusal) {
        setState({ ...state, error: describeGrowthError(refusal, '撤销失败，请检查记录版本后重试。') });
        if (classifyGrowthError(refusal) === 'conflict') refreshLedger();
        return;
      }
      setDone(await readLedgerAgain());
      setState(IDLE);
    },
  };
}
