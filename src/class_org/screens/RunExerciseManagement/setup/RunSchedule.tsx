/*
 * Edits the settings of a run: its weekdays, start and end, place and row width. No draft of the
 * form is held: each control calls changeSettings with just the fields it alters, and the new
 * settings come back through the run prop. The place is the exception, as its text on screen may
 * differ by outer blanks from what is kept. A time field that is cleared changes nothing, so the
 * former time stays.
 */
import { useState } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { mondayFirstWeekdayNames } from '#core/time/school-dates.ts';
import { LONGEST_RUN_LOCATION } from '../../../model/run-exercise/run-settings.ts';
import type { RunExercise } from '../use-run-exercise.ts';

/**
 * The widths on offer run from 4 to 18.
 */
const WIDTHS = Array.from({ length: 15 }, (_, index) => index + 4);

export function RunSchedule({ run: { settings, changeSettings } }: { run: RunExercise }) {
  const { days, startTime, endTime, location, columns } = settings;
  // A kept width outside that range joins the options in its place, so the select can show it: 20
  // comes after 18, 3 before 4.
  const widths = WIDTHS.includes(columns) ? WIDTHS : [columns, ...WIDTHS].sort((a, b) => a - b);

  // Days are numbered from 1 for Monday and stay in ascending order: toggling 2 in [1, 3, 5] gives
  // [1, 2, 3, 5], and toggling 3 gives [1, 5].
  const toggleDay = (day: number) =>
    changeSettings((now) => ({
      days: now.days.includes(day) ? now.days.filter((one) => one !== day) : [...now.days, day].sort((a, b) => a - b),
    }));

  return (
    <Sheet>
      <SheetHead title="跑操安排" />
      <SheetPart className="grid grid-cols-2 gap-x-4 gap-y-3">
        <fieldset aria-label="跑操日" className="col-span-2 flex flex-wrap gap-1.5">
          {mondayFirstWeekdayNames.map((name, index) => (
            <Chip key={name} pressed={days.includes(index + 1)} onClick={() => toggleDay(index + 1)}>
              {name}
            </Chip>
          ))}
        </fieldset>
        <Field label="开始">
          <TextInput
            type="time"
            value={startTime}
            onChange={({ target }) => target.value && changeSettings(() => ({ startTime: target.value }))}
          />
        </Field>
        <Field label="结束">
          <TextInput
            type="time"
            value={endTime}
            onChange={({ target }) => target.value && changeSettings(() => ({ endTime: target.value }))}
          />
        </Field>
        <Field label="地点 / 路线" className="max-md:col-span-2">
          <LocationInput value={location} onChange={(text) => changeSettings(() => ({ location: text }))} />
        </Field>
        <Field label="每排人数">
          <Select value={columns} onChange={({ target }) => changeSettings(() => ({ columns: Number(target.value) }))}>
            {widths.map((width) => (
              <option key={width} value={width}>
                {width} 人
              </option>
            ))}
          </Select>
        </Field>
      </SheetPart>
    </Sheet>
  );
}

/** The place is kept without the blanks at its ends, where one is typed before the next word. */
function LocationInput({ value, onChange, ...rest }: { value: string; onChange: (text: string) => void }) {
  // Holds the text with its outer blanks. It is shown while its trimmed form equals value; once
  // value differs, value wins.
  const [typed, setTyped] = useState(value);
  return (
    <TextInput
      {...rest}
      maxLength={LONGEST_RUN_LOCATION}
      placeholder="例如：田径场 200 米道"
      value={typed.trim() === value ? typed : value}
      onChange={(event) => {
        // Both are needed: with the trimmed text alone, a blank typed after a word would vanish
        // before the next word could follow.
        setTyped(event.target.value);
        onChange(event.target.value.trim());
      }}
    />
  );
}
