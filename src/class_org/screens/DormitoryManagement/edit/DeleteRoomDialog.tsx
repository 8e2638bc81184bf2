/*
 * Asks for confirmation before a room is removed, telling how many students will lose their place
 * in it. The room is both what the text describes and what is handed to `remove`.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import type { DormitoryRoom } from '../../../model/dormitory/rooms.ts';
import type { Dormitory } from '../use-dormitory.ts';

export function DeleteRoomDialog({
  dormitory: { isBusy, remove },
  room,
  open,
  onClose,
}: {
  dormitory: Dormitory;
  room: DormitoryRoom;
  open: boolean;
  onClose: () => void;
}) {
  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      width="sm"
      title={`删除宿舍“${room.number}”？`}
      description={`该宿舍当前有 ${room.occupants.length} 名学生。确认后会解除他们档案中的宿舍号，并移入“待安排学生”；学生档案本身不会删除。`}
      cancellable
      footer={
        <Button
          variant="danger"
          loading={isBusy}
          loadingText="确认删除宿舍"
          onClick={async () => {
            // Closes only once the removal has succeeded; otherwise the dialog stays, and the same
            // button can try again.
            if (await remove(room)) onClose();
          }}
        >
          确认删除宿舍
        </Button>
      }
    />
  );
}
