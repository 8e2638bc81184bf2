/*
 * Asks for the name and day of one event, to add it or to change it. What is typed stays in the
 * dialog's own state until it is submitted; then the trimmed draft goes to `onSubmit` and the
 * dialog closes at once, without waiting for the draft to be stored.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { localDateString } from '#core/kit/calendar-days.ts';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { CountdownEvent } from '#shell/preferences/model/countdown-preferences.ts';
import type { EventDraft } from './use-countdown-events.ts';

/** Begins with the event's name and day, or empty for a new one: give each opening a key of its own. */
export function CountdownEventDialog({
  open,
  event,
  onClose,
  onSubmit,
}: {
  open: boolean;
  /**
   * Null means a new event; this also chooses the title, the description and the button's text.
   */
  event: CountdownEvent | null;
  onClose: () => void;
  onSubmit: (draft: EventDraft) => void;
}) {
  // The initial value is read at mounting only: a later change of `event` alone would leave the
  // former name in the field.
  const [name, setName] = useState(event?.name ?? '');
  const [targetDate, setTargetDate] = useState(event?.targetDate ?? '');
  // A name of blanks alone counts as empty: three spaces trim to '' and keep the button disabled.
  const isWhole = name.trim() !== '' && targetDate !== '';

  return (
    <Dialog
      open={open}
      onClose={onClose}
      width="sm"
      title={event ? '编辑倒数日' : '添加自定义倒数日'}
      description={event ? '修改事件名称或目标日期。' : '设置一个你关心的事件名称和日期。'}
      onSubmit={() => {
        // Repeats the button's condition, so an incomplete draft goes nowhere however the form is
        // submitted.
        if (!isWhole) return;
        onSubmit({ name: name.trim(), targetDate });
        onClose();
      }}
      cancellable
      footer={
        <Button type="submit" disabled={!isWhole}>
          {event ? '保存' : '添加'}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="事件名称" required>
          <TextInput
            maxLength={32}
            placeholder="例如：运动会、家长会"
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        </Field>
        <Field label="目标日期" required>
          <DateInput value={targetDate} onChange={setTargetDate} min={localDateString(new Date())} />
        </Field>
      </div>
    </Dialog>
  );
}
