import { Check, Copy } from 'lucide-react';
import { type UIEvent, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { PasteArea } from '#core/kit/PasteArea.tsx';
import { useCopied } from '#core/kit/use-copied.ts';
import type { PeriodDefinition, TimetableLesson } from '../../contract.ts';
import { classTimetableImportPrompt } from '../../model/class-import.ts';
import { type ShownWeekend, shownWeekdays } from '../../model/timetable-rows.ts';
import { useImportPreview } from './use-import-preview.ts';

interface TimetableTextImportProps {
  open: boolean;
  /** Those of the school; none before it has set its own. */
  periods: readonly PeriodDefinition[];
  /** Whether the timetable shows lessons of these days. */
  weekend: ShownWeekend;
  isSaving: boolean;
  /** Why the last save failed. */
  message: string;
  onClose: () => void;
  /** Puts these lessons in the place of the whole timetable. */
  onImport: (lessons: TimetableLesson[]) => void;
}

/** Reads a class timetable out of pasted text. Give it a new `key` for each opening: it begins afresh. */
export function TimetableTextImport({
  open,
  periods,
  weekend,
  isSaving,
  message,
  onClose,
  onImport,
}: TimetableTextImportProps) {
  const [text, setText] = useState('');
  const preview = useImportPreview(text, periods);
  const isReady = preview !== null && preview.lessons.length > 0 && preview.errors.length === 0 && !preview.conflict;
  const shownDays = shownWeekdays('MONDAY', weekend);
  const hiddenCount = preview?.lessons.filter(({ dayOfWeek }) => !shownDays.includes(dayOfWeek)).length ?? 0;
  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      width="lg"
      title="导入课表"
      description="把包含课表信息的文件和图片发给豆包等 AI 解析为文本后粘贴，再预览导入。导入会整表替换当前班级课表。"
      cancellable
      footer={
        <Button
          disabled={!isReady}
          loading={isSaving}
          loadingText="导入中…"
          onClick={() => isReady && onImport(preview.lessons)}
        >
          导入并替换
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <PromptBox />
        <PasteArea
          data-initial-focus
          rows={10}
          value={text}
          onValueChange={setText}
          aria-label="课表文本导入内容"
          placeholder="请把AI解析的文本放在这里"
          spellCheck={false}
          className="max-h-60 min-h-60 font-mono text-note max-md:max-h-32 max-md:min-h-32"
        />
        <div role="status" className="flex flex-col gap-2 text-small empty:hidden">
          {preview && preview.errors.length > 0 ? <ErrorList errors={preview.errors} /> : null}
          {preview?.conflict ? <p className="text-bad">{preview.conflict}</p> : null}
          {message ? (
            <p role="alert" className="text-bad">
              {message}
            </p>
          ) : null}
          {isReady ? <p className="text-primary">已识别 {preview.lessons.length} 节课，导入将替换现有课表。</p> : null}
          {isReady && hiddenCount > 0 ? (
            <p>其中 {hiddenCount} 节在周末，课表现在不显示；可在“设置 → 个人偏好 → 课程表显示”中打开。</p>
          ) : null}
        </div>
      </div>
    </Dialog>
  );
}

function PromptBox() {
  const [prompt, setPrompt] = useState('');
  const [result, copy] = useCopied(Number.POSITIVE_INFINITY);
  const isCopied = result === 'copied';

  function copyPrompt() {
    const text = classTimetableImportPrompt();
    setPrompt(text); // where the browser offers no clipboard, it can be copied by hand
    void copy(text);
  }

  return (
    <section className="rounded-sheet border border-line px-4 py-3 text-small">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="font-semibold text-ink">先让其他 AI 提取课表数据</h3>
        <Button variant="secondary" size="sm" onClick={copyPrompt}>
          {isCopied ? <Check /> : <Copy />}
          {isCopied ? '已复制提示词' : '复制提示词'}
        </Button>
      </div>
      <p className="mt-1">
        把包含课表信息的文件和图片发给豆包等 AI 解析为文本后粘贴。请把 AI 输出的 JSON
        文本粘贴到下方，教师和地点没有时会保留空字段。
      </p>
      {prompt ? (
        <pre className="mt-2 max-h-30 overflow-y-auto whitespace-pre-wrap rounded-control bg-sunken p-3 font-sans text-note">
          {prompt}
        </pre>
      ) : null}
    </section>
  );
}

const SHOWN_AT_ONCE = 100;

/** Every line is named, but of half a million only as many are drawn as somebody scrolls to. */
function ErrorList({ errors }: { errors: readonly string[] }) {
  const [count, setCount] = useState(SHOWN_AT_ONCE);

  function showMore({ currentTarget: box }: UIEvent<HTMLElement>) {
    const isNearEnd = box.scrollTop + box.clientHeight > box.scrollHeight - 200;
    if (isNearEnd && count < errors.length) setCount(count + SHOWN_AT_ONCE);
  }

  return (
    <ul
      onScroll={showMore}
      className="max-h-40 overflow-y-auto rounded-control bg-bad-soft px-3 py-2 text-bad [overflow-wrap:anywhere]"
    >
      {errors.slice(0, count).map((error) => (
        <li key={error}>{error}</li>
      ))}
    </ul>
  );
}
