/*
 * Holds the state and the two writes of an exam honour settlement, along with the rules for its
 * percentage lines. The form stays text until createDraft checks and converts it; the resulting
 * draft switches submit over to finalize. Both steps go through one save, so they share the saving
 * flag and the message.
 */
import { useState } from 'react';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { createExamHonourDraft, finalizeExamHonour } from '../../../client/achievements.ts';
import type { ExamHonourDraft } from '../../../contract/achievements.ts';
import { describeGrowthError } from '../../../model/growth-errors.ts';

/**
 * Serves as the starting state of each settlement, so it must not be changed in place; changeForm
 * copies it.
 */
export const defaultExamHonourForm = {
  title: '',
  examIds: [] as string[],
  /** Percent of the full score, as typed; so is the next one. */
  passingPercent: '60',
  excellentPercent: '85',
  /** The settlement to compare with, and the one that this replaces; empty for none. */
  comparisonAssessmentId: '',
  supersedesAssessmentId: '',
};
export type ExamHonourForm = typeof defaultExamHonourForm;

/**
 * Above 0 and up to 100: "100" passes, "0" fails, and "abc" becomes NaN, which fails both
 * comparisons.
 */
const isPercent = (text: string) => text.trim() !== '' && Number(text) > 0 && Number(text) <= 100;

/**
 * Equal lines are in order; 85 over 60 is not. Through the negation a text that is no number
 * counts as in order, so the complaint about order is not raised for it; isPercent refuses it
 * instead.
 */
export const areLinesInOrder = ({ passingPercent, excellentPercent }: ExamHonourForm) =>
  !(Number(passingPercent) > Number(excellentPercent));

export const areLinesValid = (form: ExamHonourForm) =>
  isPercent(form.passingPercent) && isPercent(form.excellentPercent) && areLinesInOrder(form);

/** One settlement: the form, its draft, the honours. A step sent twice without a change is done once. */
export function useExamHonours(classId: string, onSettled: () => void) {
  const [form, setForm] = useState(defaultExamHonourForm);
  const [draft, setDraft] = useState<ExamHonourDraft>();
  const { isSaving, message, setMessage, save } = useSaving({ wordsFor: describeGrowthError });
  // Created once and kept across renders. There are two keepers so that editing the form forgets
  // the creation key alone.
  const [keys] = useState(() => ({ create: createIdempotencyKeeper(), finalize: createIdempotencyKeeper() }));

  function createDraft() {
    const title = form.title.trim();
    if (!title || form.examIds.length === 0) return setMessage('请填写结算名称，并至少选择一场已发布考试。');
    if (!areLinesValid(form)) return setMessage('请填写有效的及格线和优秀线，且优秀线不能低于及格线。');
    // Percentages become rates here, "60" turning into 0.6, and empty choices become null.
    const request = {
      classId,
      title,
      examIds: form.examIds,
      passingRate: Number(form.passingPercent) / 100,
      excellentRate: Number(form.excellentPercent) / 100,
      comparisonAssessmentId: form.comparisonAssessmentId || null,
      supersedesAssessmentId: form.supersedesAssessmentId || null,
    };
    const key = keys.create.keyFor(JSON.stringify(request));
    void save(async () => setDraft(await createExamHonourDraft(request, key)), '结算草稿暂时无法建立，请稍后重试。');
  }

  // If finalizing fails, onSettled is not reached and the draft stays, so the next submit tries
  // the same draft again.
  function finalize({ id }: ExamHonourDraft) {
    const settle = async () => {
      await finalizeExamHonour(id, keys.finalize.keyFor(id));
      onSettled();
    };
    void save(settle, '考试荣誉暂时无法结算，请稍后重试。');
  }

  return {
    form,
    draft,
    isSaving,
    message,
    // A change makes the message outdated and the request a different one, hence the clearing and
    // the forgotten key.
    changeForm(change: Partial<ExamHonourForm>) {
      setForm({ ...form, ...change });
      setMessage('');
      keys.create.forget();
    },
    // The draft alone decides the step. It is not unset in this hook, so once it exists each
    // further submit finalizes.
    submit: () => (draft ? finalize(draft) : createDraft()),
  };
}

export type ExamHonours = ReturnType<typeof useExamHonours>;
