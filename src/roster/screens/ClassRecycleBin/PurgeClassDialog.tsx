import { Trash2 } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';

export function PurgeClassDialog({
  name,
  open,
  isBusy,
  failure,
  onClose,
  onConfirm,
}: {
  name: string;
  open: boolean;
  isBusy: boolean;
  failure: string;
  onClose: () => void;
  onConfirm: () => void;
}) {
  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      title={`永久删除“${name}”`}
      description="班级及其名册关系、考勤、成绩、任务、座位方案和成长激励数据将被永久删除，不能恢复。"
      footer={
        <>
          {/* Leaving doesn't stop the work: its result is told on the page. */}
          <Button variant="secondary" onClick={onClose}>
            取消
          </Button>
          <Button variant="danger" data-armed loading={isBusy} loadingText="正在永久删除…" onClick={onConfirm}>
            <Trash2 />
            永久删除
          </Button>
        </>
      }
    >
      <p className="text-small">已在其他班级的学生，在本班的成绩、考勤、成长记录、徽章和已定稿的评语会保留。</p>
      {failure && (
        <p role="alert" className="mt-3 text-bad text-small">
          {failure}
        </p>
      )}
    </Dialog>
  );
}
