/*
 * Shows a form for drafting a morning reading check-in, with a title, a suggested duration and a
 * text. The title and text are controlled and decide whether the main button works. The duration
 * is left to the input itself, which starts at 15 and plays no part in that check.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { DialogNote } from './DialogNote.tsx';

/** Lives as long as its dialog: nothing is sent or stored. */
export function ReadingCheckinDraft({ onClose }: { onClose: () => void }) {
  // Both texts start filled in, so the button can be pressed as soon as the dialog opens.
  const [title, setTitle] = useState('今日早读 · 第 1 课');
  const [text, setText] = useState('请填写本次早读篇目、页码或朗读要求。');
  const [isMade, setMade] = useState(false);
  // Spaces alone do not count: a title of "   " trims to nothing and disables the button. The
  // trimming is for this check only, and the fields keep what was typed.
  const isComplete = title.trim() !== '' && text.trim() !== '';
  return (
    <div className="flex flex-col gap-3">
      <DialogNote title="发布后，学生可在早读时段完成一次打卡。">
        默认只记录完成时间和文本备注，不自动采集麦克风内容。
      </DialogNote>
      <Field label="打卡标题">
        <TextInput maxLength={40} value={title} onChange={(event) => setTitle(event.currentTarget.value)} />
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label="建议时长（分钟）">
          <TextInput type="number" min={1} max={60} defaultValue={15} />
        </Field>
        <div className="flex flex-col gap-1 text-small">
          适用学科
          <span className="flex h-control items-center text-body text-ink">语文 / 英语</span>
        </div>
      </div>
      <Field label="篇目或要求">
        <Textarea
          rows={4}
          maxLength={300}
          value={text}
          className="min-h-27"
          onChange={(event) => setText(event.currentTarget.value)}
        />
      </Field>
      {isMade ? (
        <p role="status" className="text-good text-small">
          已生成早读打卡草稿，可从班级作业或通知中心继续发布。
        </p>
      ) : null}
      <div className="mt-1 flex justify-end gap-2">
        <Button variant="secondary" onClick={onClose}>
          稍后设置
        </Button>
        <Button disabled={!isComplete} onClick={() => setMade(true)}>
          生成打卡草稿
        </Button>
      </div>
    </div>
  );
}
