/*
 * Tells that a circle exists already and offers to join it, or just to close when there is none to
 * join.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';

/** There is such a circle already. */
export function DuplicateDialog({
  open,
  message,
  disabled,
  onClose,
  onJoin,
}: {
  open: boolean;
  message: string;
  disabled: boolean;
  onClose: () => void;
  /** Without it there is none that she could join. */
  onJoin?: () => void;
}) {
  // onJoin decides both the label and the action of the main button. Without it both buttons call
  // onClose, which leaves the creation form as it was.
  return (
    <Dialog
      open={open}
      width="sm"
      title="提示"
      onClose={onClose}
      footer={
        <>
          <Button variant="secondary" disabled={disabled} onClick={onClose}>
            暂不加入
          </Button>
          <Button disabled={disabled} onClick={onJoin ?? onClose}>
            {onJoin ? '加入团队' : '继续创建'}
          </Button>
        </>
      }
    >
      <p className="text-body">{message}</p>
    </Dialog>
  );
}
