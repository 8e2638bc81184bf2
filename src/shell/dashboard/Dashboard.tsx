import { useState } from 'react';
import { localDateString } from '#core/kit/calendar-days.ts';
import { Later } from '#core/kit/Later.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { lazy } from '#core/lazy.tsx';
import { areFirstAnswersNew } from '#core/request/first-answers.ts';
import { type SessionUser, useSession } from '#core/session/session.ts';
import { useClock } from '#core/time/use-clock.ts';
import { DayPlace } from './DayPlace.tsx';
import { Greeting } from './greeting/Greeting.tsx';

const MINUTE_MS = 60_000;
const minuteOf = (now: Date) => Math.floor(now.getTime() / MINUTE_MS);

const timetablePlace = <Sheet className="h-dvh" />;

// Where the dashboard is the first page these are fetched beside the frame, and drawn with it.
const Timetable = lazy(
  async () => (await import('#timetable/parts/personal/PersonalTimetablePage.tsx')).PersonalTimetablePage,
  timetablePlace,
);
const DayCards = lazy(async () => (await import('./DayCards.tsx')).DayCards, <DayPlace />);

export const preloadDashboard = () => Promise.all([Timetable.preload(), DayCards.preload()]);

/** For the first thing drawn of the workbench, which has today's lessons in it. */
export async function prepareDashboard(user: SessionUser | undefined): Promise<void> {
  const [{ readLessonsAhead }] = await Promise.all([import('./read-ahead.ts'), preloadDashboard()]);
  if (user) await readLessonsAhead(user);
}

/** What a teacher sees every morning. */
export default function Dashboard() {
  const { session } = useSession();
  const now = new Date(useClock(minuteOf) * MINUTE_MS);
  const today = localDateString(now);
  // Else it has to be read first, and the page answers before.
  const [isRead] = useState(areFirstAnswersNew);
  return (
    <div className="grid gap-x-6 gap-y-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_320px] 2xl:grid-cols-[minmax(0,1fr)_360px]">
      <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
        <Greeting now={now} today={today} name={session?.displayName || '老师'} />
        {isRead ? (
          <Timetable compact />
        ) : (
          <Later place={timetablePlace}>
            <Timetable compact />
          </Later>
        )}
      </div>
      <div className="flex min-w-0 flex-col gap-4 max-md:gap-2 md:max-xl:grid md:max-xl:grid-cols-2 md:max-xl:grid-rows-[auto_1fr] md:max-xl:items-start">
        <DayCards today={today} />
      </div>
    </div>
  );
}
