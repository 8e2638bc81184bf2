import { useLoad } from '#core/request/load.tsx';
import { getSchoolCalendarConfig } from '#timetable/client/school-calendar.ts';
import { isValidDateString } from '#timetable/model/weeks.ts';
import { countedTermStart } from '../../model/behavior-periods.ts';

/** The first day of the class's term, or why there are no statistics of it: in short, and as a notice. */
export interface TermStart {
  startsOn: string | null;
  missing?: string;
  notice?: string;
}

export function useTermStart(classId: string | undefined, today: string): TermStart {
  const load = useLoad(
    ['growth', 'term', classId],
    (signal) => getSchoolCalendarConfig(signal, classId),
    classId !== undefined,
  );
  if (load.data && isValidDateString(load.data.semesterStartsOn)) {
    return { startsOn: countedTermStart(load.data, today) };
  }
  if (load.isPending) return { startsOn: null, missing: '正在读取开学日' };
  return load.isError
    ? { startsOn: null, missing: '校历暂时不可用，本学期统计不可用', notice: '校历暂时不可用，本学期统计暂不可用。' }
    : { startsOn: null, missing: '请先设置开学日', notice: '本学期统计需先在校历中设置开学日。' };
}
