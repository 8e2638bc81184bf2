import { useState } from 'react';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { listSchoolPeriods, saveSchoolPeriods } from '#timetable/client/school-calendar.ts';
import type { DayPart, PeriodDefinition } from '#timetable/contract.ts';
import { breakLabelsToEditorForm, breakLabelsToStoredForm, defaultPeriodLabel } from '#timetable/model/periods.ts';
import {
  periodAfterLast,
  renumberPeriods,
  retimePeriodsAfterEdit,
  usualPeriods,
  withLessonLength,
} from '../../../model/lesson-periods.ts';

/** A row stays itself when its number, name and times change. */
export type PeriodRow = PeriodDefinition & { id: string };

const CHANGED_ELSEWHERE = '节次时间已在其他页面更改。再次保存会以这里的为准。';

const asRow = (period: PeriodDefinition): PeriodRow => ({ ...period, id: randomUuidV4() });

function toRows(stored: readonly PeriodDefinition[]): PeriodRow[] {
  if (stored.length === 0) return usualPeriods.map(asRow);
  return breakLabelsToEditorForm(stored).map((period) =>
    asRow({ ...period, label: period.label.trim() || defaultPeriodLabel(period.periodNo) }),
  );
}

const toStored = (rows: readonly PeriodRow[]): PeriodDefinition[] =>
  breakLabelsToStoredForm(rows).map(({ periodNo, label, startTime, endTime, dayPart, breakLabel }) => ({
    periodNo,
    label,
    startTime,
    endTime,
    dayPart,
    breakLabel: breakLabel?.trim() || null,
  }));

/** What two lists have to share to be the same day. */
const contentOf = (periods: readonly PeriodDefinition[]) =>
  JSON.stringify(
    periods.map(({ label, startTime, endTime, dayPart, breakLabel }) => [
      label,
      startTime,
      endTime,
      dayPart,
      breakLabel ?? null,
    ]),
  );

/** The lesson times of a day, edited here and saved whole. `stored` is what the service answered. */
export function useLessonPeriods(stored: readonly PeriodDefinition[]) {
  const [known, setKnown] = useState(stored);
  const [newer, setNewer] = useState<PeriodDefinition[] | null>(null);
  const [rows, setRows] = useState(() => toRows(stored));
  const [savedRows, setSavedRows] = useState(rows);
  const [times, setTimes] = useState({ lesson: 40, pause: 10 });
  const { isSaving, message, setMessage, save } = useSaving();

  function isChanged(row: PeriodRow): boolean {
    const saved = savedRows.find(({ id }) => id === row.id);
    return !saved || contentOf([saved]) !== contentOf([row]);
  }

  function showStored(periods: readonly PeriodDefinition[]) {
    const loaded = toRows(periods);
    setKnown(periods);
    setNewer(null);
    setRows(loaded);
    setSavedRows(loaded);
    setMessage('');
  }

  function savePeriods() {
    if (rows.length === 0) return setMessage('请至少保留一个节次');
    if (rows.some(({ label }) => !label.trim())) return setMessage('请先为每个节次填写自定义名称');
    return save(async () => {
      const numbered = renumberPeriods(rows);
      const periods = toStored(numbered);
      const held = await listSchoolPeriods();
      // Where it holds the very list that is sent, an earlier answer was lost.
      if (![known, newer, periods].some((list) => list && contentOf(list) === contentOf(held))) {
        setNewer(held);
        throw new Error(CHANGED_ELSEWHERE);
      }
      await saveSchoolPeriods(periods);
      setKnown(periods);
      setNewer(null);
      setSavedRows(numbered);
      setRows((latest) => (latest === rows ? numbered : latest)); // typed meanwhile, it is not saved yet
      setMessage('✓ 节次时间已保存');
    }, '保存失败');
  }

  return {
    rows,
    times,
    isSaving,
    message,
    isChanged,
    savePeriods,
    /** Shows what was saved elsewhere in place of what is edited here. */
    takeNewer: newer && (() => showStored(newer)),
    setLesson(lesson: number) {
      setTimes({ ...times, lesson });
      setRows(withLessonLength(rows, lesson));
    },
    setPause: (pause: number) => setTimes({ ...times, pause }),
    restoreUsual: () => setRows(withLessonLength(usualPeriods, times.lesson).map(asRow)),
    rename: (row: PeriodRow, label: string) => setRows(rows.map((one) => (one === row ? { ...row, label } : one))),
    retime: (row: PeriodRow, edit: { startTime: string } | { endTime: string }) =>
      setRows(retimePeriodsAfterEdit(rows, row.periodNo, edit, times)),
    add: (part: DayPart) => setRows(renumberPeriods([...rows, asRow(periodAfterLast(rows, part, times))])),
    removeLast(part: DayPart) {
      const last = rows.findLast(({ dayPart }) => dayPart === part);
      setRows(renumberPeriods(rows.filter((row) => row !== last)));
    },
  };
}

export type LessonPeriodsEditor = ReturnType<typeof useLessonPeriods>;
