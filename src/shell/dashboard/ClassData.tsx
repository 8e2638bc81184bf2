/*
 * Shows the selected class on the dashboard as students, attendance and open exams, with the quick
 * actions as a fourth tile. All of it comes from the one `ClassDay` passed in; nothing is fetched
 * here. The sheet first decides by the class list whether to show tiles, placeholders or an error,
 * and then each figure handles its own loading, refusal or failure, so that one missing part
 * leaves the others readable.
 */
import { Button } from '#core/kit/Button.tsx';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { ProgressBar } from '#core/kit/Progress.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Skeleton } from '#core/kit/Skeleton.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { withClassId } from '../navigation/route-links.ts';
import type { OwnerId } from '../preferences/browser-copies.ts';
import { QuickActions } from './QuickActions.tsx';
import type { AttendanceState, ClassDay } from './use-class-day.ts';

/**
 * Draws just the top and left line, shifted out by one pixel. Neighbours thus share a line, and
 * `overflow-hidden` on the grid cuts off those at the outer edge.
 */
const tile = '-mt-px -ml-px border-line-strong border-t border-l border-dashed px-4 py-3';

/** The selected class in three figures, and the tools beside them. */
export function ClassData({ day, ownerId, isToday }: { day: ClassDay; ownerId: OwnerId; isToday: boolean }) {
  const { classes, listed, selectedClass, attendance, exams } = day;
  // A refusal doesn't count as missing: trying again wouldn't change the teacher's rights.
  const isPartMissing = attendance.kind === 'failed' || exams.isLoadingError;

  // Runs both reloads, whichever part it was that failed.
  function readAgain() {
    day.reload();
    day.reloadClass();
  }

  // `listed` is asked first, so a list already there stays in place while it is fetched again.
  // Placeholders appear on fetching without a list, and the error panel when there is neither.
  return (
    <Sheet className="[&>header]:px-4">
      <SheetHead title="班级数据">
        {listed && isPartMissing ? (
          <Button variant="secondary" size="sm" onClick={readAgain}>
            重试
          </Button>
        ) : (
          <span className="text-ink-3 text-note">班级切换请使用顶部导航栏</span>
        )}
      </SheetHead>
      {listed || classes.isFetching ? (
        // The outer lines of the figures lie under the sheet's own edge.
        <div className="grid grid-cols-2 overflow-hidden border-line border-t">
          {listed ? (
            <>
              <StudentsFigure day={day} />
              <AttendanceFigure day={day} isToday={isToday} />
              <ExamsFigure day={day} />
              <div className={`${tile} min-w-0 max-sm:order-first`}>
                <QuickActions ownerId={ownerId} classId={selectedClass?.id} />
              </div>
            </>
          ) : (
            ['students', 'attendance', 'exams', 'actions'].map((name) => (
              <div key={name} className={tile}>
                <Skeleton className="h-3 w-1/2" />
                <Skeleton className="mt-3 h-6 w-1/3" />
                <Skeleton className="mt-3 h-3 w-3/4" />
              </div>
            ))
          )}
        </div>
      ) : (
        <SheetPart>
          <ServiceErrorPanel
            compact
            error={classes.error}
            fallbackMessage="班级数据暂时不可用。"
            retryLabel="重新加载"
            onRetry={day.reload}
          />
        </SheetPart>
      )}
    </Sheet>
  );
}

function StudentsFigure({ day: { selectedClass } }: { day: ClassDay }) {
  // Tests the class and not the number, so a class without students shows 0 and the dash means
  // that no class is selected.
  const value = selectedClass ? selectedClass.studentCount : '—';
  return (
    <Figure
      label="在管学生"
      value={value}
      linkName={`在管学生：${value}，进入对应页面`}
      to={withClassId('/class/roster', selectedClass?.id)}
    >
      {selectedClass ? `${selectedClass.name} · 当前名册` : '先创建或选择班级'}
      {selectedClass ? <Tag className="mt-1 flex w-fit">容量正常</Tag> : null}
    </Figure>
  );
}

/**
 * Keyed by every kind except `counted`, so a new kind of `AttendanceState` doesn't compile until
 * it has a note here.
 */
const attendanceNotes: Record<Exclude<AttendanceState['kind'], 'counted'>, string> = {
  loading: '所选日期尚未有考勤',
  forbidden: '当前账号无权查看考勤',
  failed: '考勤数据暂时不可用',
  'no-class': '先选择班级',
};

function AttendanceFigure({ day, isToday }: { day: ClassDay; isToday: boolean }) {
  const { attendance, selectedClass } = day;
  const counts = attendance.kind === 'counted' ? attendance.counts : null;
  const label = isToday ? '今日考勤' : '所选日考勤';
  // The whole figure as one text, such as 38/40, for the link's name. The tile itself shows the
  // number and its unit apart, and falls back to this text when there are no counts.
  const shown = counts ? `${counts.present}/${counts.counted}` : attendance.kind === 'loading' ? '…' : '—';
  // With nobody counted the rate is 0, which avoids dividing by zero. 38 present out of 40 give
  // 95.
  const rate = counts?.counted ? Math.round((counts.present / counts.counted) * 100) : 0;
  return (
    <Figure
      label={label}
      value={counts ? counts.present : shown}
      unit={counts ? `/${counts.counted}` : undefined}
      linkName={`${label}：${shown}，进入对应页面`}
      to={withClassId('/class/attendance', selectedClass?.id)}
    >
      {counts ? (
        <>
          {selectedClass?.name || '当前班级'} · 上午到校 ·{' '}
          <span className="whitespace-nowrap">异常 {counts.abnormal}</span>
          <span className="flex items-center gap-2">
            出勤率
            <ProgressBar slim percent={rate} label="出勤率" className="min-w-6 flex-1" />
            {rate}%
          </span>
        </>
      ) : (
        attendanceNotes[attendance.kind as keyof typeof attendanceNotes]
      )}
    </Figure>
  );
}

function ExamsFigure({ day: { exams, selectedClass } }: { day: ClassDay }) {
  const { data, isFetching } = exams;
  const open = data?.exams.length ?? 0;
  // The ellipsis stands for the first fetch. Later fetches keep the old number, as `data` is still
  // there.
  const missing = isFetching && !data ? '…' : '—';
  // Without the right to view, the dash appears even though an answer has come; a 0 would read as
  // no open exams.
  const value = data?.canView ? open : missing;

  // The order matters: failure comes before refusal, and refusal before the counts, which say
  // nothing without the right to view. An empty list means two things, told apart by `hasExams`:
  // all grades are entered, or there is no exam yet.
  function note() {
    if (!data && !isFetching) return '成绩服务暂时不可用';
    if (data?.canView === false) return selectedClass ? '当前账号无权查看成绩' : '先选择班级';
    if (open > 0) return '尚未录入成绩的考试';
    return data?.hasExams ? '暂无待录入成绩' : '创建考试后即可导入成绩';
  }

  return (
    <Figure
      label="考试任务"
      value={value}
      linkName={`考试任务：${value}，进入对应页面`}
      to={withClassId('/data/grades', selectedClass?.id)}
    >
      {note()}
      {open > 0 ? <span className="block text-warn">{open} 场待录入</span> : null}
      {data?.hasExams && open === 0 ? <span className="block text-good">✓ 全部完成</span> : null}
    </Figure>
  );
}
