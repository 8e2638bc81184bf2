import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { listCalendarEvents } from '../../calendar/calendar-client.ts';

/** The school's events of these days. Until they have come, those of the days before stay. */
export function useCalendarEvents({ from, to }: { from: string; to: string }) {
  return useQuery({
    queryKey: ['calendar-events', from, to],
    queryFn: ({ signal }) => listCalendarEvents(from, to, signal),
    placeholderData: keepPreviousData,
  });
}
