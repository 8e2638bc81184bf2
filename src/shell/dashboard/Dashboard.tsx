import { useState } from 'react';
import { localDateString } from '#core/kit/calendar-days.ts';
import { Later } from '#core/kit/Later.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { useSession } from '#core/session/session.ts';
import { useClock } from '#core/time/use-clock.ts';
import { ClassData } from './ClassData.tsx';
import { CountdownCard } from './CountdownCard.tsx';
import { Greeting } from './greeting/Greeting.tsx';
import { TimetablePlace } from './TimetablePlace.tsx';
import { TodoCalendar } from './TodoCalendar.tsx';
import { useClassDay } from './use-class-day.ts';

const MINUTE_MS = 60_000;
const minuteOf = (now: Date) => Math.floor(now.getTime() / MINUTE_MS);

/** What a teacher sees every morning. */
export default function Dashboard() {
  const { session } = useSession();
  const now = new Date(useClock(minuteOf) * MINUTE_MS);
  const today = localDateString(now);
  // Nothing chosen means today, also in a tab that has been open overnight.
  const [chosenDate, setChosenDate] = useState<string | null>(null);
  const selectedDate = chosenDate ?? today;
  const day = useClassDay(selectedDate);
  return (
    <div className="grid gap-x-6 gap-y-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_320px] 2xl:grid-cols-[minmax(0,1fr)_360px]">
      <div className="flex min-w-0 flex-col gap-4 max-md:gap-2">
        <Greeting now={now} today={today} name={session?.displayName || '老师'} />
        <Later place={<Sheet className="h-dvh" />}>
          <TimetablePlace compact />
        </Later>
      </div>
      <div className="flex min-w-0 flex-col gap-4 max-md:gap-2 md:max-xl:grid md:max-xl:grid-cols-2 md:max-xl:grid-rows-[auto_1fr] md:max-xl:items-start">
        <Later place={<Sheet className="h-dvh md:max-xl:col-span-2" />}>
          {/* On a phone, what has to be done today comes first. */}
          <div className="max-md:order-last md:max-xl:col-start-2">
            <CountdownCard ownerId={session?.id} />
          </div>
          <div className="md:max-xl:col-start-1 md:max-xl:row-span-2 md:max-xl:row-start-1">
            <TodoCalendar
              day={day}
              ownerId={session?.id}
              today={today}
              selectedDate={selectedDate}
              onSelectDate={(date) => setChosenDate(date === today ? null : date)}
            />
          </div>
          <ClassData day={day} ownerId={session?.id} isToday={selectedDate === today} />
        </Later>
      </div>
    </div>
  );
}
