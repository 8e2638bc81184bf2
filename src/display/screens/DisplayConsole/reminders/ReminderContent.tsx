/*
 * Edits the text of a reminder, by typing or by a preset that replaces the whole text. The parent
 * owns the text and gets it through onChange. The teacher's own presets live in a browser store,
 * and this component subscribes to it, so saving or deleting one redraws the buttons without the
 * parent's help.
 */
import { X } from 'lucide-react';
import { useId } from 'react';
import { useBrowserStore } from '#core/browser-store.ts';
import { getDefaultTeacherSubject } from '#core/classes/teacher-subjects.ts';
import { Button } from '#core/kit/Button.tsx';
import { once } from '#core/kit/once.ts';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useSession } from '#core/session/session.ts';
import { builtInPresets, customReminderPresets, withPreset } from './reminder-presets.ts';

const CONTENT_MAX_LENGTH = 500;

export function ReminderContent({
  content,
  onChange,
  onPresetSaved,
}: {
  content: string;
  onChange: (content: string) => void;
  onPresetSaved: () => void;
}) {
  const { session } = useSession();
  // The session's own subject goes first, then the default found by public id or id. A blank one
  // trims to an empty string and falls through, and null in the end leaves out the preset that
  // names the subject's office.
  const subject =
    session?.defaultSubject?.trim() || getDefaultTeacherSubject(session?.publicId || session?.id)?.trim() || null;
  const ownPresets = useBrowserStore(customReminderPresets);
  // Trimmed for the counter and for saving, while the parent gets the text as typed. With 498
  // characters and two trailing spaces the counter shows 498/500, though the field is full.
  const text = content.trim();
  const fieldId = useId();

  return (
    <div className="flex flex-col gap-2">
      <label htmlFor={fieldId} className="text-small">
        提醒内容（{text.length}/{CONTENT_MAX_LENGTH}）
      </label>
      <div className="flex flex-wrap gap-2">
        {builtInPresets(subject).map((preset) => (
          <Button key={preset} variant="secondary" size="sm" onClick={() => onChange(preset)}>
            {preset}
          </Button>
        ))}
        {ownPresets.map((preset) => (
          <span key={preset} className="inline-flex min-w-0 items-center">
            <Button
              variant="secondary"
              size="sm"
              onClick={() => onChange(preset)}
              className="min-w-0 shrink rounded-r-none"
            >
              <span className="max-w-60 truncate">{preset}</span>
            </Button>
            <Button
              variant="secondary"
              size="icon-sm"
              aria-label={`删除自定义预设：${preset}`}
              onClick={once(() =>
                customReminderPresets.change((presets) => presets.filter((other) => other !== preset)),
              )}
              className="-ml-px rounded-l-none"
            >
              <X className="size-3.5" />
            </Button>
          </span>
        ))}
      </div>
      <Textarea
        id={fieldId}
        maxLength={CONTENT_MAX_LENGTH}
        placeholder="点击上方预设快速填入，也可以直接输入自定义提醒。"
        value={content}
        onChange={({ target }) => onChange(target.value)}
      />
      <div className="flex flex-wrap items-center justify-between gap-2 text-note">
        {subject ? `当前任教学科：${subject}` : '尚未设置任教学科，“任课老师办公室”预设暂不可用'}
        <Button
          variant="ghost"
          size="sm"
          disabled={text === ''}
          onClick={() => {
            // An equal text is moved to the front, not doubled, which keeps the preset texts
            // usable as keys above.
            customReminderPresets.change((presets) => withPreset(presets, text));
            onPresetSaved();
          }}
        >
          保存为自定义预设
        </Button>
      </div>
    </div>
  );
}
