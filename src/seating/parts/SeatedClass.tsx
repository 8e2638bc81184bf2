import { ArrowUpDown } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { SeatRoom } from './SeatRoom.tsx';
import { useCellArrows } from './use-cell-arrows.ts';
import { useSeatGrid } from './use-seat-grid.ts';

export const podiumLook =
  'grid h-8 w-60 place-items-center rounded-stamp border border-line-strong bg-sunken text-small';

/** How a student is drawn; whoever can be pressed bears `data-student-cell` and enters by the Tab key at one place only. */
export interface SeatedStudent {
  size: 'md' | 'sm';
  isTabStop: boolean;
}

/** The class as it sits in its saved room; whoever has no seat stands below it. */
export function SeatedClass<Student extends { studentId: string; fullName: string; studentNo: string }>({
  classId,
  students: listed,
  isPressable,
  drawStudent,
  podium = <div className={podiumLook}>讲台</div>,
  label,
  withoutPlan,
  isStudentView,
  onPerspectiveChange,
  children,
}: {
  classId: string;
  students: readonly Student[];
  isPressable?: (student: Student) => boolean;
  drawStudent: (student: Student, how: SeatedStudent) => ReactNode;
  podium?: ReactNode;
  /** What the room is for, to screen readers. */
  label: string;
  /** How the sentence "请先在座位表中完成排座" goes on. */
  withoutPlan: string;
  /** As the students see the room, with the podium in front of them; else as the teacher does. */
  isStudentView: boolean;
  onPerspectiveChange: (isStudentView: boolean) => void;
  /** What there is to say of the class, in one line with the buttons of the room. */
  children: ReactNode;
}) {
  const { grid, load, isKnown } = useSeatGrid(classId);
  const students = useMemo(() => tellApart(listed, 'LAST_DIGITS'), [listed]);
  // Nobody is drawn before their place is known: they would move away under the finger.
  const isAwaited = !isKnown && load.isPending;
  const { room, tabStopId } = useCellArrows(isPressable ? students.filter(isPressable) : students);
  const unseated = useMemo(() => {
    const seated = new Set(grid?.assignmentBySeat.values());
    return students.filter(({ studentId }) => !seated.has(studentId));
  }, [students, grid]);
  const draw = (student: Student, size: SeatedStudent['size'] = 'md') =>
    drawStudent(student, { size, isTabStop: student.studentId === tabStopId });

  return (
    <div {...room}>
      <div className="flex items-center gap-x-4 px-5 pb-2 text-small max-md:px-4 max-md:py-1">
        <div className="min-w-0 flex-1 max-md:-ml-3.5">{children}</div>
        {grid && (
          <div className="flex items-center gap-2">
            <span className="text-ink-3 text-note">{isStudentView ? '学生视角' : '教师视角'}</span>
            <Button
              variant="ghost"
              size="sm"
              aria-pressed={isStudentView}
              onClick={() => onPerspectiveChange(!isStudentView)}
            >
              <ArrowUpDown />
              切换视角
            </Button>
          </div>
        )}
      </div>

      {isAwaited && (
        <p role="status" className="px-5 pb-3 text-ink-3 text-small max-md:px-4">
          正在加载座位方案…
        </p>
      )}
      {!isKnown && load.isError && (
        <StatusPanel
          compact
          tone="error"
          title="座位方案加载失败。"
          description={messageOf(load.error, '请稍后重试。')}
          className="mx-5 mb-3 max-md:mx-4"
          action={
            <Button variant="secondary" size="sm" loading={load.isFetching} onClick={() => load.refetch()}>
              重试
            </Button>
          }
        />
      )}
      {isKnown && !grid && (
        <p className="px-5 pb-3 text-small max-md:px-4">
          当前班级还没有已保存的座位方案。请先在
          <Link to="/tools/seating" className="text-primary underline">
            座位表
          </Link>
          中完成排座{withoutPlan}
        </p>
      )}
      {grid && (
        <SeatRoom
          grid={grid}
          students={students}
          label={label}
          podium={podium}
          isStudentView={isStudentView}
          drawStudent={draw}
        />
      )}
      {!isAwaited && unseated.length > 0 && (
        <section aria-label="未安排座位" className="border-line border-t px-5 pt-3 pb-5 max-md:px-4">
          <h3 className="font-semibold text-ink text-small">未安排座位（{unseated.length} 人）</h3>
          <div className="mt-2 grid grid-cols-[repeat(auto-fill,minmax(4.5rem,1fr))] gap-1">
            {unseated.map((student) => draw(student, grid ? 'sm' : 'md'))}
          </div>
        </section>
      )}
    </div>
  );
}
