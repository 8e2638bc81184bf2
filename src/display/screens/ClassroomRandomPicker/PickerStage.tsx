/*
 * Shows a draw on the blackboard and leads from the winner to an evaluation. The roster becomes
 * students with seat and group, `useDraw` rolls through them, and what it shows fills the disc,
 * the name and the line below. Until the roll ends there is no winner, and evaluation stays
 * closed. Before the first draw the line below holds a hint or the failure instead.
 */
import { useMemo, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Switch } from '#core/kit/Checkbox.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { StudentEvaluationDialog } from '#growth/parts/evaluation/StudentEvaluationDialog.tsx';
import type { RosterStudent } from '#roster/contract.ts';
import { pickerStudents } from '../../model/random-draw.ts';
import { RoomStage } from '../../parts/RoomStage.tsx';
import { useDraw } from './use-draw.ts';

/** Draws from one class: give it the class's id as its key. */
export function PickerStage({
  currentClass,
  roster,
  failure,
}: {
  currentClass: ClassRecord | undefined;
  /**
   * Undefined means loading, unless there is a failure. An empty list is a loaded class without
   * students: the count says 0 and the draw button is disabled.
   */
  roster: readonly RosterStudent[] | undefined;
  failure: string | null;
}) {
  // Group and missing numbers follow from the place in the list, so the roster's order matters:
  // the seventh student has index 6 and lands in group floor(6 / 5) + 1 = 2.
  const students = useMemo(() => pickerStudents(roster ?? []), [roster]);
  // The switch shows the opposite of this: it is on while nobody is drawn twice in a round.
  const [isRepeating, setRepeating] = useState(false);
  const { shown, isRolling, drawnCount, draw, forget } = useDraw(students, isRepeating);
  const [isEvaluating, setEvaluating] = useState(false);
  // A failure ends the loading text although no roster came, and the class size then shows as a
  // dash.
  const isLoading = !roster && !failure;
  // A name that rolls by is no result. Null keeps it from the evaluation buttons, the dialog and
  // the status read by screen readers. Clearing the record doesn't touch `shown`, so the last
  // winner can still be evaluated.
  const winner = isRolling ? null : shown;

  // Both the disc and the button come through here, so a guest is asked to log in whichever is
  // pressed.
  const evaluate = () => (isGuestPreview() ? requestGuestLogin() : setEvaluating(true));
  // Null until something is shown, which lets `place ?? hint` fall back to the hint.
  const place = shown && `${shown.seatNo} 号 · 第 ${shown.group} 组`;
  const hint = failure ?? (currentClass ? '点击右侧按钮，抽取今天的幸运儿' : '正在准备班级名册');

  return (
    <>
      <RoomStage
        title="随机点名"
        note={currentClass?.name}
        description="滚动抽取当前班级名册中的学生，回答问题后可直接进入评价。"
        aside={
          <span className="tabular-nums">
            {isLoading ? '正在读取名册…' : `已点 ${drawnCount} / ${roster ? students.length : '—'} 人`}
          </span>
        }
        height="h-[max(28rem,calc(100dvh-var(--top-bar)-12rem))]"
        tools={
          <div className="flex flex-wrap items-center gap-x-5 gap-y-3">
            <Switch checked={!isRepeating} onChange={({ target }) => setRepeating(!target.checked)}>
              不重复点名
            </Switch>
            <span className="flex items-center gap-1">
              本轮已点 {drawnCount} 人
              <Button variant="ghost" disabled={drawnCount === 0} onClick={forget}>
                清空记录
              </Button>
            </span>
            <div className="ml-auto flex flex-wrap justify-end gap-2 max-md:w-full max-md:*:flex-1">
              {winner ? (
                <Button variant="secondary" size="lg" onClick={evaluate}>
                  评价这名学生
                </Button>
              ) : null}
              <Button
                size="lg"
                loading={isRolling}
                loadingText="点名中…"
                disabled={students.length === 0}
                onClick={draw}
              >
                开始点名
              </Button>
            </div>
          </div>
        }
      >
        <div className="flex h-full flex-col items-center justify-center gap-[3cqh] text-center">
          <button
            type="button"
            aria-label={winner ? `评价${winner.fullName}` : '随机点名结果'}
            disabled={!winner}
            onClick={evaluate}
            className={classNames(
              'grid size-[max(64px,18cqh)] shrink-0 place-items-center rounded-full bg-primary-soft font-semibold text-[max(32px,9cqh)] text-primary leading-none',
              isRolling && 'animate-pulse',
            )}
          >
            {shown ? [...shown.fullName][0] : <span className="[font-feature-settings:'halt']">？</span>}
          </button>
          <PickedName name={shown?.fullName ?? '准备开始'} isRolling={isRolling} />
          <p className="text-balance px-4 text-[clamp(20px,7cqh,56px)] leading-tight" aria-hidden={isRolling}>
            {place ?? hint}
          </p>
          <p role="status" className="sr-only">
            {winner ? `${winner.fullName}，${place}` : ''}
          </p>
        </div>
      </RoomStage>
      <StudentEvaluationDialog
        open={isEvaluating}
        onOpenChange={setEvaluating}
        classId={currentClass?.id ?? ''}
        students={
          winner ? [{ studentId: winner.id, studentNo: winner.studentNo ?? '', fullName: winner.fullName }] : []
        }
      />
    </>
  );
}

/** As large as the room lets it. A long name takes two lines, divided at its dot where it has one. */
function PickedName({ name, isRolling }: { name: string; isRolling: boolean }) {
  // Up to six characters stay on one line. Beyond that the height limit drops from 50cqh to 25cqh,
  // to leave room for two lines.
  const isLong = name.length > 6;
  // Only the first dot divides, and it stays at the end of its line. Four characters, a dot and
  // three more give lines of 5 and 3, so the width limit is 92 / 5 = 18.4cqw.
  const parts = isLong ? name.replace('·', '·\n').split('\n') : [name];
  // A long name without a dot is wrapped by the browser, so half its length is taken: eight
  // characters count as 4, which gives 23cqw. Short names count as at least 3, or a name of one or
  // two characters would grow too wide.
  const longest =
    isLong && parts.length === 1 ? Math.ceil(name.length / 2) : Math.max(3, ...parts.map((part) => part.length));
  return (
    <p
      aria-hidden={isRolling}
      className="max-w-full whitespace-pre-line text-balance font-semibold text-ink leading-[1.1]"
      style={{ fontSize: `min(${92 / longest}cqw, ${isLong ? 25 : 50}cqh)` }}
    >
      {parts.join('\n')}
    </p>
  );
}
