import { useMemo, useState } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { useClock } from '#core/time/use-clock.ts';
import { listSchoolPeriods } from '#timetable/client/school-calendar.ts';
import { upcomingBreakSlots } from '../../../model/break-slots.ts';

export type ReminderSendMode = 'NOW' | 'BREAK' | 'SCHEDULED';

const MINUTE_MS = 60_000;
const presentMinute = (now: Date) => Math.floor(now.getTime() / MINUTE_MS);

/** When a reminder goes out. A break that has begun gives way to the next one. */
export function useSendTime(classId: string | null) {
  const periods = useLoad(['school-periods', classId], (signal) => listSchoolPeriods(signal, classId)).data;
  const minute = useClock(presentMinute);
  const [mode, setMode] = useState<ReminderSendMode>('NOW');
  const [chosen, setChosen] = useState('');
  const slots = useMemo(() => upcomingBreakSlots(periods ?? [], new Date(minute * MINUTE_MS)), [periods, minute]);

  const isSlot = slots.some(({ value }) => value === chosen);
  /** As a date and time field has it, or empty. */
  const time = mode === 'BREAK' && !isSlot ? (slots[0]?.value ?? '') : chosen;
  return {
    mode,
    time,
    slots,
    setTime: setChosen,
    setMode(next: ReminderSendMode) {
      setChosen(time);
      setMode(next);
    },
    reset() {
      setChosen('');
      setMode('NOW');
    },
  };
}
