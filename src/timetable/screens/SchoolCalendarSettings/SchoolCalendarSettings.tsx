import { HubFrame } from '#core/kit/HubFrame.tsx';
import { useSession } from '#core/session/session.ts';
import { CalendarOverview } from './overview/CalendarOverview.tsx';
import { TermAndPeriodSettings } from './terms/TermAndPeriodSettings.tsx';

const views = [
  { value: 'calendar', label: '日历总览' },
  { value: 'school-settings', label: '学期与节次' },
];

export default function SchoolCalendarSettings() {
  const { session } = useSession();
  return (
    <HubFrame title="日历" description="统一查看学校日程，并控制工作台待办日历的显示来源" views={views}>
      {(view) =>
        view === 'calendar' ? <CalendarOverview ownerId={session?.id || session?.email} /> : <TermAndPeriodSettings />
      }
    </HubFrame>
  );
}
