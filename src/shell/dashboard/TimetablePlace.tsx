import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Yabao } from '#core/kit/Yabao.tsx';
import { calendarDaysFrom, mondayFirstWeekdayNames, mondayOf } from '#core/school-dates.ts';

/** Keeps the place of the teacher's timetable until it is open: the week is there, the lessons are not. */
export function TimetablePlace({ today }: { today: string }) {
  const days = calendarDaysFrom(mondayOf(today), 5);
  return (
    <Sheet>
      <SheetHead title="我的课表">
        <StatusBadge>即将开放</StatusBadge>
      </SheetHead>
      <div className="relative border-line border-t">
        <div aria-hidden="true" className="grid grid-cols-5 max-md:hidden">
          {days.map((day, index) => (
            <div key={day} className="border-line-strong border-l border-dashed text-center first:border-l-0">
              <p className="border-line border-b py-1.5 text-note">
                <span className="flex items-center justify-center gap-1 font-semibold text-ink text-small">
                  {day === today ? <Leaf className="size-3" /> : null}周{mondayFirstWeekdayNames[index]}
                </span>
                {day.slice(5).replace('-', '/')}
              </p>
              <div
                className={classNames(
                  'h-62 xl:h-124 bg-[linear-gradient(var(--color-line)_1px,transparent_1px)] bg-[length:100%_62px] bg-[position:0_-1px]',
                  day === today && 'bg-primary-soft/45',
                )}
              />
            </div>
          ))}
        </div>
        <div className="inset-0 grid place-items-center p-4 md:absolute md:pt-16">
          <div className="flex items-center gap-4 md:rounded-sheet md:border md:border-line md:bg-sheet md:px-6 md:py-4">
            <Yabao mood="sleep" size={64} />
            <div>
              <p className="font-semibold text-[15px]/6 text-ink">课表还没有开放</p>
              <p className="max-w-[24em] text-small">开放以后，这一周的课都会在这里。</p>
            </div>
          </div>
        </div>
      </div>
    </Sheet>
  );
}
