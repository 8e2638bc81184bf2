/*
 * Renders one radio button per priority as a row of cards, each in its own colour once checked.
 * The chosen value is held by the caller: a click only calls onChange, and the card changes when
 * the new value comes back as a prop.
 */
import { classNames } from '#core/kit/class-names.ts';
import { type PersonalTaskPriority, personalTaskPriorities } from './personal-task.ts';

/**
 * Class names stand here in full because Tailwind finds them by scanning source text; names put
 * together from pieces would get no styles. The Record type demands an entry for each priority.
 */
const choices: Record<PersonalTaskPriority, { label: string; chosen: string }> = {
  P1: { label: '高优', chosen: 'has-checked:border-bad has-checked:bg-bad-soft has-checked:text-bad' },
  P2: { label: '普通', chosen: 'has-checked:border-warn has-checked:bg-warn-soft has-checked:text-warn' },
  P3: { label: '暂缓', chosen: 'has-checked:border-good has-checked:bg-good-soft has-checked:text-good' },
};

/**
 * The inputs are hidden by sr-only, not display none, so they keep keyboard focus and the labels
 * can draw focus and checked state through has-*.
 */
export function PriorityPicker({
  value,
  onChange,
}: {
  value: PersonalTaskPriority;
  onChange: (priority: PersonalTaskPriority) => void;
}) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1 text-small">优先级</legend>
      <div className="grid grid-cols-3 gap-2">
        {personalTaskPriorities.map((priority) => (
          <label
            key={priority}
            className={classNames(
              'flex h-control cursor-pointer items-center justify-center rounded-control border border-field bg-sheet text-body text-ink transition-colors hover:bg-sunken',
              'has-checked:font-semibold has-focus-visible:outline-2 has-focus-visible:outline-focus has-focus-visible:outline-offset-2',
              choices[priority].chosen,
            )}
          >
            <input
              type="radio"
              name="priority"
              className="sr-only"
              checked={value === priority}
              onChange={() => onChange(priority)}
            />
            {choices[priority].label}
          </label>
        ))}
      </div>
    </fieldset>
  );
}
