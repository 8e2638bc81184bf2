import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import type { CalendarEvent } from '#shell/calendar/calendar-events.ts';
import { calendarSourceStyles } from '#shell/calendar/calendar-sources.ts';
import { eventColor } from './event-color.ts';

const dayName = new Intl.DateTimeFormat('zh-CN', {
  month: 'long',
  day: 'numeric',
  weekday: 'long',
  timeZone: 'Asia/Shanghai',
});

export function SelectedDayAgenda({
  date,
  events,
  isLoading,
}: {
  date: string;
  events: readonly CalendarEvent[];
  isLoading: boolean;
}) {
  return (
    <section aria-label="所选日期日程">
      <header className="flex items-baseline justify-between gap-3">
        <h3 className="font-semibold text-ink text-small">{dayName.format(new Date(`${date}T12:00:00+08:00`))}</h3>
        <span className="text-ink-3 text-note">{events.length} 项</span>
      </header>
      {events.length === 0 ? (
        <p className="mt-1.5 text-ink-3 text-small">{isLoading ? '正在加载日程…' : '当天暂无已选择来源的日程。'}</p>
      ) : (
        <ul className="mt-1.5 flex flex-col gap-2">
          {events.map((event) => (
            <li key={`${event.source} ${event.id}`} className="flex gap-2">
              <span className="mt-1.5 size-2 shrink-0 rounded-full" style={{ backgroundColor: eventColor(event) }} />
              <span className="min-w-0 text-small [overflow-wrap:anywhere]">
                <span className="block text-ink">{event.title}</span>
                <span className="text-ink-3 text-note">
                  {timeOf(event)} · {calendarSourceStyles[event.source]?.label ?? event.source}
                </span>
              </span>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

const hourAndMinute = (time: string) => shanghaiTimeOf(time).slice(11, 16);

/** 08:00–16:40; what is due at one moment has just that. */
function timeOf({ isAllDay, startsAt, endsAt }: CalendarEvent): string {
  if (isAllDay) return '全天';
  const times = new Set([startsAt, endsAt].map(hourAndMinute));
  return [...times].join('–');
}
