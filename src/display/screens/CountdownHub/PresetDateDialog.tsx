/*
 * Edits month, day and length of one preset exam. The fields are kept as texts while typing,
 * checked one by one against `FIELDS` at each drawing, and turned into numbers only when a valid
 * form is submitted. Saving and restoring both end in `finish`, which hands over the result and
 * closes.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { CountdownPreset } from '#shell/calendar/countdowns.ts';

/**
 * The parts of a preset that a teacher may replace; its label, type and looks stay as they are.
 */
type PresetDates = Pick<CountdownPreset, 'month' | 'day' | 'durationDays'>;

/**
 * One row gives a field its label, its upper limit and its place in `texts`, so each name here
 * needs a text of the same name there.
 */
const FIELDS: { name: keyof PresetDates; label: string; most: number }[] = [
  { name: 'month', label: '月份', most: 12 },
  { name: 'day', label: '日期', most: 31 },
  { name: 'durationDays', label: '持续天数', most: 30 },
];

/** Begins with the dates in force: give each opening a key of its own. `onSubmit` hears null for the usual dates. */
export function PresetDateDialog({
  open,
  preset,
  isOverridden,
  onClose,
  onSubmit,
}: {
  open: boolean;
  preset: CountdownPreset;
  /**
   * Whether own dates are stored for this preset; only then is there something to restore.
   */
  isOverridden: boolean;
  onClose: () => void;
  onSubmit: (dates: PresetDates | null) => void;
}) {
  // Texts, not numbers, so that a field can be emptied while typing: as a number, '' would turn
  // into 0.
  const [texts, setTexts] = useState({
    month: String(preset.month),
    day: String(preset.day),
    durationDays: String(preset.durationDays),
  });
  // Gives the message or undefined, and so serves both as the field's error and as the test before
  // submitting. For the month, '' becomes 0 and '2.5' is no integer, so both give `1 到 12`; '12'
  // gives undefined.
  const errorOf = ({ name, most }: (typeof FIELDS)[number]) => {
    const number = Number(texts[name]);
    return Number.isInteger(number) && number >= 1 && number <= most ? undefined : `1 到 ${most}`;
  };

  function finish(dates: PresetDates | null) {
    onSubmit(dates);
    onClose();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      width="sm"
      title={`编辑${preset.label}日期`}
      description={`修改${preset.label}的考试日期和持续天数以匹配你所在省份的实际安排。`}
      onSubmit={() => {
        // The save button stays enabled with wrong input, so this is what holds invalid dates
        // back; the fields already show why.
        if (FIELDS.some(errorOf)) return;
        finish({ month: Number(texts.month), day: Number(texts.day), durationDays: Number(texts.durationDays) });
      }}
      footer={
        <>
          {isOverridden ? (
            <Button variant="ghost" className="mr-auto" onClick={() => finish(null)}>
              恢复默认
            </Button>
          ) : null}
          <Button variant="secondary" onClick={onClose}>
            取消
          </Button>
          <Button type="submit">保存</Button>
        </>
      }
    >
      <div className="grid grid-cols-3 gap-3">
        {FIELDS.map((field) => (
          <Field key={field.name} label={field.label} required error={errorOf(field)}>
            <TextInput
              type="number"
              min={1}
              max={field.most}
              value={texts[field.name]}
              onChange={({ target }) => setTexts({ ...texts, [field.name]: target.value })}
            />
          </Field>
        ))}
      </div>
    </Dialog>
  );
}
