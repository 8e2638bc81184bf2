/*
 * Edits the list of items a run is scored by. A new label goes from the text field through add
 * into the settings; a removal touches the settings and also the scores of the day being called.
 * The list keeps at least one item, since the last remove button is disabled, and takes no more
 * once MOST_SCORE_ITEMS is reached.
 */
import { Plus, X } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { once } from '#core/kit/once.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { toastError } from '#core/toasts.tsx';
import {
  DEFAULT_RUN_SCORE_ITEMS,
  LONGEST_SCORE_LABEL,
  MOST_SCORE_ITEMS,
} from '../../../model/run-exercise/run-settings.ts';
import type { RunExercise } from '../use-run-exercise.ts';

export function RunScoreItems({ run: { settings, day, changeSettings } }: { run: RunExercise }) {
  const { scoreItems } = settings;
  const [text, setText] = useState('');
  // Trimmed before it is cut, so leading blanks don't use up the length. The check for duplicates
  // and the saved item both use this form, not the raw text.
  const label = text.trim().slice(0, LONGEST_SCORE_LABEL);
  const isFull = scoreItems.length >= MOST_SCORE_ITEMS;

  function add() {
    // Guards the form's submit as well as the disabled button does.
    if (!label || isFull) return;
    if (scoreItems.some((item) => item.label === label)) {
      toastError('评分项已存在');
      return;
    }
    // The key is made from the time, not from the label, and scores are stored under it.
    const item = { key: `custom-${Date.now().toString(36)}`, label };
    changeSettings((now) => ({ scoreItems: [...now.scoreItems, item] }));
    setText('');
  }

  function remove(key: string) {
    changeSettings((now) => ({ scoreItems: now.scoreItems.filter((item) => item.key !== key) }));
    // The score goes from the shown day too, or saving that day would write a score for an item no
    // longer listed. Passing false means the removal alone doesn't count as unsaved work.
    day.change(({ scores: { [key]: _, ...scores } }) => ({ scores }), false);
  }

  return (
    <Sheet>
      <SheetHead
        title="评分项"
        count={scoreItems.length === DEFAULT_RUN_SCORE_ITEMS.length ? undefined : '已自定义评分项'}
      />
      <SheetPart className="flex flex-col gap-3">
        <ul className="flex flex-wrap gap-1.5">
          {scoreItems.map((item) => (
            <li
              key={item.key}
              className="inline-flex h-small items-center gap-0.5 rounded-full border border-line-strong pr-0.5 pl-3 text-small"
            >
              {item.label}
              <button
                type="button"
                aria-label={`删除评分项${item.label}`}
                disabled={scoreItems.length === 1}
                onClick={once(() => remove(item.key))}
                className="grid size-6 place-items-center rounded-full hover:bg-sunken"
              >
                <X className="size-3.5" />
              </button>
            </li>
          ))}
        </ul>
        <form
          className="flex gap-2"
          onSubmit={(event) => {
            // Keeps the browser from sending the form and reloading the page.
            event.preventDefault();
            add();
          }}
        >
          <TextInput
            aria-label="新增评分项"
            placeholder={isFull ? `最多 ${MOST_SCORE_ITEMS} 个评分项` : '新增评分项，如：精神面貌'}
            maxLength={LONGEST_SCORE_LABEL}
            disabled={isFull}
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
          <Button variant="secondary" type="submit" disabled={!label || isFull}>
            <Plus />
            添加
          </Button>
        </form>
      </SheetPart>
    </Sheet>
  );
}
