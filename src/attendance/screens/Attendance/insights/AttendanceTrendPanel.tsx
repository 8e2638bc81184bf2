/*
 * Reads the daily attendance health of a class over the last weeks, draws it as a calendar and
 * opens the picked day beneath. The selected date drives both the second query, which stays idle
 * until a day is picked, and the search for that day's figures in the first. Picking a day also
 * calls onOpenRoll, and a session tab in the detail calls it again with the session key.
 */
import { memo, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import {
  fetchAttendanceExceptions,
  fetchAttendanceHealth,
  fetchAttendanceSessions,
} from '../../../client/attendance-insights.ts';
import { attendanceTrendRange } from '../../../model/attendance-health.ts';
import { exceptionLabels } from '../../../model/attendance-status.ts';
import { AttendanceHealthCalendar } from '../../../parts/AttendanceHealthCalendar.tsx';
import { AttendanceDayDetail } from './AttendanceDayDetail.tsx';

/**
 * Sets both the range that is requested and the weeks that are drawn, so the two agree. The badge
 * text at the foot spells out its own 8 and must be changed along with it.
 */
const WEEKS = 8;

/** How the class came to school in the last weeks. A day picked here is also opened as a roll. */
export const AttendanceTrendPanel = memo(function AttendanceTrendPanel({
  classId,
  today,
  onOpenRoll,
}: {
  classId: string;
  today: string;
  /**
   * The session key is absent when a day is picked in the calendar. memo compares props by
   * identity, so a new function on each parent render would defeat it.
   */
  onOpenRoll: (date: string, sessionKey?: string) => void;
}) {
  const { startDate, endDate } = attendanceTrendRange(today, WEEKS);
  const [selectedDate, setSelectedDate] = useState('');
  // Whoever has saved a roll makes everything below ['attendance', 'trend', classId] be read again.
  const health = useLoad(['attendance', 'trend', classId, startDate, endDate], (signal) =>
    fetchAttendanceHealth(classId, startDate, endDate, signal),
  );
  const day = useLoad(
    ['attendance', 'trend', classId, 'day', selectedDate],
    async (signal) => {
      // Only the exceptions can fail this load. If the sessions cannot be read, an empty list
      // stands in, and the detail then draws its tabs from the exceptions.
      const [exceptions, sessions] = await Promise.all([
        fetchAttendanceExceptions(classId, selectedDate, signal),
        fetchAttendanceSessions(classId, selectedDate, signal).catch((): string[] => []),
      ]);
      return { exceptions, sessions };
    },
    selectedDate !== '',
  );
  // Undefined before a pick, and also when the loaded range no longer holds the date; the hint
  // then takes the place of the detail.
  const selected = health.data?.find(({ date }) => date === selectedDate);

  function content() {
    if (health.isError) {
      return (
        <div className="flex items-center justify-between gap-3">
          <p role="alert">{messageOf(health.error, '考勤趋势加载失败，请稍后重试。')}</p>
          <Button
            variant="secondary"
            size="sm"
            loading={health.isFetching}
            loadingText="重试中…"
            onClick={() => health.refetch()}
          >
            重试
          </Button>
        </div>
      );
    }
    if (health.data === undefined) return <p role="status">正在加载考勤健康趋势…</p>;
    if (health.data.length === 0) return <p>该时间段暂无考勤趋势数据。</p>;
    // There may be days on which nobody was expected; if that holds for all of them, an
    // explanation replaces the calendar.
    if (!health.data.some(({ expectedCount }) => expectedCount > 0)) {
      return <p>该班级当前名册暂无在读学生，没有可分析的考勤趋势。</p>;
    }
    return (
      <>
        <AttendanceHealthCalendar
          days={health.data}
          endDate={endDate}
          weekCount={WEEKS}
          selectedDate={selectedDate}
          todayDate={today}
          onSelectDate={(date) => {
            // Picking the same day again must not call onOpenRoll without a session, after a tab
            // may have opened a particular one.
            if (date === selectedDate) return;
            setSelectedDate(date);
            onOpenRoll(date);
          }}
        />
        {selected ? (
          <AttendanceDayDetail
            key={selectedDate}
            day={selected}
            load={day}
            onOpenSession={(sessionKey) => onOpenRoll(selectedDate, sessionKey)}
          />
        ) : (
          <p className="mt-3 text-ink-3">点击热力图中的日期，查看当天健康环与{exceptionLabels.join('、')}名单。</p>
        )}
      </>
    );
  }

  return (
    <Sheet>
      <SheetHead kicker="已提交历史" title="考勤健康趋势">
        <StatusBadge>近 8 周</StatusBadge>
      </SheetHead>
      <div className="px-5 pb-4 text-small max-md:px-4">{content()}</div>
    </Sheet>
  );
});
