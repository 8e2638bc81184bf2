/*
 * Shows the roll of the chosen day beside its scoring sheet. What is displayed comes from
 * day.shown, and edits go back through day.change as small patches, so this component holds no
 * state of its own. The counts are taken from the same attendance that the rows show, and
 * therefore follow each mark at once.
 */
import { RefreshCw } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import {
  countRunRoll,
  formatRunDate,
  runRollLabels,
  runRollStatuses,
} from '../../../model/run-exercise/run-records.ts';
import type { RunExercise } from '../use-run-exercise.ts';
import { RunnerRow } from './RunnerRow.tsx';
import { RunScoring } from './RunScoring.tsx';

const clock = new Intl.DateTimeFormat('zh-CN', { hour: '2-digit', minute: '2-digit', hour12: false });

/** Empty for what is no moment: what the browser holds may be old or damaged. */
function clockTime(moment: string): string {
  // Formatting an invalid Date with Intl throws a RangeError, which would take the whole screen
  // down. With a damaged moment the line still says that the day is saved, just without a time.
  const time = new Date(moment);
  return Number.isNaN(time.getTime()) ? '' : clock.format(time);
}

/** Who runs on a day, and how the class did. */
export function RunCheck({ run }: { run: RunExercise }) {
  const { students, settings, day, savedAt } = run;
  const { attendance } = day.shown;
  // Worked out anew on each render and not stored, so the totals cannot drift from the rows.
  const counts = countRunRoll(attendance);

  // Sets everybody to PRESENT except those who are EXEMPT or on LEAVE. This includes students who
  // are LATE, whose mark is overwritten, and students with no mark yet. With A on LEAVE, B LATE
  // and C unmarked, the patch is B and C as PRESENT, and A is not mentioned. The button waits for
  // isLeaveKnown, since students on leave could not be told from the others before that.
  function markOthersPresent() {
    day.change((shown) => {
      const others = students.filter(({ id }) => !['EXEMPT', 'LEAVE'].includes(shown.attendance[id] ?? ''));
      const present = Object.fromEntries(others.map(({ id }) => [id, 'PRESENT' as const]));
      return { attendance: present };
    });
  }

  return (
    <div className="grid items-start gap-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_20rem]">
      <Sheet aria-label="点名与评分">
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-3 max-md:px-4">
          <DateInput aria-label="日期" value={day.date} onChange={day.choose} className="max-w-40" />
          <p className="text-small">
            <span className="font-semibold text-ink">{formatRunDate(day.date)}</span>{' '}
            <span className="text-ink-3">{savedAt === undefined ? '尚未保存' : `已保存 ${clockTime(savedAt)}`}</span>
          </p>
          <Button
            variant="secondary"
            className="ml-auto"
            loading={day.isReading}
            loadingText="同步考勤请假"
            onClick={day.syncLeave}
          >
            <RefreshCw />
            同步考勤请假
          </Button>
        </div>
        <SheetPart className="flex flex-wrap items-center gap-x-4 gap-y-2 py-2.5 text-small">
          {day.hasLeaveFailed ? (
            <p className="text-warn">考勤请假没有读取完整，请核对请假学生，或点“同步考勤请假”重试。</p>
          ) : (
            <p className="text-ink-3">考勤请假带入 {day.leaveCount} 人（长期请假/请假计划/上午场考勤标记）</p>
          )}
          <p className="ml-auto flex gap-3">
            {runRollStatuses.map((status) => (
              <span key={status}>
                {runRollLabels[status]} <strong className="font-semibold text-ink">{counts[status]}</strong>
              </span>
            ))}
          </p>
          <Button variant="secondary" size="sm" paused={!day.isLeaveKnown} onClick={markOthersPresent}>
            其余全部参加
          </Button>
        </SheetPart>
        <ul className="grid border-line border-t sm:grid-cols-2 2xl:grid-cols-3">
          {students.map((student) => (
            <RunnerRow
              key={student.id}
              student={student}
              settings={settings}
              date={day.date}
              mark={attendance[student.id]}
              onMark={(status) => day.change(() => ({ attendance: { [student.id]: status } }))}
            />
          ))}
        </ul>
      </Sheet>
      <RunScoring run={run} />
    </div>
  );
}
