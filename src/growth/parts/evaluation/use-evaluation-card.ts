/*
 * Holds the state and actions of a card on which evaluations are given to one or several students
 * of a class. The class's rules and the first student's summary are merged into rows, what waits
 * in the queue is counted on top, and tone and the class-usage filter decide which rows are
 * visible. A press enqueues at once or, while several are being chosen, only toggles a code until
 * it is confirmed; both ways end in `evaluateAll`. Once nothing unsent is left for the class, the
 * rows are read again and the caller is told.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { useLoad } from '#core/request/load.tsx';
import { toastSuccess } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import { fetchGrowthEvaluationSummary } from '../../client/growth-ledger.ts';
import { listGrowthRules } from '../../client/growth-rules.ts';
import type { GrowthRule } from '../../contract/growth-rules.ts';
import { countWaiting, type EvaluationRow, mergeEvaluationRuleTemplates } from '../../model/evaluation-rows.ts';
import { type EvaluationTone, rulesByClassUsage } from '../../model/evaluation-tags.ts';
import { enqueueEvaluation, isGivenUp } from './evaluation-queue.ts';
import { useEvaluationQueue } from './use-evaluation-queue.ts';

export interface EvaluationStudent {
  studentId: string;
  studentNo: string;
  fullName: string;
}

interface View {
  tone: EvaluationTone;
  /** Shows only what the class uses. */
  isCommon: boolean;
  /** While several are chosen before they count: their codes. */
  chosen: ReadonlySet<string> | null;
  /** How often each was pressed since the card has opened, by code. */
  times: ReadonlyMap<string, number>;
  /**
   * The outcome of the last press or confirmation. It counts as a refusal as soon as one rule was
   * refused, even if others were taken.
   */
  notice: { text: string; isRefusal: boolean } | null;
}

const START: View = { tone: 'PRAISE', isCommon: false, chosen: null, times: new Map(), notice: null };

/** Everything that the card knows and does; it lives on while the card is closed. */
export function useEvaluationCard({
  classId,
  students,
  rules: rulesOfPage,
  open,
  onEvaluated,
}: {
  classId: string;
  students: readonly EvaluationStudent[];
  rules: readonly GrowthRule[] | undefined;
  open: boolean;
  onEvaluated: (() => void) | undefined;
}) {
  const leadId = students[0]?.studentId ?? '';
  const [view, setView] = useState(START);
  const [shown, setShown] = useState('');
  // Names what the open card is about: the class and its first student. It is empty while closed,
  // so opening it again for the same student also counts as a change.
  const present = open ? `${classId} ${leadId}` : '';
  // State set during render makes React render again before children are drawn, so the former
  // student's view does not flash up. The comparison ends the loop, because `shown` equals
  // `present` on the next pass.
  if (present !== shown) {
    setShown(present);
    if (present) setView(START); // once closed it stays as it was until it has faded
  }
  const change = (part: Partial<View>) => setView((before) => ({ ...before, ...part }));

  const queue = useEvaluationQueue();
  // Given-up items are included here, unlike in `unsent` below.
  const waiting = queue.filter(
    (item) => item.classId === classId && students.some(({ studentId }) => studentId === item.studentId),
  );
  // The last rows read with success, kept across students so that they can stand in when the
  // network fails. The class is stored with them because another class has other rules.
  const known = useRef<{ classId: string; rows: EvaluationRow[] }>(null);
  const load = useLoad(
    ['evaluation-card', classId, leadId],
    async (signal) => {
      try {
        const [rules, summary] = await Promise.all([
          listGrowthRules(classId, true, signal),
          fetchGrowthEvaluationSummary(classId, leadId, 90, signal),
        ]);
        const rows = mergeEvaluationRuleTemplates(rules, summary);
        known.current = { classId, rows };
        return rows;
      } catch (error) {
        // Without network the lesson goes on: what the class uses was read with another student, or with the page.
        if (!(error instanceof TypeError)) throw error;
        // The counts belong to the student they were read for, so they are set to 0; the rules
        // themselves hold for the whole class.
        if (known.current?.classId === classId) return known.current.rows.map((row) => ({ ...row, studentCount: 0 }));
        if (!rulesOfPage) throw error;
        return mergeEvaluationRuleTemplates(rulesOfPage);
      }
    },
    open && leadId !== '',
  );
  // Given-up items are left out, as they would keep the number from reaching 0 and the reload from
  // happening.
  const unsent = queue.filter((item) => item.classId === classId && !isGivenUp(item)).length;
  useWhenNoneIsLeft(unsent, classId, () => {
    if (!leadId) return;
    if (open) void load.refetch();
    onEvaluated?.();
  });

  const rows = countWaiting(load.data ?? [], waiting);
  const ofTone = rows.filter(({ tone }) => tone === view.tone);
  const common = rulesByClassUsage(ofTone);
  const visible = view.isCommon ? common : ofTone;

  /** Why the row could not be taken, or null. */
  function evaluate(row: EvaluationRow): string | null {
    if (!row.dimensionKey) return `评价规则「${row.name}」尚未映射五育维度，暂不能登记。`;
    const refusal = enqueueEvaluation(
      classId,
      students.map(({ studentId }) => studentId),
      row,
    );
    return refusal && `「${row.name}」未登记：${refusal}。`;
  }

  // Enqueues each row by itself, so one refusal does not stop the rest: with 3 chosen and 1
  // refused, `count` is 2 and the notice joins the success and the refusal with a semicolon. If
  // all are refused, the choice and the press counts stay as they were.
  function evaluateAll(chosen: readonly EvaluationRow[], nameOf: (count: number) => string) {
    if (isGuestPreview()) return requestGuestLogin();
    const refusals = chosen.map(evaluate).filter((refusal) => refusal !== null);
    const count = chosen.length - refusals.length;
    const done = count > 0 ? `已点评${nameOf(count)}` : '';
    change({
      notice: { text: [done, ...refusals].filter(Boolean).join('；'), isRefusal: refusals.length > 0 },
      ...(count > 0 && { chosen: null, times: countPresses(view.times, chosen) }),
    });
    if (count === 0) return;
    toastSuccess(students.length > 1 ? `已为 ${students.length} 名学生点评${nameOf(count)}` : done);
  }

  return {
    view,
    change,
    load,
    rows,
    visible,
    waiting,
    queue,
    counts: { all: ofTone.length, common: common.length },
    press(row: EvaluationRow) {
      if (!view.chosen) {
        // `view.times` still holds the count before this press, hence the one added: a second
        // press reads ×2, a first one shows no number.
        const times = (view.times.get(row.code) ?? 0) + 1;
        return evaluateAll([row], () => `「${row.name}」${times > 1 ? `×${times}` : ''}`);
      }
      // Copied, since the set in the state is read-only and React needs a new object to see the
      // change.
      const chosen = new Set(view.chosen);
      if (!chosen.delete(row.code)) chosen.add(row.code);
      change({ chosen });
    },
    confirm() {
      // Filtering the visible rows enqueues them in the order of the list, not in the order they
      // were pressed.
      const chosen = visible.filter(({ code }) => view.chosen?.has(code));
      if (chosen.length > 0) evaluateAll(chosen, (count) => ` ${count} 项`);
    },
  };
}

/**
 * Later pairs win in a Map, so new counts replace old ones: A at 1, pressed together with B, gives
 * A 2 and B 1.
 */
const countPresses = (times: View['times'], rows: readonly EvaluationRow[]) =>
  new Map([...times, ...rows.map(({ code }) => [code, (times.get(code) ?? 0) + 1] as const)]);

export type EvaluationCard = ReturnType<typeof useEvaluationCard>;

/**
 * Calls `does` when nothing of the class waits to be sent any more. It does so before the page is drawn, or the card
 * would show smaller counts for a moment.
 */
function useWhenNoneIsLeft(count: number, classId: string, does: () => void) {
  const latest = useLatest(does);
  const before = useRef({ count, classId });
  useLayoutEffect(() => {
    // Only a fall to 0 within the same class counts. Turning from a class with 2 unsent to one
    // with none must not look like a finished sending.
    if (before.current.classId === classId && before.current.count > 0 && count === 0) latest();
    before.current = { count, classId };
  }, [count, classId, latest]);
}
