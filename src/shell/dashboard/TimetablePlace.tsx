import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { lazy } from '#core/lazy.tsx';
import { TimetableSkeleton } from '#timetable/parts/personal/TimetableSkeleton.tsx';

/** The teacher's own timetable. It comes after the first drawing, and its place is kept until then. */
export const TimetablePlace = lazy(
  async () => (await import('#timetable/parts/personal/PersonalTimetablePage.tsx')).PersonalTimetablePage,
  <Sheet>
    <SheetHead title="我的课表" />
    <TimetableSkeleton />
  </Sheet>,
);
