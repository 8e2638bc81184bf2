/*
 * A row of buttons of which the one equal to `value` is pressed. The choice belongs to the caller,
 * who learns of a press through `onChoose` and passes the new value back.
 */
import { classNames } from '#core/kit/class-names.ts';

/** One of four states, each a press away. */
export function StatusButtons<Status extends string>({
  labels,
  tones,
  value,
  onChoose,
}: {
  /**
   * Its keys decide which buttons exist and in what order.
   */
  labels: Record<Status, string>;
  /**
   * Class names, applied to the pressed button alone.
   */
  tones: Record<Status, string>;
  value: Status;
  onChoose: (status: Status) => void;
}) {
  return (
    <div className="grid grid-cols-4 gap-1.5 px-3 pb-3">
      {(Object.keys(labels) as Status[]).map((status) => (
        <button
          key={status}
          type="button"
          aria-pressed={status === value}
          onClick={() => onChoose(status)}
          className={classNames(
            'h-9 rounded-control border text-small transition-colors',
            status === value
              ? classNames('border-current font-semibold', tones[status])
              : 'border-line bg-sheet hover:bg-sunken',
          )}
        >
          {labels[status]}
        </button>
      ))}
    </div>
  );
}
