import { useState } from 'react';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import type { Versioned } from '#timetable/client/school-calendar.ts';
import type { DayPart, PeriodDefinition } from '#timetable/contract.ts';
import {
  areSamePeriods,
  breakLabelsToEditorForm,
  breakLabelsToStoredForm,
  countedNames,
  renamePeriod,
  usualPeriods,
  withNames,
} from '#timetable/model/periods.ts';
import { useStoredPeriods } from '#timetable/parts/use-stored-periods.ts';
import {
  periodAfterLast,
  renumberPeriods,
  retimePeriodsAfterEdit,
  withLessonLength,
} from '../../../model/lesson-periods.ts';

/** A row stays itself when its number, name and times change. */
export type PeriodRow = PeriodDefinition & { id: string };

const asRow = (period: PeriodDefinition): PeriodRow => ({ ...period, id: randomUuidV4() });

function toRows(stored: readonly PeriodDefinition[]): PeriodRow[] {
  if (stored.length === 0) return usualPeriods.map(asRow);
  return withNames(breakLabelsToEditorForm(stored)).map(asRow);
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

/** The lesson times of a day, edited here and saved whole. `stored` is what the service answered. */
export function useLessonPeriods(stored: Versioned<PeriodDefinition[]>) {
  const { newer, begin, formerOfUsual, save: store, question } = useStoredPeriods(stored);
  const [rows, setRows] = useState(() => toRows(stored.content));
  const [savedRows, setSavedRows] = useState(rows);
  const [times, setTimes] = useState({ lesson: 40, pause: 10 });
  const { isSaving, message, setMessage, save } = useSaving();

  const savedAs = (row: PeriodRow) => savedRows.find(({ id }) => id === row.id);

  function isChanged(row: PeriodRow): boolean {
    const saved = savedAs(row);
    return !saved || !areSamePeriods([saved], [row]);
  }

  function showStored(periods: Versioned<PeriodDefinition[]>) {
    const loaded = toRows(periods.content);
    begin(periods);
    setRows(loaded);
    setSavedRows(loaded);
    setMessage('');
  }

  function savePeriods() {
    if (rows.length === 0) return setMessage('请至少保留一个节次');
    if (rows.some(({ label }) => !label.trim())) return setMessage('请先为每个节次填写自定义名称');
    return save(async () => {
      const numbered = renumberPeriods(rows);
      await store(
        toStored(numbered),
        numbered.map((row) => savedAs(row)?.periodNo ?? null),
      );
      setSavedRows(numbered);
      setRows((latest) => (latest === rows ? numbered : latest)); // typed meanwhile, it is not saved yet
      setMessage('✓ 节次时间已保存');
    }, '保存失败');
  }

  const counted = countedNames(rows);

  return {
    rows,
    times,
    isSaving,
    message,
    isChanged,
    /** What a row is called as long as it has no name of its own. */
    usualNameOf: ({ periodNo }: PeriodRow) => counted.get(periodNo) ?? '',
    savePeriods,
    /** Where the lessons belong after the last press on save. */
    question,
    /** Shows what was saved elsewhere in place of what is edited here. */
    takeNewer: newer && (() => showStored(newer)),
    setLesson(lesson: number) {
      setTimes({ ...times, lesson });
      setRows(withLessonLength(rows, lesson));
    },
    setPause: (pause: number) => setTimes({ ...times, pause }),
    /** Each is the row whose lessons it takes over. */
    restoreUsual() {
      const former = formerOfUsual();
      const idOf = (number: number | null | undefined) => savedRows.find(({ periodNo }) => periodNo === number)?.id;
      const usual = withLessonLength(usualPeriods, times.lesson);
      setRows(usual.map((period, index) => ({ ...period, id: idOf(former[index]) ?? randomUuidV4() })));
    },
    rename: (row: PeriodRow, label: string) => setRows(renamePeriod(rows, row, label)),
    retime: (row: PeriodRow, edit: { startTime: string } | { endTime: string }) =>
      setRows(retimePeriodsAfterEdit(rows, row.periodNo, edit, times)),
    add: (part: DayPart) => setRows(renumberPeriods([...rows, asRow(periodAfterLast(rows, part, times))], rows)),
    removeLast(part: DayPart) {
      const last = rows.findLast(({ dayPart }) => dayPart === part);
      const others = rows.filter((row) => row !== last);
      setRows(renumberPeriods(others, rows));
    },
  };
}

export type LessonPeriodsEditor = ReturnType<typeof useLessonPeriods>;
