import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { AttendanceApiError } from '../../client/attendance-request.ts';
import type { RollCall } from './use-roll-call.ts';

/** Why the roll could not be read or saved; or that it was saved, though the page could not see it. */
export function RollProblemPanel({ roll }: { roll: RollCall }) {
  const { problem, isBusy } = roll;
  if (!problem) return null;
  const isSaved = problem === 'NOT_SYNCED';
  const { tone, title, description } = isSaved
    ? {
        tone: 'success' as const,
        title: '考勤已保存，页面尚未同步',
        description: '当前页面没有拿到最新记录，请重新加载确认。',
      }
    : describeServiceError(forPeople(problem.error), '考勤服务暂时不可用。');
  const readAgain = () => void roll.readAgain();
  return (
    <div ref={showUp} className="scroll-m-[calc(var(--top-bar)+1rem)] max-md:px-4">
      <StatusPanel
        compact
        tone={tone}
        title={title}
        description={description}
        action={
          <Button
            variant="secondary"
            size="sm"
            disabled={isBusy}
            onClick={() => (isSaved ? readAgain() : roll.leaveMarks(readAgain))}
          >
            重新加载
          </Button>
        }
      />
    </div>
  );
}

/** On a phone the roll is saved from the foot of a long page. */
const showUp = (panel: HTMLElement | null) => panel?.scrollIntoView({ block: 'nearest' });

/** Anything but an attendance error speaks to developers. */
const forPeople = (error: unknown) =>
  error instanceof AttendanceApiError ? error : new Error('考勤操作失败，请稍后重试。');
