/*
 * Draws the filter controls of an analysis and hands what is picked back to the caller, which owns
 * the applied values. The window and choice filters keep no value of their own: they show the one
 * they are given and report a pick at once. The event filter keeps a draft of its text and reports
 * it when its form is submitted or cleared.
 */
import { type FormEvent, type ReactNode, useId, useRef } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { WindowDaysSwitch } from '../../parts/widgets/WindowDaysSwitch.tsx';
import { useFilterText } from './use-filter-text.ts';

/** What an analysis is narrowed by, in a row. */
export function FilterRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section aria-label={label} className="flex flex-wrap items-end gap-x-4 gap-y-3">
      {children}
    </section>
  );
}

/** Filters on a sheet of their own, and the button that counts anew. */
export function FilterSheet({
  label,
  onRefresh,
  children,
}: {
  label: string;
  onRefresh: () => void;
  children: ReactNode;
}) {
  return (
    <Sheet className="px-5 py-4 max-md:px-4">
      <FilterRow label={label}>
        {children}
        <Button variant="secondary" className="ml-auto" onClick={onRefresh}>
          刷新
        </Button>
      </FilterRow>
    </Sheet>
  );
}

export function WindowFilter({
  label,
  days,
  options,
  onChange,
}: {
  label: string;
  days: number;
  options: readonly number[];
  onChange: (days: number) => void;
}) {
  // Ties the visible label to the group, and differs for each filter on the page, so two of them
  // can't take each other's name.
  const id = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a legend can't stand in the row
    <div role="group" aria-labelledby={id} className="flex flex-col gap-1">
      <span id={id} className="text-small">
        {label}
      </span>
      <span className="flex h-control items-center">
        <WindowDaysSwitch days={days} options={options} onChange={onChange} />
      </span>
    </div>
  );
}

export function ChoiceFilter({
  label,
  name = label,
  choices,
  value,
  onChange,
}: {
  label: string;
  /** What it is called outside its row. */
  name?: string;
  choices: readonly { value: string | number; label: string }[];
  value: string | number;
  /**
   * Gets text even where the choices are numbers: picking the value 5 reports '5'. The caller has
   * to turn it back.
   */
  onChange: (value: string) => void;
}) {
  return (
    <Field label={label} className="w-32 max-md:w-auto max-md:flex-[1_1_40%]">
      <Select aria-label={name} value={value} onChange={(event) => onChange(event.target.value)}>
        {choices.map((choice) => (
          <option key={choice.value} value={choice.value}>
            {choice.label}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/** Shows what is applied, until something else is typed; `onApply` gets it without spaces around it. */
export function EventFilter({
  label,
  name,
  placeholder,
  maxLength,
  applied,
  onApply,
}: {
  label: string;
  name: string;
  placeholder: string;
  maxLength: number;
  applied: string;
  onApply: (eventName: string | null) => void;
}) {
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useFilterText(applied);
  function apply(event: FormEvent) {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // Needed when trimming leads back to what is applied: with 'a' applied and 'a ' typed,
    // `applied` doesn't change, so `useFilterText` wouldn't reset the field and the space would
    // stay.
    setText(text.trim());
    // An emptied field is reported as '', not null; the caller has to take both as no filter.
    onApply(text.trim());
  }
  function clear() {
    field.current?.focus(); // the button goes
    // The text isn't emptied here: that happens in `useFilterText` once the caller passes an empty
    // `applied`.
    onApply(null);
  }
  return (
    <form onSubmit={apply} className="flex flex-wrap items-end gap-2">
      <Field label={label} className="w-56 max-md:flex-1">
        <TextInput
          ref={field}
          name={name}
          maxLength={maxLength}
          placeholder={placeholder}
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
      </Field>
      <Button type="submit" variant="secondary">
        应用
      </Button>
      {applied ? (
        <Button variant="ghost" onClick={clear}>
          清除
        </Button>
      ) : null}
    </form>
  );
}
