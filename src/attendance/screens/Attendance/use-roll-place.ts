import { useMemo, useState } from 'react';
import { useToday } from '#core/time/use-today.ts';
import {
  type AttendanceSessionChoice,
  defaultAttendanceSession,
  isFixedSession,
} from '../../model/attendance-sessions.ts';
import { useHeld } from './use-held.ts';

/**
 * Which roll is called: that of today and of this part of the day, unless the teacher chooses another. In a tab left open
 * overnight it moves on with the day, but not while there are marks.
 */
export function useRollPlace(timeZone: string, hasMarks: boolean) {
  const today = useToday(timeZone);
  const present = useMemo(() => ({ date: today, session: defaultAttendanceSession(timeZone) }), [today, timeZone]);
  const standard = useHeld(present, hasMarks);
  const [chosenDate, chooseDate] = useState<string>();
  const [chosenSession, chooseSession] = useState<AttendanceSessionChoice>();
  const [customName, setCustomName] = useState('');

  const date = chosenDate ?? standard.date;
  const session = chosenSession ?? standard.session;
  return {
    today,
    date,
    session,
    /** Empty as long as a session of the teacher's own has no name. */
    sessionKey: session === 'custom' ? customName : session,
    customName,
    chooseDate,
    chooseSession,
    openSession(sessionKey: string) {
      if (!isFixedSession(sessionKey)) setCustomName(sessionKey);
      chooseSession(isFixedSession(sessionKey) ? sessionKey : 'custom');
    },
  };
}
