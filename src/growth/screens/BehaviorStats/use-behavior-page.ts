import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { tellApart } from '#roster/model/student-names.ts';
import { useClassRoster } from '#roster/parts/use-class-roster.ts';
import { readLateMarks } from '../../client/late-marks.ts';
import { type Behavior, type BehaviorCountMap, defaultBehaviors, LATENESS } from '../../model/behavior-counts.ts';
import { type BehaviorPeriod, rulePeriodDates, viewPeriodDates } from '../../model/behavior-periods.ts';
import { latenessRuleOf, netBehaviorCount } from '../../model/behavior-stats.ts';
import { useBehaviorDocument } from './use-behavior-document.ts';
import type { TermStart } from './use-term-start.ts';

const NO_ROLL: { marks: BehaviorCountMap; days: readonly string[] } = { marks: {}, days: [] };

/** What the teacher looks at; it stays when she turns to another class. */
export interface BehaviorView {
  period: BehaviorPeriod;
  /** The last day of the period; a term ends today. */
  date: string;
  today: string;
  term: TermStart;
  behaviorId: string;
  search: string;
  filter: 'all' | 'near' | 'followup' | 'observing';
}

/** One class with its counts over the days looked at. */
export function useBehaviorPage(
  classId: string,
  view: BehaviorView,
  change: (view: Partial<BehaviorView>) => void,
  saving: [boolean, (isSaving: boolean) => void],
) {
  const { period, date, today } = view;
  const termStart = view.term.startsOn;
  const document = useBehaviorDocument(classId, saving);
  const { state } = document;
  const roster = useClassRoster(classId);
  const students = useMemo(() => tellApart(roster.data ?? [], 'LAST_DIGITS'), [roster.data]);

  const behaviors = useMemo((): Behavior[] => [...defaultBehaviors, ...state.custom], [state.custom]);
  const behavior = behaviors.find(({ id }) => id === view.behaviorId) ?? LATENESS;
  const [rankingId, rankBy] = useState<string | null>(null);

  const rule = latenessRuleOf(state);
  const viewDays = useMemo(() => viewPeriodDates(period, date, termStart, today), [period, date, termStart, today]);
  const ruleDays = useMemo(() => rulePeriodDates(rule, date, termStart), [rule, date, termStart]);
  const { lateMarks, isRollRead, isReadingRoll } = useLateMarks(
    classId,
    [...new Set([...viewDays, ...ruleDays])].sort(),
  );

  const { isRead } = document;
  /**
   * A line for each student: how often she did what, and how often she was late as the rule counts it. What was not read
   * is no 0 but null; of lateness the roll calls alone say something already, but not by which rule it counts.
   */
  const lines = useMemo(() => {
    const countOf = (days: string[], studentId: string, behavior: Behavior) =>
      (behavior.id === LATENESS.id ? isRollRead : isRead)
        ? netBehaviorCount(state, lateMarks, days, studentId, behavior)
        : null;
    return students.map((student) => ({
      student,
      counts: behaviors.map((each) => countOf(viewDays, student.id, each)),
      lateCount: isRead ? countOf(ruleDays, student.id, LATENESS) : null,
    }));
  }, [students, behaviors, state, isRead, lateMarks, isRollRead, viewDays, ruleDays]);

  return {
    classId,
    document,
    state,
    roster,
    students,
    view,
    change,
    behaviors,
    behavior,
    behaviorIndex: behaviors.indexOf(behavior),
    rankingId,
    rankBy,
    rule,
    viewDays,
    ruleDays,
    lateMarks,
    isRollRead,
    /** For the first time: nothing is missing yet. */
    isReading: document.isReading || isReadingRoll,
    lines,
  };
}

export type BehaviorPage = ReturnType<typeof useBehaviorPage>;
export type StudentLine = BehaviorPage['lines'][number];

/** The roll calls of all these days. One that can't be read has no marks, unless none can: then nothing is known. */
function useLateMarks(classId: string, days: readonly string[]) {
  const load = useQuery({
    queryKey: ['growth', 'late-marks', classId, days],
    async queryFn({ signal }) {
      const { marks, failures } = await readLateMarks(classId, days, signal);
      if (failures.length === days.length) throw failures[0];
      return { marks, days };
    },
    enabled: days.length > 0,
    // The days that were read already keep their marks while others come.
    placeholderData: keepPreviousData,
  });
  const { marks: lateMarks, days: readDays } = load.data ?? NO_ROLL;
  const isRollRead = days.every((day) => readDays.includes(day));
  return { lateMarks, isRollRead, isReadingRoll: load.isFetching && !isRollRead };
}
