/*
 * Shows one field of a student and, where editing is allowed, opens a small form for it in a
 * popover. The form works on its own copy of the text and hands it to `onSave` when submitted. It
 * closes only after the save has succeeded; a failure leaves it open with the text and a message.
 * One form serves both plain text and birthdays, with a different input for each.
 */
import { Pencil } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Popover } from '#core/kit/Popover.tsx';
import { StoredNow } from '#core/kit/StoredNow.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { useEdits } from '#core/use-edits.ts';
import { ValueButton } from './ValueButton.tsx';

const LONGEST_TEXT = 100;
const USUAL_AGE = 13;

interface EditorProps {
  /** Undefined as long as it has not been read. */
  value: string | null | undefined;
  /** A date is a birthday. */
  inputType?: 'text' | 'date';
  /**
   * Has to reject when saving fails, since a promise that resolves closes the form.
   */
  onSave: (text: string) => Promise<void>;
}

export function BasicFieldEditor({
  editable,
  placeholder = '未填写',
  ...props
}: EditorProps & { editable: boolean; placeholder?: string }) {
  // Undefined, not yet read, shows a dash. Null and an empty string were read and hold nothing, so
  // they show the placeholder.
  const shown = props.value || <span className="text-ink-3">{props.value === undefined ? '—' : placeholder}</span>;
  if (!editable) return shown;
  return (
    <Popover
      label="编辑字段"
      align="end"
      className="w-64"
      trigger={
        <ValueButton aria-label="编辑字段" title="编辑" className="group gap-1">
          <Pencil className="size-3 text-ink-3 opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100" />
          {shown}
        </ValueButton>
      }
    >
      {(close) => <FieldCard {...props} onClose={close} />}
    </Popover>
  );
}

function FieldCard({ value, inputType = 'text', onSave, onClose }: EditorProps & { onClose: () => void }) {
  // The inputs need a string, so null and undefined both begin as an empty text.
  const edits = useEdits({ text: value ?? '' });
  const { text } = edits.form;
  const { isSaving, message, setMessage, save } = useSaving();

  const today = todayIsoDate();
  // Where the calendar opens for a birthday, to spare paging back through the years. For a today
  // of 2026-09-01 it is 2013-01-01.
  const usualBirthday = `${Number(today.slice(0, 4)) - USUAL_AGE}-01-01`;

  function change(next: string) {
    edits.change({ text: next });
    // The message was about the former attempt, so it goes with the first change after it.
    setMessage('');
  }

  async function saveText() {
    // Trimmed, so a text of spaces is saved as an empty string, as is a cleared field; null is
    // never sent.
    await onSave(text.trim());
    onClose();
  }

  return (
    <form
      className="flex flex-col gap-2"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // React passes the event up the component tree, so a form around this field would
        // otherwise be submitted along with it.
        event.stopPropagation();
        // Enter in the input submits too, so a save under way is checked for here and not left to
        // the button.
        if (!isSaving) void save(saveText, '保存失败，请稍后重试。');
      }}
    >
      <StoredNow name="内容" value={edits.unseen('text')} />
      {inputType === 'date' ? (
        <DateInput
          aria-label="编辑字段值"
          clearable
          max={today}
          startAt={usualBirthday}
          value={text}
          onChange={change}
        />
      ) : (
        <TextInput
          aria-label="编辑字段值"
          maxLength={LONGEST_TEXT}
          value={text}
          onFocus={(event) => event.currentTarget.select()}
          onChange={(event) => change(event.target.value)}
        />
      )}
      {message && (
        <p role="alert" className="text-bad text-note">
          {message}
        </p>
      )}
      <footer className="flex justify-end gap-2">
        <Button variant="secondary" size="sm" disabled={isSaving} onClick={onClose}>
          取消
        </Button>
        <Button type="submit" size="sm" loading={isSaving}>
          保存
        </Button>
      </footer>
    </form>
  );
}
