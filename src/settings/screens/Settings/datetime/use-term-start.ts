import { useRef, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { splitCalendarDate } from '#core/time/school-dates.ts';
import { saveSchoolCalendarConfig } from '#timetable/client/school-calendar.ts';

export type Season = 'SPRING' | 'AUTUMN';
export type TermStartDay = { season: Season; day: string };

function seasonOf(day: string): Season {
  const { month } = splitCalendarDate(day);
  return month >= 2 && month <= 7 ? 'SPRING' : 'AUTUMN';
}

/** The one term that is on. A chosen day is saved at once; of several the last one stays, and only it reports. */
export function useTermStart(stored: string | null) {
  const [chosen, setChosen] = useState<TermStartDay | null>(null);
  const [outcome, setOutcome] = useState<string | null>('');
  const latest = useRef<TermStartDay>(undefined);
  const saving = useRef<Promise<unknown>>(Promise.resolve());

  async function save({ day }: TermStartDay): Promise<string> {
    try {
      await saveSchoolCalendarConfig({ semesterStartsOn: day });
      return '✓ 已保存';
    } catch (error) {
      return messageOf(error, '保存失败');
    }
  }

  async function choose(start: TermStartDay) {
    latest.current = start;
    setChosen(start);
    setOutcome(null);
    const turn = saving.current.then(() => save(start));
    saving.current = turn;
    const said = await turn;
    if (latest.current === start) setOutcome(said);
  }

  return {
    active: chosen ?? (stored ? { season: seasonOf(stored), day: stored } : null),
    isSaving: outcome === null,
    message: outcome ?? '',
    choose,
  };
}
