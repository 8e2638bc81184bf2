/*
 * A form that gathers a name, a first date, a number of rounds and an interval in days, and hands
 * them to createPlan. What is typed stays text in local state until submit, when the name is
 * trimmed and the counts become numbers. One condition, canCreate, drives both the submit button
 * and the check in the submit handler, so the two can't disagree.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import {
  LONGEST_PLAN_NAME,
  LONGEST_ROTATION_INTERVAL,
  MAX_ROTATION_PLANS,
  MAX_ROTATION_ROUNDS,
} from '../../../model/rotation-plans.ts';
import { isBusy } from '../../../model/seating-draft.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useRotation } from './use-rotation.ts';

/**
 * The digit test comes first, since Number alone would take '1e1' or '2.5'. With most at 10, ' 7 '
 * passes (Number ignores the spaces), '0' fails the lower bound and '11' the upper.
 */
const isWholeWithin = (text: string, most: number) =>
  /^\d+$/.test(text.trim()) && Number(text) >= 1 && Number(text) <= most;

/** 新建多轮计划 */
export function NewRotationPlan({ today }: { today: string }) {
  const { draft } = useSeatingWorkbench();
  const { createPlan } = useRotation();
  const [name, setName] = useState('');
  const [chosenDate, setChosenDate] = useState('');
  const [roundCount, setRoundCount] = useState('3');
  const [intervalDays, setIntervalDays] = useState('7');
  // An empty choice falls back to today, so the field has a date before the teacher touches it and
  // moves along when today changes.
  const firstDate = chosenDate || today;
  const busy = isBusy(draft);
  const canCreate =
    !busy &&
    draft.rotationPlans.length < MAX_ROTATION_PLANS &&
    name.trim() !== '' &&
    isWholeWithin(roundCount, MAX_ROTATION_ROUNDS) &&
    isWholeWithin(intervalDays, LONGEST_ROTATION_INTERVAL);

  return (
    <form
      aria-label="新建多轮计划"
      className="flex flex-col gap-3 border-line border-t pt-3"
      onSubmit={(event) => {
        event.preventDefault();
        // Holds the same rule for a submit event that doesn't come from the button.
        if (!canCreate) return;
        createPlan({
          name: name.trim(),
          firstDate,
          roundCount: Number(roundCount),
          intervalDays: Number(intervalDays),
        });
        // Date, count and interval stay for the next plan. The empty name turns canCreate off, so
        // a second press can't create the same plan again.
        setName('');
      }}
    >
      <h4 className="font-semibold text-body text-ink">新建多轮计划</h4>
      <Field label="计划名称" required>
        <TextInput
          value={name}
          maxLength={LONGEST_PLAN_NAME}
          placeholder="例如：十月座位轮换"
          disabled={busy}
          onChange={(event) => setName(event.target.value)}
        />
      </Field>
      <Field label="首轮日期" required>
        <DateInput value={firstDate} onChange={setChosenDate} disabled={busy} />
      </Field>
      <div className="grid grid-cols-2 items-end gap-3">
        <Field label={`轮换次数（最多 ${MAX_ROTATION_ROUNDS} 轮）`}>
          <TextInput
            type="number"
            min={1}
            max={MAX_ROTATION_ROUNDS}
            step={1}
            value={roundCount}
            disabled={busy}
            onChange={(event) => setRoundCount(event.target.value)}
          />
        </Field>
        <Field label="每轮间隔天数">
          <TextInput
            type="number"
            min={1}
            max={LONGEST_ROTATION_INTERVAL}
            step={1}
            value={intervalDays}
            disabled={busy}
            onChange={(event) => setIntervalDays(event.target.value)}
          />
        </Field>
      </div>
      <p className="text-ink-3 text-note">
        每轮按日期逐次预览；未完成的日期可调整，但保持轮次顺序。每班最多保留 {MAX_ROTATION_PLANS} 个计划。
      </p>
      <Button type="submit" variant="secondary" disabled={!canCreate} className="self-start">
        创建计划
      </Button>
    </form>
  );
}
