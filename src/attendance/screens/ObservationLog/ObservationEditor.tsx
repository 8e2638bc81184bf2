/*
 * Renders a form for one note: title, Markdown body with preview, and the files attached to it.
 * The draft is owned by the caller: each edit goes out through onChange as a patch, and the
 * changed text comes back in through draft. The body then goes two ways, straight into the
 * textarea and deferred into the preview, so the preview may trail the typing for a moment. Saving
 * and deleting are just passed on to the caller, which decides what they do.
 */
import { Paperclip } from 'lucide-react';
import { useDeferredValue } from 'react';
import { formatFileSize } from '#core/files/file-size.ts';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_OBSERVATION_TITLE, type ObservationAttachment } from '../../model/observation-log.ts';
import { AttachButton } from './AttachButton.tsx';
import { MarkdownLitePreview } from './MarkdownLitePreview.tsx';

/**
 * The id also decides the mode: with null the heading speaks of a new note and there is no delete
 * button.
 */
export interface NoteDraft {
  /** Of the note that is being edited; null for a new one. */
  id: string | null;
  title: string;
  content: string;
  /**
   * Replaced as a whole by a new array when a file is added; an attachment can be added here but
   * not removed.
   */
  attachments: ObservationAttachment[];
  /** Known once it is begun. */
  date?: string;
}

/**
 * One shared object, its array included. Whoever edits it must build new values, as the editor
 * does by spreading; a push into attachments would show up in the next blank note.
 */
export const BLANK_NOTE: NoteDraft = { id: null, title: '', content: '', attachments: [] };

/**
 * Each text goes before the whole content, not at the cursor: with "abc" in the field, H2 gives
 * "## abc". The labels serve as React keys too, so they must differ.
 */
const SNIPPETS = [
  { label: 'H2', text: '## ' },
  { label: '列表', text: '- ' },
  { label: '引用', text: '> ' },
  { label: '分隔线', text: '\n---\n' },
];

/** Writes one note, with what it will look like beside it. */
export function ObservationEditor({
  takesFocus,
  date,
  draft,
  onChange,
  onSave,
  onDelete,
}: {
  /**
   * Read when the title field mounts; turning it true later does not move the focus.
   */
  takesFocus: boolean;
  /**
   * Parts joined by hyphens, which the heading turns into dots: YYYY-MM-DD is shown as YYYY.MM.DD.
   */
  date: string;
  draft: NoteDraft;
  /**
   * The patch holds just the field that changed, so the caller must merge it into the draft and
   * not replace the draft with it.
   */
  onChange: (patch: Partial<NoteDraft>) => void;
  /**
   * Gets no argument: the caller saves the draft it holds. The button needs a title or content
   * that is more than blanks; attachments alone do not enable it.
   */
  onSave: () => void;
  onDelete: () => void;
}) {
  const { id, title, content, attachments } = draft;
  const shown = useDeferredValue(content); // a long note must not slow down the typing
  return (
    <Sheet className="flex-1">
      <SheetHead
        kicker="CLASS OBSERVATION"
        title={id ? '编辑观察记录' : '记录班级新动态'}
        count={`${date.replaceAll('-', '.')} · 保存到本机`}
      >
        {id && (
          <Button once variant="danger" onClick={onDelete} className="mr-4">
            删除
          </Button>
        )}
        <Button disabled={!title.trim() && !content.trim()} onClick={onSave}>
          保存记录
        </Button>
      </SheetHead>
      <SheetPart className="flex flex-col gap-3">
        <TextInput
          aria-label="观察记录标题"
          placeholder="给这次观察起个标题"
          maxLength={LONGEST_OBSERVATION_TITLE}
          autoFocus={takesFocus}
          value={title}
          onChange={(event) => onChange({ title: event.target.value })}
        />
        <div className="flex flex-wrap items-center gap-2">
          {SNIPPETS.map(({ label, text }) => (
            <Button key={label} variant="secondary" size="sm" onClick={() => onChange({ content: text + content })}>
              {label}
            </Button>
          ))}
          <AttachButton onAttached={(attachment) => onChange({ attachments: [...attachments, attachment] })} />
          <span className="ml-auto text-ink-3 text-note">Markdown 风格</span>
        </div>
        <div className="grid gap-4 lg:grid-cols-2">
          <div className="flex min-w-0 flex-col gap-1">
            <p className="text-small">编辑 Markdown</p>
            <Textarea
              data-unwatched
              aria-label="观察记录正文"
              placeholder="记录今天班级发生的事情、观察到的变化，或下一步要跟进的事项…"
              value={content}
              onChange={(event) => onChange({ content: event.target.value })}
              className="max-h-none min-h-80 flex-1 max-md:min-h-48"
            />
          </div>
          <div className="flex min-w-0 flex-col gap-1">
            <p className="text-small">即时预览</p>
            <section
              aria-label="Markdown 即时预览"
              aria-live="polite"
              className="flex-1 rounded-control border border-line-strong border-dashed px-3 py-2"
            >
              <MarkdownLitePreview text={shown} />
            </section>
          </div>
        </div>
        {attachments.length > 0 && (
          <ul aria-label="附件" className="flex flex-wrap gap-2">
            {attachments.map((attachment) => (
              <li
                key={attachment.id}
                className="flex items-center gap-1.5 rounded-control border border-line px-2 py-1 text-note"
              >
                <Paperclip className="size-3.5 text-ink-3" />
                <span data-tooltip={attachment.name} className="max-w-45 truncate text-ink">
                  {attachment.name}
                </span>
                <span className="text-ink-3">{formatFileSize(attachment.size)}</span>
              </li>
            ))}
          </ul>
        )}
      </SheetPart>
    </Sheet>
  );
}
