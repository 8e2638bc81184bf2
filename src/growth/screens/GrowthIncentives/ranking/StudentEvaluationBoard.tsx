/*
 * Lets the teacher pick students to evaluate, on a seating plan or in a table. The view and the
 * side from which the room is seen belong to the caller and change through partial updates, while
 * the selection lives in the evaluation object, so both views and the buttons work on the same
 * one. A press on a seat goes to evaluation.press, whether or not several students are being
 * selected. For a batch the main button is pressed twice: first to start selecting, then to
 * evaluate those selected. Both views use the same status sentence for loading, failure, an empty
 * class or the count.
 */
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { phoneActionBar } from '#core/kit/PageShell.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { Yabao } from '#core/kit/Yabao.tsx';
import { useStudentTable } from '#roster/parts/use-student-table.ts';
import { podiumLook, SeatedClass } from '#seating/parts/SeatedClass.tsx';
import { useSeatGrid } from '#seating/parts/use-seat-grid.ts';
import { SEATS_LABEL, TABLE_LABEL } from '#seating/parts/view-labels.tsx';
import type { Evaluation } from '../use-evaluation.ts';
import type { GrowthPage } from '../use-growth-page.ts';
import { EvaluatedStudent } from './EvaluatedStudent.tsx';
import { EvaluationTable } from './EvaluationTable.tsx';

/**
 * Held by the caller, so it outlasts this board. RankingLook extends it, which is why changes are
 * reported as a Partial: one field can be set without touching the others.
 */
export interface EvaluationLook {
  view: 'seats' | 'table';
  /** The room is seen from where the students sit. */
  isStudentView: boolean;
}

/**
 * Each value has to be a member of EvaluationLook.view. The board tests only for 'table', so any
 * other view would draw the seats.
 */
const VIEWS = [
  { value: 'seats', label: SEATS_LABEL },
  { value: 'table', label: TABLE_LABEL },
] as const;

interface BoardProps {
  page: GrowthPage;
  evaluation: Evaluation;
  look: EvaluationLook;
  onLookChange: (change: Partial<EvaluationLook>) => void;
}

/** The class, to press whoever is to be evaluated. */
export function StudentEvaluationBoard({ page, evaluation, look, onLookChange }: BoardProps) {
  const isPhone = usePhone();
  const table = useStudentTable(page.balances, 'growth-evaluation-table'); // a look at the seats changes nothing in it
  // One element for both headers, since only the frame around it differs between phones and wider
  // screens.
  const views = (
    <Segmented
      ariaLabel="点评视图"
      options={VIEWS}
      value={look.view}
      onChange={(view) => onLookChange({ view })}
      className="max-md:min-w-0 max-md:flex-1"
    />
  );
  return (
    <Sheet className="self-start">
      {isPhone ? (
        <header className="flex gap-2 px-4 py-2">
          <h2 className="sr-only">学生评价</h2>
          {views}
          <BatchButtons page={page} evaluation={evaluation} />
        </header>
      ) : (
        <SheetHead title="学生评价" description="座位点名或表格点评，点击学生即可点评，批量选择后一次点评多人。">
          {views}
          <BatchButtons page={page} evaluation={evaluation} />
        </SheetHead>
      )}
      {look.view === 'table' ? (
        <>
          <p role="status" className="px-5 pb-3 text-small max-md:px-4">
            <StateOfBoard page={page} selectedCount={evaluation.selectedCount} />
          </p>
          <EvaluationTable page={page} evaluation={evaluation} table={table} />
        </>
      ) : (
        <Seats page={page} evaluation={evaluation} look={look} onLookChange={onLookChange} />
      )}
    </Sheet>
  );
}

/** On phones, where the class is longer than the screen, they stand below it as soon as somebody can be selected. */
function BatchButtons({ page, evaluation }: Pick<BoardProps, 'page' | 'evaluation'>) {
  const { isSelecting, selectedCount } = evaluation;
  // Loading or a failed read disables both buttons, whatever is selected.
  const isUsable = !page.isLoading && !page.problem;
  // Asked only once selecting is on, so selecting may begin without active rules or the right to
  // give points, but evaluating may not. With 3 students selected and no active rule this is
  // false: 点评学生 is disabled, while 取消点评 can still be pressed.
  const canEvaluate = page.canManagePoints && !page.isBusy && page.activeRules.length > 0 && selectedCount > 0;
  // The data attribute gets undefined when selecting is off, because React leaves an undefined
  // attribute out but writes false on a data attribute as the text "false", which a selector for
  // the attribute would still match.
  return (
    <div
      data-desktop-page-actions={isSelecting || undefined}
      className={classNames('flex gap-2', isSelecting && phoneActionBar)}
    >
      <Button
        variant="ghost"
        disabled={!isUsable || selectedCount === 0}
        onClick={evaluation.clear}
        className={isSelecting ? undefined : 'max-md:hidden'}
      >
        取消点评
      </Button>
      <Button
        variant={isSelecting ? 'primary' : 'secondary'}
        aria-pressed={isSelecting}
        disabled={!isUsable || page.balances.length === 0 || (isSelecting && !canEvaluate)}
        onClick={isSelecting ? evaluation.evaluateSelected : evaluation.startSelecting}
      >
        {isSelecting ? '点评学生' : '批量选择'}
      </Button>
    </div>
  );
}

function StateOfBoard({ page, selectedCount }: { page: GrowthPage; selectedCount: number }) {
  // Loading and failure come first, since until both are ruled out an empty list says nothing
  // about the class.
  if (page.isLoading) return '正在加载学生…';
  if (page.problem) return '成长数据读取失败，请点击页面上方“重试”。';
  if (page.balances.length === 0) return '当前班级暂无可评价学生。';
  // With 2 students selected in a class of 30 this reads 已选择 2 / 30 人.
  return `已选择 ${selectedCount} / ${page.balances.length} 人`;
}

function Seats({ page, evaluation, look, onLookChange }: BoardProps) {
  const { isSelecting, selectedIds, isAllSelected, evaluated } = evaluation;
  const state = (
    <p role="status" className="max-md:pl-3.5">
      <StateOfBoard page={page} selectedCount={evaluation.selectedCount} />
    </p>
  );
  // Has to stay above the early return: React needs the same hooks in the same order on each
  // render, and below it this call would come and go with the balances. The result is not used
  // here; SeatedClass is given the class id alone.
  useSeatGrid(page.classId); // asked for beside the students, not after them
  // Without them every seat would seem to be taken by a stranger.
  if (page.balances.length === 0) {
    // Empty balances have three causes: a running load shows skeleton rows, a failed read the
    // worried Yabao, and a class without students the sleeping one. The status sentence stands in
    // each case.
    return (
      <div className="px-5 pb-4 text-small max-md:px-4 max-md:*:pl-0">
        {page.isLoading ? (
          <>
            {state}
            <ListSkeleton rows={6} />
          </>
        ) : (
          <div className="flex flex-col items-center gap-2 py-4">
            <Yabao mood={page.problem ? 'worry' : 'sleep'} />
            {state}
          </div>
        )}
      </div>
    );
  }
  // A failed read disables the seats even if balances are still on show. Without the right to give
  // points a seat can be pressed only while selecting, and there BatchButtons holds back the
  // evaluation itself.
  const isDisabled = Boolean(page.problem) || (!isSelecting && !page.canManagePoints);
  // The students whom the open evaluation is about, to be marked on their seats. Both conditions
  // are needed: a subject alone does not tell that the evaluation is still open, and without one
  // there is nothing to map.
  const evaluatedIds = evaluated.isOpen && evaluated.subject ? evaluated.subject.map(({ studentId }) => studentId) : [];
  return (
    <SeatedClass
      classId={page.classId}
      students={page.balances}
      label="座位点评矩阵"
      withoutPlan="，这里不会生成模拟座位。"
      isStudentView={look.isStudentView}
      onPerspectiveChange={(isStudentView) => onLookChange({ isStudentView })}
      podium={
        <button
          type="button"
          aria-label={isAllSelected ? '取消选择全班' : '选择全班'}
          aria-pressed={isSelecting && isAllSelected}
          disabled={Boolean(page.problem)}
          onClick={evaluation.toggleAll}
          className={classNames(
            podiumLook,
            'transition-colors hover:border-field hover:text-ink aria-pressed:border-primary aria-pressed:bg-primary-soft aria-pressed:font-semibold aria-pressed:text-primary max-md:h-10',
          )}
        >
          讲台（全班）
        </button>
      }
      drawStudent={({ studentId, fullName, gender }, how) => (
        <EvaluatedStudent
          key={studentId}
          {...{ studentId, fullName, gender, isSelecting }}
          {...how}
          isSelected={isSelecting && selectedIds.has(studentId)}
          isEvaluated={evaluatedIds.includes(studentId)}
          disabled={isDisabled}
          onPress={evaluation.press}
        />
      )}
    >
      {state}
    </SeatedClass>
  );
}
