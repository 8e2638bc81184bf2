import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Button, type ButtonProps, type ButtonVariant } from './Button.tsx';

/** A second press within this time belongs to a double click, and doesn't confirm. */
const SOONEST_ANSWER_MS = 500;

type ConfirmButtonProps = Omit<ButtonProps, 'onClick'> & {
  confirmText?: string;
  onConfirm: () => void;
  confirmVariant?: ButtonVariant;
  /** What else is deleted, when that can't be seen: a line beside the question. */
  consequence?: ReactNode;
  /** Milliseconds until an unanswered question goes away. */
  resetTimeout?: number;
};

/** Asks by changing its own text: the first press arms it, a second one within three seconds acts. */
export function ConfirmButton({
  confirmText = '确认删除？',
  onConfirm,
  confirmVariant = 'danger',
  consequence,
  resetTimeout = 3000,
  variant,
  children,
  'aria-label': ariaLabel,
  ...rest
}: ConfirmButtonProps) {
  const [stage, setStage] = useState<'rests' | 'asks' | 'listens'>('rests');
  const timers = useRef<ReturnType<typeof setTimeout>[]>([]);
  useEffect(() => () => timers.current.forEach(clearTimeout), []);

  function onClick({ detail }: MouseEvent) {
    if (stage === 'asks' || (stage === 'listens' && detail > 1)) return;
    timers.current.forEach(clearTimeout);
    if (stage === 'listens') {
      setStage('rests');
      onConfirm();
      return;
    }
    setStage('asks');
    timers.current = [
      setTimeout(() => setStage('listens'), SOONEST_ANSWER_MS),
      setTimeout(() => setStage('rests'), Math.max(SOONEST_ANSWER_MS, resetTimeout)),
    ];
  }

  const isArmed = stage !== 'rests';
  return (
    <>
      {isArmed && consequence ? (
        <span role="status" className="text-bad text-note">
          {consequence}
        </span>
      ) : null}
      <Button
        {...rest}
        variant={isArmed ? confirmVariant : variant}
        data-armed={isArmed ? '' : undefined}
        aria-disabled={stage === 'asks' || undefined}
        aria-label={isArmed ? confirmText : ariaLabel}
        onClick={onClick}
      >
        {isArmed ? confirmText : children}
      </Button>
    </>
  );
}
