/*
 * Asks for confirmation before a member is removed from the circle. The request starts only from
 * the confirm button, and the shared write hook supplies the busy state for both button and
 * dialog.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { removeCircleMember } from '../../../client/circle-api.ts';
import type { CircleMember } from '../../../contract/circles.ts';
import { type CircleDialogProps, useCircleWrite } from './use-circle-write.ts';

/**
 * What is left in rest are the two callbacks, which the hook takes as they are; onClose also
 * serves the dialog itself.
 */
export function RemoveDialog({ circleId, member, open, ...rest }: CircleDialogProps & { member: CircleMember }) {
  const { isBusy, write } = useCircleWrite(rest);
  const remove = () =>
    void write(() => removeCircleMember(circleId, member.userId), { done: '成员已移除', failed: '移除失败' });
  return (
    <Dialog
      open={open}
      width="sm"
      title="移除成员"
      busy={isBusy}
      onClose={rest.onClose}
      cancellable
      footer={
        <Button variant="danger" loading={isBusy} loadingText="移除中…" onClick={remove}>
          确认移除
        </Button>
      }
    >
      <p className="text-body">确认将 {member.displayName} 从圈子里移除吗？ 此操作不可撤销。</p>
    </Dialog>
  );
}
