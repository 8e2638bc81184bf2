import { ChevronDown, Minus, Plus } from 'lucide-react';
import { useId, useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { type DayPart, LONGEST_PERIOD_LABEL, MOST_PERIODS } from '#timetable/contract.ts';
import { TimeInput } from './TimeInput.tsx';
import type { LessonPeriodsEditor, PeriodRow } from './use-lesson-periods.ts';

const labels: Record<DayPart, string> = { EARLY_MORNING: '早晨', MORNING: '上午', AFTERNOON: '下午', EVENING: '晚上' };

export function DayPartPeriodSection({ part, editor }: { part: DayPart; editor: LessonPeriodsEditor }) {
  const [isOpen, setOpen] = useState(true);
  const bodyId = useId();
  const rows = editor.rows.filter(({ dayPart }) => dayPart === part);
  return (
    <section aria-label={labels[part]}>
      {/* The whole head opens and closes, but for its two buttons. */}
      <header className="relative flex h-9 items-center gap-1 border-line border-b bg-sunken pr-2 pl-4 max-md:h-12">
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={bodyId}
          onClick={() => setOpen(!isOpen)}
          className="mr-auto text-small after:absolute after:inset-0 focus-visible:outline-none focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
        >
          <span className="font-semibold text-ink">{labels[part]}</span>
          <span className="ml-2 text-ink-3 text-note">{rows.length}节</span>
        </button>
        <IconButton
          label="减少一节"
          size="icon-sm"
          disabled={rows.length === 0}
          onClick={() => editor.removeLast(part)}
          className="z-1"
        >
          <Minus />
        </IconButton>
        <IconButton
          label="增加一节"
          size="icon-sm"
          disabled={editor.rows.length >= MOST_PERIODS}
          onClick={() => editor.add(part)}
          className="z-1"
        >
          <Plus />
        </IconButton>
        <ChevronDown aria-hidden="true" className={classNames('mx-1.5 transition-transform', isOpen && 'rotate-180')} />
      </header>
      <ol id={bodyId} hidden={!isOpen}>
        {rows.map((row) => (
          <PeriodLine key={row.id} row={row} partLabel={labels[part]} editor={editor} />
        ))}
        {rows.length === 0 ? (
          <li className="flex h-9 items-center border-line border-b px-4 text-ink-3 text-note max-md:h-12">
            暂无节次，点击标题右侧的加号新增
          </li>
        ) : null}
      </ol>
    </section>
  );
}

function PeriodLine({ row, partLabel, editor }: { row: PeriodRow; partLabel: string; editor: LessonPeriodsEditor }) {
  const usualName = editor.usualNameOf(row);
  const name = partLabel + (row.label.trim() || usualName);
  return (
    <li
      className={classNames(
        'flex h-9 items-center gap-2 border-line border-b pr-2 pl-2 max-md:h-13',
        editor.isChanged(row) && 'bg-warn-soft',
      )}
    >
      <input
        value={row.label}
        maxLength={LONGEST_PERIOD_LABEL}
        placeholder={usualName}
        aria-label={`${name}名称`}
        onChange={({ target }) => editor.rename(row, target.value)}
        className="h-small min-w-0 flex-1 text-ellipsis rounded-control border border-transparent bg-transparent px-2 text-ink outline-none transition-colors placeholder:text-ink-3 hover:border-field focus:border-primary focus:bg-sheet focus:ring-1 focus:ring-primary max-md:text-lead pointer-coarse:text-lead"
      />
      <span className="flex h-small shrink-0 items-center gap-1 rounded-control border border-field bg-sheet px-1 transition-colors focus-within:border-primary focus-within:ring-1 focus-within:ring-primary hover:border-ink-2">
        <TimeInput
          value={row.startTime}
          aria-label={`${name}开始时间`}
          onChange={(startTime) => editor.retime(row, { startTime })}
        />
        –
        <TimeInput
          value={row.endTime}
          aria-label={`${name}结束时间`}
          onChange={(endTime) => editor.retime(row, { endTime })}
        />
      </span>
    </li>
  );
}
