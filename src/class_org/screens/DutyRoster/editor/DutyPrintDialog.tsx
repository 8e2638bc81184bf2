import { useMemo, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { toastError } from '#core/toasts.tsx';
import { renderDutyPrintDocument } from '../../../model/duty/duty-print.ts';
import type { DutySheet } from '../../../model/duty/duty-sheet.ts';

/** Scales what the frame shows to one page. It never grows. */
async function fitDutyPrintPreview(frame: HTMLIFrameElement) {
  await frame.contentDocument?.fonts.ready;
  const paper = frame.contentDocument?.getElementById('paper');
  const content = frame.contentDocument?.getElementById('content');
  if (!paper || !content) throw new Error('打印预览未就绪');
  content.style.transform = '';
  const factor = Math.min(1, paper.clientHeight / content.scrollHeight);
  content.style.transform = `translateX(${(paper.clientWidth * (1 - factor)) / 2}px) scale(${factor})`;
}

export function DutyPrintDialog({
  sheet,
  isDirty,
  open,
  onClose,
}: {
  sheet: DutySheet;
  isDirty: boolean;
  open: boolean;
  onClose: () => void;
}) {
  const page = useMemo(() => renderDutyPrintDocument(sheet), [sheet]);
  const frame = useRef<HTMLIFrameElement>(null);
  const [isReady, setReady] = useState(false);

  async function fit() {
    // Printing leaves the focus in the sheet, a click does, too: there the dialog hears no key.
    frame.current?.contentWindow?.addEventListener('keydown', ({ key }) => key === 'Escape' && onClose());
    try {
      if (frame.current) await fitDutyPrintPreview(frame.current);
      setReady(true);
    } catch {
      toastError('打印预览加载失败，请重新打开');
    }
  }

  function print() {
    frame.current?.contentWindow?.focus();
    frame.current?.contentWindow?.print();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      width="xl"
      title="A4 打印预览"
      description={`A4 纵向，自动缩放为一页。打印时请选择 A4、关闭浏览器页眉页脚。${isDirty ? '当前预览和导出包含未保存修改。' : ''}`}
      footer={
        <>
          <Button variant="secondary" data-initial-focus onClick={onClose}>
            关闭
          </Button>
          <Button disabled={!isReady} onClick={print}>
            打印 / 另存为 PDF
          </Button>
        </>
      }
    >
      <div className="overflow-x-auto rounded-control border border-line bg-sunken">
        <iframe
          ref={frame}
          title="A4 值日表打印预览"
          srcDoc={page}
          onLoad={fit}
          tabIndex={-1}
          width={740}
          height={1050}
          className="mx-auto block"
        />
      </div>
    </Dialog>
  );
}
