/*
 * Lets the user choose students by ticking, choosing all, or pasting a list. The parent owns the
 * choice: each change leaves through onChange as a whole new list and comes back as chosenIds.
 * Only the search text and the outcome of the last paste are kept here. Searching narrows the tick
 * list and leaves the choice alone, so a chosen student who no longer matches stays chosen and can
 * still be removed by the chip.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useComposedText } from '#core/kit/use-composed-text.ts';
import type { RosterStudent } from '#roster/contract.ts';
import { namesById } from '#roster/model/student-names.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { readPastedRecipients } from '../../../model/recipients.ts';

/** Whom a reminder is for: one by one, all at once, or a pasted list. Give it the class's id as its key. */
export function RecipientPicker({
  students: read,
  chosenIds,
  onChange,
}: {
  /** Nothing until they are read. */
  students: readonly RosterStudent[] | undefined;
  /** In the order in which they were chosen. */
  chosenIds: readonly string[];
  onChange: (chosenIds: readonly string[]) => void;
}) {
  // An unread roster is treated as empty, which disables the fieldset, while read itself tells
  // "not there yet" from "no students" further down.
  const students = read ?? [];
  const [query, setQuery] = useState('');
  const [pasted, setPasted] = useState<ReturnType<typeof readPastedRecipients>>(null);
  // Typing drops the paste outcome, so its notice makes way for the usual hint.
  const search = useComposedText(query, (text) => {
    setQuery(text);
    setPasted(null);
  });
  const names = namesById(students);
  const matching = students.filter((student) => matchesStudentQuery(student, query));
  // Counts are compared, not ids, so this relies on chosenIds holding distinct ids of this roster.
  // The first test keeps an empty roster, where 0 equals 0, from counting as wholly chosen.
  const isWhole = students.length > 0 && chosenIds.length === students.length;

  function toggle(id: string) {
    // Order is kept: toggling a in [a, b] gives [b], and toggling it again gives [b, a].
    onChange(chosenIds.includes(id) ? chosenIds.filter((other) => other !== id) : [...chosenIds, id]);
  }

  return (
    <fieldset disabled={students.length === 0} className="flex min-w-0 flex-col gap-2">
      <legend className="float-left text-small">提醒对象（已选 {chosenIds.length} 人）</legend>
      <div className="clear-both flex flex-wrap items-center gap-x-3 gap-y-2">
        <TextInput
          type="search"
          aria-label="搜索提醒对象"
          placeholder="搜索姓名、学号或首字母"
          {...search}
          onPaste={(event) => {
            const outcome = readPastedRecipients(event.clipboardData.getData('text'), students, chosenIds);
            // With no outcome the browser goes on and pastes the text into the search field as
            // usual.
            if (!outcome) return;
            // Without this the pasted list would also land in the field as a search.
            event.preventDefault();
            onChange([...chosenIds, ...outcome.addedIds]);
            setQuery('');
            setPasted(outcome);
          }}
          className="min-w-0 flex-1 basis-56"
        />
        <Button variant="secondary" onClick={() => onChange(isWhole ? [] : students.map(({ id }) => id))}>
          {isWhole ? '清空选择' : '全选在读学生'}
        </Button>
      </div>
      {pasted ? (
        <p role="status" className={pasted.isWhole ? 'text-good text-small' : 'text-small text-warn'}>
          {pasted.notice}
        </p>
      ) : (
        <p className="text-ink-3 text-note">支持姓名、学号或首字母；可粘贴多人名单</p>
      )}
      {chosenIds.length > 0 ? (
        <div className="flex max-h-24 flex-wrap gap-1.5 overflow-y-auto">
          {chosenIds.map((id) => {
            // An id that the roster does not hold gets an empty name, yet its chip can still be
            // removed, as that goes by id.
            const name = names.get(id) ?? '';
            return (
              <EnteredName key={id} name={name} removeLabel={`移除提醒对象：${name}`} onRemove={() => toggle(id)} />
            );
          })}
        </div>
      ) : null}
      {matching.length === 0 ? (
        read && <p className="text-small">{read.length === 0 ? '暂无在读学生' : '没有匹配的学生'}</p>
      ) : (
        <ul className="grid max-h-40 grid-cols-[repeat(auto-fill,minmax(11rem,1fr))] gap-x-3 gap-y-1 overflow-y-auto rounded-control border border-line px-3 py-2">
          {matching.map(({ id, fullName, studentNo }) => (
            <li key={id}>
              <Checkbox checked={chosenIds.includes(id)} onChange={() => toggle(id)}>
                <span className="truncate">
                  {fullName}
                  {studentNo ? <span className="text-ink-3 text-note"> · {studentNo}</span> : null}
                </span>
              </Checkbox>
            </li>
          ))}
        </ul>
      )}
    </fieldset>
  );
}
