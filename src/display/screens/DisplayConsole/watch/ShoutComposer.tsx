import { type Ref, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { SHOUT_MAX_LENGTH, type ShoutPresentation, type WatchPayloads } from '../../../contract/watch.ts';

const presentations: Record<ShoutPresentation, string> = {
  POPUP: '悬浮提醒',
  MARQUEE: '跑马灯',
  FULLSCREEN: '全屏提醒',
};

/** A message that stands on the display at once. */
export function ShoutComposer({
  ref,
  content,
  busy,
  canSend,
  onChange,
  onSend,
}: {
  ref: Ref<HTMLTextAreaElement>;
  content: string;
  busy: boolean;
  canSend: boolean;
  onChange(content: string): void;
  onSend(shout: WatchPayloads['SHOUT']): void;
}) {
  const [presentation, setPresentation] = useState<ShoutPresentation>('POPUP');
  const text = content.trim();
  return (
    <div className="flex flex-col gap-3">
      <Field
        label={
          <span className="flex justify-between gap-2">
            发送到大屏
            <span className="text-ink-3 text-note">
              {content.length}/{SHOUT_MAX_LENGTH}
            </span>
          </span>
        }
      >
        <Textarea
          ref={ref}
          rows={3}
          maxLength={SHOUT_MAX_LENGTH}
          placeholder="输入要显示在大屏上的消息…"
          value={content}
          readOnly={busy}
          onChange={({ target }) => onChange(target.value)}
        />
      </Field>
      <div className="flex items-end gap-2">
        <Field label="提醒方式" className="flex-1">
          <Select value={presentation} onChange={({ target }) => setPresentation(target.value as ShoutPresentation)}>
            {Object.entries(presentations).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <Button
          once
          loading={busy}
          loadingText="发送中…"
          paused={!canSend || !text}
          onClick={() => onSend({ content: text, presentation })}
        >
          发送提醒
        </Button>
      </div>
    </div>
  );
}
