/*
 * Asks, once a room's bed numbers are saved, whether rooms of the same specification should take
 * them too. Closing or declining changes nothing more.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import type { SameSpecOffer } from './EditRoomDialog.tsx';

export function SameSpecDialog({
  offer: { rooms },
  open,
  onClose,
  onApply,
}: {
  offer: SameSpecOffer;
  open: boolean;
  onClose: () => void;
  onApply: () => void;
}) {
  return (
    <Dialog
      open={open}
      onClose={onClose}
      width="sm"
      title="应用到相同规格宿舍？"
      description={`当前宿舍床位编号已保存。班级中有 ${rooms.length} 间容量和床铺层数相同的宿舍，是否同步这套编号？`}
      footer={
        <>
          <Button variant="secondary" onClick={onClose}>
            仅保存当前宿舍
          </Button>
          <Button
            onClick={() => {
              // `onApply` is not awaited: the dialog closes at once, whatever work it started.
              onApply();
              onClose();
            }}
          >
            应用到全部相同规格
          </Button>
        </>
      }
    />
  );
}
