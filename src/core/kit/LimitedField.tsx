/*
 * Text fields with a character counter that let typing run over the limit but shorten pastes. Both
 * exported fields hand their props to LimitedField, which gets the control to draw as `Control`.
 * The value belongs to the caller: each change goes out through `onValueChange` and comes back as
 * `value`, from which the counter and the invalid state are derived. Only the notice about a cut
 * paste is state of its own, and the next change clears it.
 */
import { type ChangeEvent, type ClipboardEvent, type ComponentProps, useId, useRef, useState } from 'react';
import { classNames } from './class-names.ts';
import { useFieldControl } from './Field.tsx';
import { fitPaste } from './fit-paste.ts';
import { Textarea, TextInput } from './TextInput.tsx';

type LimitedProps<Tag extends 'input' | 'textarea'> = Omit<ComponentProps<Tag>, 'maxLength' | 'value'> & {
  maxLength: number;
  value?: string;
  onValueChange: (text: string) => void;
  /** Counts only near the limit: for fields that stand in a list. */
  quiet?: boolean;
};

/** Typing past the limit is shown, not prevented; a paste is cut to fit. */
export function LimitedTextarea(props: LimitedProps<'textarea'>) {
  return <LimitedField {...props} Control={Textarea} />;
}

export function LimitedInput(props: LimitedProps<'input'> & { small?: boolean }) {
  // Of the textarea's properties only those are used that an input has too.
  const { Control, ...rest } = { ...props, Control: TextInput } as unknown as ComponentProps<typeof LimitedField>;
  return <LimitedField {...rest} Control={Control} />;
}

function LimitedField({
  Control,
  maxLength,
  value = '',
  onValueChange,
  onChange,
  onPaste,
  onCompositionStart,
  onCompositionEnd,
  quiet = false,
  className,
  ...rest
}: LimitedProps<'textarea'> & { Control: typeof Textarea }) {
  const [notice, setNotice] = useState('');
  const composing = useRef(false);
  const ownId = useId();
  const control = useFieldControl(rest);
  // The counter's id derives from this one, so there has to be an id even when neither the field
  // around it nor the caller gives one.
  const id = control.id ?? ownId;
  const counter = useRef<HTMLParagraphElement>(null);
  const counterId = `${id}-char-count`;
  const excess = value.length - maxLength;
  // From nine tenths of the limit, rounded up: with a limit of 15 the counter turns red at 14, and
  // a quiet one appears.
  const isNearLimit = value.length >= Math.ceil(maxLength * 0.9);

  function changeText(event: ChangeEvent<HTMLTextAreaElement>) {
    setNotice('');
    onValueChange(event.currentTarget.value);
    onChange?.(event);
  }

  function pasteText(event: ClipboardEvent<HTMLTextAreaElement>) {
    onPaste?.(event);
    // The caller's own handler ran first and may have dealt with the paste. During composition the
    // browser keeps control of the text.
    if (composing.current || event.defaultPrevented) return;
    const field = event.currentTarget;
    const start = field.selectionStart ?? value.length;
    // An input holds a single line, so breaks become spaces there. A Windows break counts as one
    // character either way.
    const line = field instanceof HTMLInputElement ? ' ' : '\n';
    const pasted = event.clipboardData.getData('text').replace(/\r\n?|\n/g, line);
    const fitted = fitPaste(value, start, field.selectionEnd ?? start, pasted, maxLength);
    // Nothing to cut: the browser inserts the text itself and `changeText` reports it.
    if (!fitted) return;
    // With the browser's insertion cancelled no change event follows, so `onChange` isn't called
    // for a cut paste.
    event.preventDefault();
    setNotice(`已截断到 ${maxLength} 字`);
    onValueChange(fitted.text);
    // Waits for the new value to be in the field; set earlier, the caret would be lost when the
    // value is replaced.
    requestAnimationFrame(() => {
      field.setSelectionRange(fitted.caret, fitted.caret);
      // A long text may have pushed it out of sight.
      counter.current?.scrollIntoView({ block: 'nearest' });
    });
  }

  return (
    <div className={classNames('flex min-w-0 flex-col gap-1', className)}>
      <Control
        {...control}
        id={id}
        value={value}
        aria-describedby={classNames(control['aria-describedby'], counterId)}
        aria-invalid={excess > 0 || control['aria-invalid']}
        onChange={changeText}
        onPaste={pasteText}
        onCompositionStart={(event) => {
          composing.current = true;
          onCompositionStart?.(event);
        }}
        onCompositionEnd={(event) => {
          composing.current = false;
          // Reports the finished text once more when composition ends.
          onValueChange(event.currentTarget.value);
          onCompositionEnd?.(event);
        }}
      />
      <p
        ref={counter}
        id={counterId}
        aria-live="polite"
        hidden={quiet && !isNearLimit && !notice}
        className={classNames('scroll-mb-4 text-right text-note', isNearLimit ? 'text-bad' : 'text-ink-3')}
      >
        {value.length}
        <span className="mx-[3px]">/</span>
        {maxLength}
        {excess > 0 ? ` 已超出 ${excess} 字` : null}
        {notice ? ` ${notice}` : null}
      </p>
    </div>
  );
}
