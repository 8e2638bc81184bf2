import { Upload } from 'lucide-react';
import { Spinner } from '#core/kit/Spinner.tsx';
import { DropZone } from './DropZone.tsx';
import { FilePicker } from './FilePicker.tsx';
import type { StudentImport } from './use-student-import.ts';

export function FilePanel({ wizard }: { wizard: StudentImport }) {
  const { isBusy } = wizard;
  return (
    <DropZone disabled={isBusy} onFile={wizard.readFile}>
      <FilePicker accept=".csv,.xlsx,.xls" onFile={wizard.readFile}>
        {(open) => (
          <button
            type="button"
            disabled={isBusy}
            onClick={open}
            className="flex min-h-56 w-full flex-col items-center justify-center gap-1 rounded-sheet p-6 text-center"
          >
            {isBusy ? <Spinner className="size-6 text-primary" /> : <Upload className="size-6 text-primary" />}
            <span className="mt-2 font-semibold text-ink">
              {wizard.table?.sourceLabel || '点击选择，或把文件拖到这里'}
            </span>
            <span className="text-small">支持 CSV、XLSX、XLS，最大 8MB；文件只在浏览器本地解析</span>
          </button>
        )}
      </FilePicker>
    </DropZone>
  );
}
