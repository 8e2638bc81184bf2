import { useEffect, useState } from 'react';
import { Later } from '#core/kit/Later.tsx';
import { useSession } from '#core/session/session.ts';
import { ClassData } from './ClassData.tsx';
import { CountdownCard } from './CountdownCard.tsx';
import { DayPlace } from './DayPlace.tsx';
import { readDayAhead } from './read-ahead.ts';
import { TodoCalendar } from './TodoCalendar.tsx';
import { useClassDay } from './use-class-day.ts';

/** The column beside the timetable: what one day brings, for the teacher and in the selected class. It follows the lessons. */
export function DayCards({ today }: { today: string }) {
  const { session } = useSession();
  // biome-ignore lint/correctness/useExhaustiveDependencies: only for the first drawing
  useEffect(() => {
    if (session) readDayAhead(session, today);
  }, []);
  return (
    <Later place={<DayPlace />}>
      <Cards today={today} />
    </Later>
  );
}

function Cards({ today }: { today: string }) {
  const { session } = useSession();
  // Nothing chosen means today, also in a tab that has been open overnight.
  const [chosenDate, setChosenDate] = useState<string | null>(null);
  const selectedDate = chosenDate ?? today;
  const day = useClassDay(selectedDate);
  return (
    <>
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
    </>
  );
}
