import { Check, Copy } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import { STUDENT_TABLE_JSON_PROMPT } from './import-prompts.ts';
import type { StudentImport } from './use-student-import.ts';

const HOW = '把包含学生信息的文件和图片发给豆包等 AI 解析为文本后粘贴';

export function PastePanel({ wizard }: { wizard: StudentImport }) {
  const { texts, isBusy } = wizard;
  return (
    <div className="flex flex-col gap-4">
      <PromptBox onRefused={() => wizard.setErrorText('提示词复制失败，请检查浏览器剪贴板权限。')} />
      <div className="flex flex-col gap-2">
        <div>
          <h3 className="font-semibold text-ink">{wizard.table?.sourceLabel || '粘贴表格文本'}</h3>
          <p className="text-ink-3 text-note">{HOW}</p>
        </div>
        <Textarea
          data-initial-focus
          data-unwatched
          value={texts.paste}
          onChange={(event) => wizard.write({ paste: event.target.value })}
          placeholder="请把AI解析的文本放在这里"
          aria-label="粘贴表格文本"
          disabled={isBusy}
          rows={7}
          className="min-h-40"
        />
        <Button
          className="self-end"
          disabled={!texts.paste.trim()}
          loading={isBusy}
          loadingText="正在解析…"
          onClick={() => wizard.readText(texts.paste)}
        >
          解析文本
        </Button>
      </div>
    </div>
  );
}

function PromptBox({ onRefused }: { onRefused: () => void }) {
  const [result, copy] = useCopied(1_800);
  const isCopied = result === 'copied';

  async function copyPrompt() {
    if (!(await copy(STUDENT_TABLE_JSON_PROMPT))) onRefused();
  }

  return (
    <section className="rounded-sheet border border-line px-4 py-3 text-small">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="font-semibold text-ink">先让其他 AI 提取表格数据</h3>
        <Button variant="secondary" size="sm" onClick={copyPrompt}>
          {isCopied ? <Check /> : <Copy />}
          {isCopied ? '已复制提示词' : '一键复制提示词'}
        </Button>
      </div>
      <p className="mt-1">{HOW}。</p>
      <details className="mt-1">
        <summary className="cursor-pointer text-primary">查看完整提示词</summary>
        <pre className="mt-2 max-h-60 overflow-y-auto whitespace-pre-wrap rounded-control bg-sunken p-3 font-sans text-note">
          {STUDENT_TABLE_JSON_PROMPT}
        </pre>
      </details>
    </section>
  );
}
