import type { ClipboardEvent, ComponentProps } from 'react';
import { Textarea } from './TextInput.tsx';

const MOST_CHARACTERS = 50_000;
const MOST_LINES = 2_000;
const SHOWN_CHARACTERS = 2_000;

/** Browsers lay out every line of a field: a megabyte of lines holds the page up for seconds. */
function isTooLongToShow(text: string): boolean {
  if (text.length > MOST_CHARACTERS) return true;
  let lines = 1;
  for (let at = text.indexOf('\n'); at !== -1; at = text.indexOf('\n', at + 1)) lines += 1;
  return lines > MOST_LINES;
}

/** For text that is pasted from elsewhere. One that is too long to be edited here is kept whole, and its beginning shown. */
export function PasteArea({
  value,
  onValueChange,
  className,
  ...rest
}: Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'onPaste' | 'readOnly'> & {
  value: string;
  onValueChange: (text: string) => void;
}) {
  const isLong = isTooLongToShow(value);

  function paste(event: ClipboardEvent<HTMLTextAreaElement>) {
    const pasted = event.clipboardData.getData('text');
    const { selectionStart, selectionEnd } = event.currentTarget;
    if (isLong) onValueChange(pasted);
    else if (isTooLongToShow(pasted)) {
      event.preventDefault();
      onValueChange(value.slice(0, selectionStart) + pasted + value.slice(selectionEnd));
    }
  }

  return (
    <div className="flex min-w-0 flex-col gap-1">
      <Textarea
        {...rest}
        value={isLong ? `${value.slice(0, SHOWN_CHARACTERS)}…` : value}
        readOnly={isLong}
        onChange={(event) => onValueChange(event.target.value)}
        onPaste={paste}
        className={className}
      />
      {isLong ? (
        <p role="status" className="flex items-baseline justify-between gap-2 text-ink-3 text-note">
          共 {value.length.toLocaleString('zh-CN')} 字，文本较长，这里只显示开头。
          <button type="button" onClick={() => onValueChange('')} className="shrink-0 text-primary">
            清空重贴
          </button>
        </p>
      ) : null}
    </div>
  );
}
