import { localDateString } from '#core/kit/calendar-days.ts';
import { Later } from '#core/kit/Later.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { lazy } from '#core/lazy.tsx';
import { useSession } from '#core/session/session.ts';
import { useClock } from '#core/time/use-clock.ts';
import { Greeting } from './greeting/Greeting.tsx';

const MINUTE_MS = 60_000;
const minuteOf = (now: Date) => Math.floor(now.getTime() / MINUTE_MS);

const timetablePlace = <Sheet className="h-dvh" />;
const dayPlace = <Sheet className="h-dvh md:max-xl:col-span-2" />;

// Not part of the first drawing, which keeps their places. They are fetched while it runs.
const Timetable = lazy(
  async () => (await import('#timetable/parts/personal/PersonalTimetablePage.tsx')).PersonalTimetablePage,
  timetablePlace,
);
const DayCards = lazy(async () => (await import('./DayCards.tsx')).DayCards, dayPlace);

export const preloadDashboard = () => Promise.all([Timetable.preload(), DayCards.preload()]);

/** What a teacher sees every morning. */
export default function Dashboard() {
  const { session } = useSession();
  const now = new Date(useClock(minuteOf) * MINUTE_MS);
  const today = localDateString(now);
  return (
    <div className="grid gap-x-6 gap-y-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_320px] 2xl:grid-cols-[minmax(0,1fr)_360px]">
      <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
        <Greeting now={now} today={today} name={session?.displayName || '老师'} />
        <Later place={timetablePlace}>
          <Timetable compact />
        </Later>
      </div>
      <div className="flex min-w-0 flex-col gap-4 max-md:gap-2 md:max-xl:grid md:max-xl:grid-cols-2 md:max-xl:grid-rows-[auto_1fr] md:max-xl:items-start">
        <Later place={dayPlace}>
          <DayCards today={today} />
        </Later>
      </div>
    </div>
  );
}
