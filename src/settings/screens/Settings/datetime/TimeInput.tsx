import { useState } from 'react';

/** One time within a field that has an edge of its own. It reports whole times; an unfinished one stays in the field. */
export function TimeInput({
  value,
  onChange,
  'aria-label': ariaLabel,
}: {
  value: string;
  onChange: (time: string) => void;
  'aria-label': string;
}) {
  const [isUnfinished, setUnfinished] = useState(false);
  return (
    <input
      type="time"
      aria-label={ariaLabel}
      value={isUnfinished ? '' : value.slice(0, 5)}
      onChange={({ target }) => {
        setUnfinished(!target.value);
        if (target.value) onChange(target.value);
      }}
      onBlur={() => setUnfinished(false)}
      className="rounded-stamp bg-transparent px-1.5 text-ink text-small outline-none focus:bg-primary-soft max-md:text-lead pointer-coarse:text-lead [&::-webkit-calendar-picker-indicator]:hidden"
    />
  );
}
