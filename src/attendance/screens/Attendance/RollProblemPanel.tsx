import { Button } from '#core/kit/Button.tsx';
import { StatusPanel, type StatusPanelTone } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { isAttendanceFailure } from '../../client/attendance-request.ts';
import { LONGEST_ATTENDANCE_NOTE } from '../../contract.ts';
import type { RollCall, RollProblem } from './use-roll-call.ts';

/** Why the roll could not be read or saved; or that it was saved, though the page could not see it. */
export function RollProblemPanel({ roll }: { roll: RollCall }) {
  const { problem, isBusy } = roll;
  if (!problem) return null;
  const isSaved = problem === 'NOT_SYNCED';
  const isOfTeacher = !isSaved && !('error' in problem); // to read the roll again would only lose her marks
  const readAgain = () => void roll.readAgain();
  return (
    <div ref={showUp} className="scroll-m-[calc(var(--top-bar)+1rem)] max-md:px-4">
      <StatusPanel
        compact
        {...inWords(problem)}
        action={
          !isOfTeacher && (
            <Button
              variant="secondary"
              size="sm"
              disabled={isBusy}
              onClick={() => (isSaved ? readAgain() : roll.leaveMarks(readAgain))}
            >
              重新加载
            </Button>
          )
        }
      />
    </div>
  );
}

function inWords(problem: RollProblem): { tone: StatusPanelTone; title: string; description: string } {
  if (problem === 'NOT_SYNCED') {
    return {
      tone: 'success',
      title: '考勤已保存，页面尚未同步',
      description: '当前页面没有拿到最新记录，请重新加载确认。',
    };
  }
  if ('longNotesOf' in problem) {
    return {
      tone: 'error',
      title: `考勤备注超出 ${LONGEST_ATTENDANCE_NOTE} 字限制，请修改后再提交。`,
      description: problem.longNotesOf.join('、'),
    };
  }
  if ('ownMarks' in problem) {
    const { rows, yielded, closed } = problem.ownMarks;
    const parts = [
      rows.length > 0
        ? `已保留你标记的 ${rows.length} 名学生，请核对后再次提交。`
        : '已显示最新记录，请核对后再次提交。',
      yielded.length > 0 && `你们都标记过的学生以已保存的记录为准：${yielded.join('、')}。`,
      closed.length > 0 && `已离开班级或记录已作废，不能再标记：${closed.join('、')}。`,
    ];
    return { tone: 'conflict', title: '本场考勤刚刚有更新', description: parts.filter(Boolean).join('') };
  }
  const { tone, title, description } = describeServiceError(forPeople(problem.error), '考勤服务暂时不可用。');
  return { tone, title, description };
}

/** On a phone the roll is saved from the foot of a long page. */
const showUp = (panel: HTMLElement | null) => panel?.scrollIntoView({ block: 'nearest' });

/** Anything but an attendance error speaks to developers. */
const forPeople = (error: unknown) => (isAttendanceFailure(error) ? error : new Error('考勤操作失败，请稍后重试。'));
