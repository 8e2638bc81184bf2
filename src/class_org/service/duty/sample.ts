import type { SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { defaultDutyLayout } from '../../model/duty/duty-layout.ts';
import { dutyRosters, dutySnapshots } from '../tables.ts';

const DAYS = [1, 2, 3, 4, 5];
/** The only task for which nobody is named: all students straighten their own desks. */
const OWN_DESKS = '摆桌椅';
const VOLUNTEERS = '一楼绿化公区';

/** The table of a class as it is after the first week of term, and the one before. */
export async function sampleDuty(db: Db, { classId, className, teacherId, studentIds }: SampleClass) {
  const layout = defaultDutyLayout();
  let next = 0;
  const student = () => studentIds[next++ % studentIds.length] as string;
  const assignments = layout.tasks
    .filter((task) => task !== OWN_DESKS)
    .flatMap((task) =>
      DAYS.flatMap((weekday) =>
        (task === '扫拖地' ? [1, 2] : [1]).map(() => ({
          studentId: student(),
          weekday,
          task,
          note: task === VOLUNTEERS ? '*' : null,
        })),
      ),
    );
  const name = `${className}卫生值日表`;
  await db
    .insert(dutyRosters)
    .values({ classId, name, startDate: '2026-09-01', cycleDays: 5, layout, assignments, updatedBy: teacherId });
  const firstWeek = { layout, assignments: assignments.slice(0, 20), createdAt: new Date('2026-09-01T08:00:00+08:00') };
  await db.insert(dutySnapshots).values({ classId, name: '开学第一周', createdBy: teacherId, ...firstWeek });
}
