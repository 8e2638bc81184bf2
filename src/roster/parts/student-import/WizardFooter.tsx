import { TriangleAlert } from 'lucide-react';
import { Children, type ReactNode } from 'react';
import type { StudentImport } from './use-student-import.ts';

/** What went wrong and the way on. It stays in view while a long step scrolls in its dialog. */
export function WizardFooter({ wizard, children }: { wizard: StudentImport; children?: ReactNode }) {
  const hasActions = Children.toArray(children).length > 0;
  if (!wizard.errorText && !hasActions) return null;
  return (
    <div className="sticky -bottom-0.5 z-10 flex flex-col gap-3 border-line border-t bg-sheet pt-4">
      <ErrorBox wizard={wizard} />
      {hasActions ? <div className="flex flex-wrap items-center gap-2">{children}</div> : null}
    </div>
  );
}

function ErrorBox({ wizard: { errorText, selectMode } }: { wizard: StudentImport }) {
  if (!errorText) return null;
  return (
    <div role="alert" className="flex items-start gap-2 rounded-control bg-bad-soft px-3 py-2 text-bad text-small">
      <TriangleAlert className="mt-0.5 shrink-0" />
      <div className="min-w-0">
        <p>{errorText}</p>
        {errorText.includes('文件') ? (
          <p>
            文件解析失败？可先用豆包把表格内容整理成文本，再用“文本导入”方式导入。{' '}
            <button type="button" onClick={() => selectMode('paste')} className="font-semibold underline">
              切换到文本导入
            </button>
          </p>
        ) : null}
      </div>
    </div>
  );
}
