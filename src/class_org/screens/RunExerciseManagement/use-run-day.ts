import { useMemo, useState } from 'react';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { messageOf } from '#core/request/errors.ts';
import { useToday } from '#core/time/use-today.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { type RunExerciseRecord, type RunExerciseRecords, readRunScore } from '../../model/run-exercise/run-records.ts';
import { defaultRunRoll, type Runner } from '../../model/run-exercise/run-roll.ts';
import type { RunExerciseSettings } from '../../model/run-exercise/run-settings.ts';
import { useRunLeave } from './use-run-leave.ts';

/** A day as it is marked now. */
export interface RunDay extends Pick<RunExerciseRecord, 'attendance' | 'scores' | 'note'> {
  /** As typed, by the key of the item. */
  scoreTexts: Partial<Record<string, string>>;
}

interface DayChanges extends Partial<RunDay> {
  isUnsaved: boolean;
}

const withChanges = (day: RunDay, changes: DayChanges | undefined): RunDay => ({
  ...day,
  ...changes,
  attendance: { ...day.attendance, ...changes?.attendance },
});

const openRecord = ({ attendance, scores, note }: RunExerciseRecord): RunDay => ({
  attendance,
  scores,
  note,
  scoreTexts: Object.fromEntries(Object.entries(scores).map(([key, score]) => [key, String(score)])),
});

/** The day whose roll is called: today, until another is chosen. What was marked of a day stays while others are looked at. */
export function useRunDay({
  classId,
  students,
  settings: { exemptions },
  records,
}: {
  classId: string;
  students: readonly Runner[];
  settings: RunExerciseSettings;
  records: RunExerciseRecords;
}) {
  const today = useToday();
  const [chosenDate, setChosenDate] = useState<string | null>(null);
  const date = chosenDate ?? today;
  const leave = useRunLeave(classId, date, students);
  const [changes, setChanges] = useState<Partial<Record<string, DayChanges>>>({});
  useUnsavedWork(Object.values(changes).some((one) => one?.isUnsaved));

  const record = records[date];
  const opened = useMemo<RunDay>(
    () =>
      record
        ? openRecord(record)
        : {
            attendance: defaultRunRoll(students, leave.studentIds, exemptions, date),
            scores: {},
            scoreTexts: {},
            note: '',
          },
    [record, students, leave.studentIds, exemptions, date],
  );

  /** What the teacher did lies over what is known of the day: leave that is read later still counts for the others. */
  function change(make: (day: RunDay) => Partial<RunDay>, isUnsaved = true) {
    // A day that is being marked stays in sight at midnight.
    if (isUnsaved) setChosenDate((chosen) => chosen ?? date);
    setChanges((all) => {
      const former = all[date];
      const { attendance, ...others } = make(withChanges(opened, former));
      const next: DayChanges = {
        ...former,
        ...others,
        attendance: { ...former?.attendance, ...attendance },
        isUnsaved: isUnsaved || Boolean(former?.isUnsaved),
      };
      return { ...all, [date]: next };
    });
  }

  /** Whoever is on leave and stands as present is marked so. Nobody is taken off leave. */
  async function syncLeave() {
    try {
      const onLeave = await leave.readAgain();
      change(({ attendance }) => {
        const standsPresent = ({ id }: Runner) => onLeave.has(id) && (attendance[id] ?? 'PRESENT') === 'PRESENT';
        return { attendance: Object.fromEntries(students.filter(standsPresent).map(({ id }) => [id, 'LEAVE'])) };
      }, record !== undefined);
      toastSuccess(`已同步考勤请假 ${onLeave.size} 人`);
    } catch (error) {
      toastError(messageOf(error, '考勤请假同步失败'));
    }
  }

  return {
    date,
    today,
    shown: withChanges(opened, changes[date]),
    leaveCount: leave.studentIds.size,
    isReading: leave.isReading,
    /** Until then those on leave stand as present: nothing is saved, and nobody marked by the class. */
    isLeaveKnown: leave.isKnown,
    hasLeaveFailed: leave.hasFailed,
    choose: (next: string) => setChosenDate(next === today ? null : next),
    change,
    score: (key: string, text: string) =>
      change(({ scores: { [key]: _, ...scores }, scoreTexts }) => {
        const score = readRunScore(text);
        return {
          scores: score === undefined ? scores : { ...scores, [key]: score },
          scoreTexts: { ...scoreTexts, [key]: text },
        };
      }),
    syncLeave,
    /** What is shown has been saved. */
    settle() {
      setChanges(({ [date]: _, ...others }) => others);
      if (date === today) setChosenDate(null);
    },
  };
}
