import { keepPreviousData, queryOptions, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useReturn } from '#core/page/use-return.ts';
import { refreshShown } from '#core/request/query-client.ts';
import { listCalendarEvents } from '../../calendar/calendar-client.ts';
import { type CalendarViewMode, eventsOnDay, viewRange } from '../../calendar/calendar-events.ts';
import type { CalendarSourceKind } from '../../calendar/calendar-sources.ts';
import { calendarDayMarkers } from './day-markers.ts';
import { taskScopeRange } from './task-scope.ts';
import { usePersonalTasks } from './use-personal-tasks.ts';

export function eventsRead(date: string, viewMode: CalendarViewMode) {
  const { from, to } = viewRange(date, viewMode);
  return queryOptions({
    queryKey: ['calendar-events', from, to],
    queryFn: ({ signal }) => listCalendarEvents(from, to, signal),
  });
}

/** The school's events and the teacher's todos around one day; of the events only those of the `enabled` sources. */
export function useTodoCalendar(selectedDate: string, enabled: readonly CalendarSourceKind[]) {
  const [viewMode, setViewMode] = useState<CalendarViewMode>('week');
  const calendar = useQuery({
    ...eventsRead(selectedDate, viewMode),
    // Until these days have come, those before stay.
    placeholderData: keepPreviousData,
  });
  const sources = calendar.data?.sources ?? [];
  const scope = taskScopeRange(viewMode, selectedDate);
  const todos = usePersonalTasks(scope);
  useReturn(() => {
    void refreshShown(['calendar-events']);
    void todos.list.load();
  });
  return {
    /** For `TodoCalendarStrip`. */
    strip: {
      selectedDate,
      viewMode,
      onViewModeChange: setViewMode,
      markers: calendarDayMarkers(sources, todos.tasks, enabled),
    },
    calendar,
    sources,
    events: eventsOnDay(sources, selectedDate, enabled),
    scope,
    todos,
  };
}
