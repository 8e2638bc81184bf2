import { useState } from 'react';

/** The text of a filter's field: what is applied, until something else is typed. */
export function useFilterText(applied: string) {
  const [text, setText] = useState(applied);
  const [shown, setShown] = useState(applied);
  if (shown !== applied) {
    setShown(applied);
    setText(applied);
  }
  return [text, setText] as const;
}
