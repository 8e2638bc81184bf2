import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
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

  const [isSaving, setSaving] = useState(false);
  const [saveFailure, setSaveFailure] = useState('');
  const [feedFailure, setFeedFailure] = useState('');

  function readAgain() {
    void calendar.refetch();
    void readSubscription();
  }

  /** True when it is done; the overview is then read again. */
  async function save(write: () => Promise<unknown>, report: (message: string) => void, fallback: string) {
    setSaving(true);
    report('');
    try {
      await write();
      readAgain();
      return true;
    } catch (error) {
      report(messageOf(error, fallback));
      return false;
    } finally {
      setSaving(false);
    }
  }

  /** The service keeps a feed that it could not read: only its answer says so. */
  function changeFeed(write: () => Promise<CalendarSubscription>, fallback: string) {
    const writeAndCheck = async () => {
      const { status } = await write();
      if (status !== SYNC_FAILED) return;
      readAgain();
      throw new Error(SYNC_FAILED_MESSAGE);
    };
    return save(writeAndCheck, setFeedFailure, fallback);
  }

  return {
    today,
    selectedDate,
    selectDate: (date: string) => setChosen(date === today ? null : date),
    month,
    /** Without an answer there is nothing to show, not what was true before. */
    results: calendar.isError ? [] : (calendar.data?.sources ?? []),
    isLoading: calendar.isFetching,
    isFirstLoad: calendar.isPending || calendar.isPlaceholderData,
    failure: saveFailure || (calendar.isError ? messageOf(calendar.error, '日历加载失败') : ''),
    saveFailure,
    forgetFailure: () => setSaveFailure(''),
    subscription: subscription.data,
    feedFailure: feedFailure || (subscription.isError ? messageOf(subscription.error, '节假日订阅状态暂时不可用') : ''),
    isSaving,
    reload: () => {
      setSaveFailure('');
      setFeedFailure('');
      readAgain();
    },
    createEvent: (title: string, date: string) =>
      save(
        () =>
          createCalendarEvent({
            scopeType: 'SCHOOL',
            title,
            isAllDay: true,
            startsAt: `${date}T00:00:00+08:00`,
            endsAt: `${date}T23:59:59+08:00`,
            timeZone: 'Asia/Shanghai',
          }),
        setSaveFailure,
        '日程保存失败',
      ),
    saveFeed: (feed: HolidayFeed) => changeFeed(() => saveCalendarSubscription(feed), '订阅保存失败'),
    syncFeed: () => changeFeed(syncCalendarSubscription, SYNC_FAILED_MESSAGE),
  };
}
