import { useEffect, useMemo, useState } from 'react';
import { useLocation } from 'react-router';
import { useToday } from '#core/time/use-today.ts';
import {
  type AttendanceSessionChoice,
  defaultAttendanceSession,
  isFixedSession,
  type OpenedRoll,
} from '../../model/attendance-sessions.ts';
import { useHeld } from './use-held.ts';

/**
 * Which roll is called: that of today and of this part of the day, unless the teacher, or the link that she followed,
 * chooses another. In a tab left open overnight it moves on with the day, but not while there are marks.
 */
export function useRollPlace(timeZone: string, hasMarks: boolean) {
  const today = useToday(timeZone);
  const present = useMemo(() => ({ date: today, session: defaultAttendanceSession(timeZone) }), [today, timeZone]);
  const standard = useHeld(present, hasMarks);
  const [opened] = useState<OpenedRoll | null>(useLocation().state);
  const [chosenDate, chooseDate] = useState(opened?.date === today ? undefined : opened?.date);
  const [chosenSession, chooseSession] = useState<AttendanceSessionChoice | undefined>(opened?.session);
  const [customName, setCustomName] = useState('');

  // The link's roll is taken out of the history entry: a page reloaded tomorrow would open it again.
  useEffect(() => window.history.replaceState({ ...window.history.state, usr: null }, ''), []);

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
