import { AttendanceHealthCalendar } from '#attendance/parts/AttendanceHealthCalendar.tsx';
import { todayIsoDate } from '#core/school-dates.ts';
import { attendanceStripEndDate, toAttendanceHealthDays } from '../../../model/attendance-strip.ts';
import { ProfileCard } from '../ProfileCard.tsx';
import { useStudentPage } from '../student-page.ts';

export function AttendanceStripCard() {
  const { attendanceDays: days } = useStudentPage();
  const today = todayIsoDate();
  return (
    <ProfileCard title="个人考勤热力图" description="最近 7 个教学日的正式考勤">
      {days === undefined ? (
        <p role="status">正在读取考勤记录…</p>
      ) : days.length === 0 ? (
        <p className="text-ink-3">暂无正式考勤记录</p>
      ) : (
        <AttendanceHealthCalendar
          days={toAttendanceHealthDays(days)}
          endDate={attendanceStripEndDate(days, today)}
          todayDate={today}
          weekCount={2}
        />
      )}
    </ProfileCard>
  );
}
