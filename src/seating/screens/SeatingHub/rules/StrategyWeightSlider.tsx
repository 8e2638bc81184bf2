/*
 * A slider that follows the pointer or keys locally and reports the weight only when the movement
 * ends. While it moves, `moved` overrides `value`; `commit` then normalizes the number, drops the
 * override and calls `onChange` if the weight differs.
 */
import { type SyntheticEvent, useState } from 'react';
import { Slider } from '#core/kit/Slider.tsx';

const MOST = 1.5;
const STEP = 0.05;
/**
 * Releasing one of these keys commits the weight; the filter keeps other keys from doing so.
 */
const KEYS = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End'];

/** A weight, reported once it is let go. Below 0 a strategy works the other way round. */
export function StrategyWeightSlider({
  label,
  value,
  minimum,
  disabled,
  onChange,
  normalize = (weight) => weight,
}: {
  label: string;
  value: number;
  minimum: number;
  disabled?: boolean;
  onChange: (value: number) => void;
  normalize?: (weight: number) => number;
}) {
  // Null while nothing is being moved, so that a `value` changed from outside, for instance by a
  // preset, is shown.
  const [moved, setMoved] = useState<number | null>(null);
  const shown = moved ?? value;
  const text = shown.toFixed(2);

  function commit({ currentTarget }: SyntheticEvent<HTMLInputElement>) {
    const next = normalize(Number(currentTarget.value));
    setMoved(null);
    // One movement can end in several events, such as pointer up and later blur. Moving from 0.5
    // to 0.75 reports 0.75 on release; on blur the number equals `value` and nothing is sent.
    if (next !== value) onChange(next);
  }

  return (
    <label
      className="block text-small"
      data-tooltip={`${label}：${text}\n${
        minimum < 0
          ? '正值执行原策略，负值反向；接近 0 松开后会吸附为 0。'
          : '仅影响尽量满足的软目标；0 表示不参与评分。'
      }`}
    >
      <span className="flex justify-between gap-3">
        <span className="truncate">{label}</span>
        <output className="text-ink">{text}</output>
      </span>
      <Slider
        aria-label={`${label}权重`}
        aria-valuetext={`${text}，${shown < 0 ? '反向' : shown > 0 ? '正向' : '不参与'}`}
        min={minimum}
        max={MOST}
        step={STEP}
        value={shown}
        disabled={disabled}
        onChange={({ target }) => setMoved(Number(target.value))}
        onPointerUp={commit}
        onPointerCancel={commit}
        onBlur={commit}
        onKeyUp={(event) => KEYS.includes(event.key) && commit(event)}
      />
    </label>
  );
}
