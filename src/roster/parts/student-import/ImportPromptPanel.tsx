import { Check, ChevronDown, Copy, Sparkles } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useCopied } from '#core/kit/use-copied.ts';

const COPY_TEXTS = { copied: '已复制', refused: '重试复制提示词' };

/** A way round for pictures that recognition cannot read: a prompt for a chat assistant of the teacher's choice. */
export function ImportPromptPanel({
  title,
  prompt,
  instructions,
  autoExpand = false,
}: {
  title: string;
  prompt: string;
  instructions: readonly string[];
  /** Opens the panel when it becomes true. */
  autoExpand?: boolean;
}) {
  const [isOpen, setOpen] = useState(false);
  const [result, copy] = useCopied(Number.POSITIVE_INFINITY);
  const promptBox = useRef<HTMLTextAreaElement>(null);

  useEffect(() => {
    if (autoExpand) setOpen(true);
  }, [autoExpand]);

  async function copyPrompt() {
    if (await copy(prompt)) return;
    promptBox.current?.focus();
    promptBox.current?.select();
  }

  return (
    <details
      open={isOpen}
      onToggle={(event) => setOpen(event.currentTarget.open)}
      className="group rounded-sheet border border-line"
    >
      <summary className="flex min-h-11 cursor-pointer list-none items-center gap-2 rounded-sheet px-4 py-2 text-small hover:bg-sunken [&::-webkit-details-marker]:hidden">
        <Sparkles className="shrink-0 text-ink-3" />
        <span className="flex-1 font-semibold text-ink">{title}</span>
        <span className="text-ink-3">{isOpen ? '收起备用方法' : '展开备用方法'}</span>
        <ChevronDown className="shrink-0 text-ink-3 group-open:rotate-180" />
      </summary>
      <div className="flex flex-col gap-3 px-4 pt-1 pb-4 text-small">
        <ol className="list-decimal space-y-1 pl-5">
          {instructions.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
        <p className="text-ink-3 text-note">
          隐私提醒：截图可能包含未成年学生的姓名、学号和头像。Kelvo
          不会代你上传；请先按学校要求确认，再自行决定是否交给豆包等第三方 AI，建议遮挡人脸及无关信息。
        </p>
        <div className="flex items-center justify-between gap-2">
          <span>可直接复制的详细提示词</span>
          <Button variant="secondary" size="sm" onClick={copyPrompt}>
            {result === 'copied' ? <Check /> : <Copy />}
            {result ? COPY_TEXTS[result] : '复制提示词'}
          </Button>
        </div>
        <Textarea
          ref={promptBox}
          readOnly
          rows={8}
          value={prompt}
          onFocus={(event) => event.currentTarget.select()}
          aria-label="AI 文字识别提示词，可手动复制"
          className="max-h-46 text-note"
        />
        {result === 'refused' ? (
          <p role="status" className="text-warn">
            浏览器没有允许自动复制，提示词已选中；请按 Ctrl+C 或 ⌘C 手动复制。
          </p>
        ) : null}
      </div>
    </details>
  );
}
