/*
 * An input for one student's score that keeps the typed text apart from the stored score. Typing
 * changes the text alone; leaving the field, or Enter by way of blur, runs `commit`.
 */
import { useState } from 'react';
import { TextInput } from '#core/kit/TextInput.tsx';
import { keptScore } from '../../../model/ledger-reference.ts';
import type { ReferenceStudent } from '../../../model/ledger-reference-data.ts';

const textOf = (score: number | null) => (score === null ? '' : String(score));

/** Holds what is typed until it is left; what is no number goes back to the score that stands. */
export function ReferenceScoreField({
  student,
  score,
  onCommit,
}: {
  student: ReferenceStudent;
  score: number | null;
  onCommit: (score: number | null) => void;
}) {
  // The function form reads the score once, when the field mounts.
  const [text, setText] = useState(() => textOf(score));

  // Number('') is 0, so an empty field passes the finite check and needs its own test to become
  // null. "abc" gives NaN: the text is reset and `onCommit` is not called.
  function commit() {
    const typed = text.trim();
    const number = Number(typed);
    if (!Number.isFinite(number)) return setText(textOf(score));
    const next = typed === '' ? null : keptScore(number);
    setText(textOf(next));
    onCommit(next);
  }

  return (
    <TextInput
      aria-label={`${student.name}的成绩`}
      inputMode="decimal"
      placeholder="待录"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onBlur={commit}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
      className="max-w-18 text-center"
    />
  );
}
