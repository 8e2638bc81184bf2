import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';

/** The frame in which a score is entered or revised. Once saved, all that is left is to close it. */
export function ScoreDialog({
  open,
  title,
  description,
  saveText,
  canSave,
  isSaving,
  isDone,
  onSave,
  onClose,
  children,
}: {
  open: boolean;
  title: string;
  description: string;
  saveText: string;
  canSave: boolean;
  isSaving: boolean;
  isDone: boolean;
  onSave: () => void;
  onClose: () => void;
  children: ReactNode;
}) {
  return (
    <Dialog
      open={open}
      busy={isSaving}
      onClose={onClose}
      onSubmit={onSave}
      title={title}
      description={description}
      footer={
        <>
          <Button variant="secondary" disabled={isSaving} onClick={onClose}>
            关闭
          </Button>
          {isDone ? null : (
            <Button type="submit" disabled={!canSave} loading={isSaving} loadingText="正在提交…">
              {saveText}
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-4">{children}</div>
    </Dialog>
  );
}

/** Whose score it is, and in which exam. */
export function ScoreSubject({ name, studentNo, children }: { name: string; studentNo: string; children: ReactNode }) {
  return (
    <section className="rounded-sheet border border-line px-4 py-3">
      <p className="flex items-baseline gap-2">
        <span className="font-semibold text-ink">{name}</span>
        <span className="font-mono text-note">{studentNo}</span>
      </p>
      <p className="text-note">{children}</p>
    </section>
  );
}

/** `what` has been saved; the page behind may still be reading. */
export function SavedNote({ what, isSynced }: { what: string; isSynced: boolean }) {
  return (
    <p role="status" className="rounded-control bg-good-soft px-3 py-2 text-good text-small">
      {what}已保存，{isSynced ? '成绩列表已同步。' : '正在同步或等待重新读取。请勿重复提交。'}
    </p>
  );
}
