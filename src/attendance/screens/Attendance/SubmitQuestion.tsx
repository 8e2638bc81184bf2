/*
 * Words the confirmation shown before a roll is saved. It keeps no state: the submission decides
 * whether it is open, how many students are counted and what confirming or cancelling does, while
 * the roll lends its date and session key to the text.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import type { RollCall } from './use-roll-call.ts';
import type { SubmitRoll } from './use-submit-roll.ts';

/** Asked before the whole roll is saved as it stands. */
export function SubmitQuestion({ roll, submission }: { roll: RollCall; submission: SubmitRoll }) {
  const { question, isAsking, count, confirm, cancel } = submission;
  // Any question other than 'FIRST' takes the wording for a repeated submission.
  const isFirst = question === 'FIRST';
  return (
    <Dialog
      open={isAsking}
      width="sm"
      onClose={cancel}
      title={isFirst ? '确认提交本场考勤？' : '再次提交本场考勤？'}
      description={
        isFirst
          ? `当前没有考勤修改，将按页面中的现有状态提交 ${count} 名学生。`
          : `${roll.date} · ${roll.sessionKey} 已有提交记录。确认后只更新本场次，不会影响同一天的其他场次。`
      }
      cancellable
      footer={
        <Button data-initial-focus onClick={confirm}>
          {isFirst ? '确认提交' : '确认更新本场'}
        </Button>
      }
    />
  );
}
