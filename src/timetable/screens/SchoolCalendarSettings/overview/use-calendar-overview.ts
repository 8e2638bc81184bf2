import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { monthGridRange, monthOfDate } from '#core/time/school-dates.ts';
import { useToday } from '#core/time/use-today.ts';
import {
  createCalendarEvent,
  getCalendarSubscription,
  listCalendarEvents,
  saveCalendarSubscription,
  syncCalendarSubscription,
} from '#shell/calendar/calendar-client.ts';
import type { CalendarSubscription, HolidayFeed } from '#shell/calendar/contract.ts';

const SYNC_FAILED = '同步失败';
const SYNC_FAILED_MESSAGE = '订阅同步失败，已保留上次成功数据';

/** The month around the selected day, the school's events in it, and the subscription of the holidays. */
export function useCalendarOverview() {
  const today = useToday();
  // None is today, also after midnight.
  const [chosen, setChosen] = useState<string | null>(null);
  const selectedDate = chosen ?? today;
  const month = monthOfDate(selectedDate);
  const { from, to } = monthGridRange(month);
  const calendar = useQuery({
    queryKey: ['calendar-events', from, to],
    queryFn: ({ signal }) => listCalendarEvents(from, to, signal),
    placeholderData: keepPreviousData,
  });
  const subscription = useLoad(['calendar-subscription'], getCalendarSubscription);
  const { refetch: readSubscription } = subscription;
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each month it is read again
  useEffect(() => void readSubscription({ cancelRefetch: false }), [from, readSubscription]);

  const event = useSaving();
  const feed = useSaving();

  function readAgain() {
    void calendar.refetch();
    void readSubscription();
  }

  /** The service keeps a feed that it could not read: only its answer says so. */
  const changeFeed = (write: () => Promise<CalendarSubscription>, fallback: string) =>
    feed.save(async () => {
      const { status } = await write();
      readAgain();
      if (status === SYNC_FAILED) throw new Error(SYNC_FAILED_MESSAGE);
    }, fallback);

  return {
    today,
    selectedDate,
    selectDate: (date: string) => setChosen(date === today ? null : date),
    month,
    /** Without an answer there is nothing to show, not what was true before. */
    results: calendar.isError ? [] : (calendar.data?.sources ?? []),
    isLoading: calendar.isFetching,
    isFirstLoad: calendar.isPending || calendar.isPlaceholderData,
    failure: event.message || (calendar.isError ? messageOf(calendar.error, '日历加载失败') : ''),
    saveFailure: event.message,
    forgetFailure: () => event.setMessage(''),
    subscription: subscription.data,
    feedFailure:
      feed.message || (subscription.isError ? messageOf(subscription.error, '节假日订阅状态暂时不可用') : ''),
    isSaving: event.isSaving || feed.isSaving,
    reload: () => {
      event.setMessage('');
      feed.setMessage('');
      readAgain();
    },
    /** Answers whether it is in the calendar. */
    createEvent: (title: string, date: string) =>
      event.save(async () => {
        await createCalendarEvent({
          scopeType: 'SCHOOL',
          title,
          isAllDay: true,
          startsAt: `${date}T00:00:00+08:00`,
          endsAt: `${date}T23:59:59+08:00`,
          timeZone: 'Asia/Shanghai',
        });
        readAgain();
      }, '日程保存失败'),
    saveFeed: (changed: HolidayFeed) => changeFeed(() => saveCalendarSubscription(changed), '订阅保存失败'),
    syncFeed: () => changeFeed(syncCalendarSubscription, SYNC_FAILED_MESSAGE),
  };
}
