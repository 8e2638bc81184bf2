import { Upload } from 'lucide-react';
import type { ClipboardEvent } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { DropZone } from './DropZone.tsx';
import { FilePicker } from './FilePicker.tsx';
import { ImportPromptPanel } from './ImportPromptPanel.tsx';
import { STUDENT_SCREENSHOT_PROMPT } from './import-prompts.ts';
import type { StudentImport } from './use-student-import.ts';

const STEPS = [
  '复制下面的详细提示词。',
  '在豆包等你选择的 AI 工具中手动上传原截图，并发送提示词。',
  '复制 AI 返回的 TSV 表格，粘贴到上方输入框，再点“识别文本”；核对匹配结果后再导入。',
];

function pastedFile({ items, files }: DataTransfer): File | null {
  const item = [...items].find(({ kind }) => kind === 'file');
  return item?.getAsFile() ?? files[0] ?? null;
}

export function SmartPanel({ wizard }: { wizard: StudentImport }) {
  const { texts, isBusy } = wizard;

  function send(file: File) {
    wizard.write({ smart: '' });
    wizard.readWithService(file);
  }

  function onPaste(event: ClipboardEvent) {
    const text = event.clipboardData.getData('text/plain');
    const file = pastedFile(event.clipboardData);
    // Spreadsheets put copied cells on the clipboard as a picture, too: the text is the exact one.
    if (file && !text.includes('\t')) {
      event.preventDefault();
      send(file);
    } else if (text.trim()) {
      event.preventDefault();
      wizard.write({ smart: text });
      wizard.readText(text);
    }
  }

  return (
    <div className="flex flex-col gap-4">
      <DropZone disabled={isBusy} onFile={send} className="flex flex-col gap-3 p-4">
        <Textarea
          value={texts.smart}
          onChange={(event) => wizard.write({ smart: event.target.value })}
          onPaste={onPaste}
          placeholder="粘贴含学生信息的图片或文档到这，智能识别导入。也可以粘贴 AI 整理后的表格文本。"
          aria-label="智能导入学生信息"
          disabled={isBusy}
          rows={6}
          className="min-h-36"
        />
        <div className="flex flex-wrap items-center gap-2">
          <p role="status" className="min-w-40 flex-1 text-ink-3 text-note">
            {isBusy ? '正在智能识别…' : '支持粘贴图片/文件，或拖拽 CSV、Excel、PDF、图片到这里'}
          </p>
          {texts.smart.trim() ? (
            <Button disabled={isBusy} onClick={() => wizard.readText(texts.smart)}>
              识别文本
            </Button>
          ) : null}
          <FilePicker accept=".csv,.xlsx,.xls,.png,.jpg,.jpeg,.webp,.bmp,.pdf" onFile={send}>
            {(open) => (
              <Button variant="secondary" loading={isBusy} loadingText="选择文件" onClick={open}>
                <Upload />
                选择文件
              </Button>
            )}
          </FilePicker>
        </div>
      </DropZone>
      <ImportPromptPanel
        title="图片识别不成功？使用 AI 转成表格文本"
        prompt={STUDENT_SCREENSHOT_PROMPT}
        instructions={STEPS}
        autoExpand={wizard.errorText !== ''}
      />
    </div>
  );
}
