/*
 * Offers the two actions on a whole roll: reading it again and submitting it. Reading again goes
 * through `leaveMarks`, since it would replace what is marked on screen.
 */
import { RefreshCw } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import type { RollCall } from './use-roll-call.ts';
import type { SubmitRoll } from './use-submit-roll.ts';

export function AttendanceToolbar({
  roll,
  submission,
  className,
}: {
  roll: RollCall;
  submission: SubmitRoll;
  className?: string;
}) {
  // A roll from history can be read again but has no submit button. The button carries the number
  // of changes, such as （3）, and no number at 0.
  const { changedCount, isBusy, isReady, isHistory } = roll;
  return (
    <div role="toolbar" aria-label="考勤操作" className={classNames('flex gap-2', className)}>
      <Button
        variant="secondary"
        disabled={isBusy || !isReady}
        onClick={() => roll.leaveMarks(() => void roll.readAgain())}
      >
        <RefreshCw className="max-md:hidden" />
        重新加载
      </Button>
      {!isHistory && (
        <Button
          loading={submission.isSubmitting}
          loadingText="提交中…"
          disabled={!submission.canSubmit}
          onClick={submission.submit}
          className="max-md:flex-1"
        >
          提交考勤{changedCount > 0 && `（${changedCount}）`}
        </Button>
      )}
    </div>
  );
}
