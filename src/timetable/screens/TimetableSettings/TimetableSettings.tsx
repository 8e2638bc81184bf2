/*
 * Finds the class that the page is about and shows its timetable, or a panel that asks for a class
 * first when there is none to show.
 */
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Loaded } from '#core/request/load.tsx';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { ClassTimetablePage } from './ClassTimetablePage.tsx';

/**
 * The `key` mounts the timetable page anew for another class, so an open dialog or a draft of one
 * class can't be carried over to the next.
 */
export default function TimetableSettings() {
  const { load, classes, currentClass, openClass } = usePageClass();
  return (
    <PageShell
      title="班级课表"
      description="按班级查看和编辑日课表、周课表；校历与节次配置请前往日历。"
      scope="范围：当前班级的课表与单双周安排。"
    >
      <Loaded
        load={load}
        name="班级课表"
        empty={<StatusPanel title="暂无可编辑的班级课表" description="先创建或授权一个班级，再回来安排课程。" />}
      >
        {() =>
          currentClass ? (
            <ClassTimetablePage
              key={currentClass.id}
              classId={currentClass.id}
              classes={classes}
              onClassChange={openClass}
            />
          ) : null
        }
      </Loaded>
    </PageShell>
  );
}
