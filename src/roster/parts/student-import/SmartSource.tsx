import { Upload } from 'lucide-react';
import type { ClipboardEvent } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { DropZone } from './DropZone.tsx';
import { FilePicker } from './FilePicker.tsx';
import { ImportPromptPanel } from './ImportPromptPanel.tsx';

function pastedFile({ items, files }: DataTransfer): File | null {
  const item = [...items].find(({ kind }) => kind === 'file');
  return item?.getAsFile() ?? files[0] ?? null;
}

/** Takes whatever a teacher has: cells, a text, a file or a picture, pasted, dropped or chosen. */
export function SmartSource({
  label,
  placeholder,
  hint,
  text,
  onTextChange,
  onText,
  onFile,
  isBusy,
  hasFailed,
  prompt,
  promptSteps,
}: {
  label: string;
  placeholder: string;
  hint: string;
  text: string;
  onTextChange: (text: string) => void;
  onText: (text: string) => void;
  onFile: (file: File) => void;
  isBusy: boolean;
  hasFailed: boolean;
  /** For a chat assistant, where a picture can't be read here. */
  prompt: string;
  promptSteps: readonly string[];
}) {
  function onPaste(event: ClipboardEvent) {
    const pasted = event.clipboardData.getData('text/plain');
    const file = pastedFile(event.clipboardData);
    // Spreadsheets put copied cells on the clipboard as a picture, too: the text is the exact one.
    if (file && !pasted.includes('\t')) {
      event.preventDefault();
      onFile(file);
    } else if (pasted.trim()) {
      event.preventDefault();
      onTextChange(pasted);
      onText(pasted);
    }
  }

  return (
    <div className="flex flex-col gap-4">
      <DropZone disabled={isBusy} onFile={onFile} className="flex flex-col gap-3 p-4">
        <Textarea
          value={text}
          onChange={(event) => onTextChange(event.target.value)}
          onPaste={onPaste}
          placeholder={placeholder}
          aria-label={label}
          disabled={isBusy}
          rows={6}
          className="min-h-36"
        />
        <div className="flex flex-wrap items-center gap-2">
          <p role="status" className="min-w-40 flex-1 text-ink-3 text-note">
            {isBusy ? '正在智能识别…' : hint}
          </p>
          {text.trim() ? (
            <Button disabled={isBusy} onClick={() => onText(text)}>
              识别文本
            </Button>
          ) : null}
          <FilePicker accept=".csv,.xlsx,.xls,.png,.jpg,.jpeg,.webp,.bmp,.pdf" onFile={onFile}>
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
        prompt={prompt}
        instructions={promptSteps}
        autoExpand={hasFailed}
      />
    </div>
  );
}
