import { useEffect, useRef, useState } from 'react';
import { Button, type ButtonProps, type ButtonVariant } from './Button.tsx';

type ConfirmButtonProps = Omit<ButtonProps, 'onClick'> & {
  confirmText?: string;
  onConfirm: () => void;
  confirmVariant?: ButtonVariant;
  /** Milliseconds until an unanswered question goes away. */
  resetTimeout?: number;
};

/** Asks by changing its own text: the first press arms it, a second one within three seconds acts. */
export function ConfirmButton({
  confirmText = '确认删除？',
  onConfirm,
  confirmVariant = 'danger',
  resetTimeout = 3000,
  variant,
  children,
  'aria-label': ariaLabel,
  ...rest
}: ConfirmButtonProps) {
  const [armed, setArmed] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function onClick() {
    clearTimeout(timer.current);
    setArmed(!armed);
    if (armed) onConfirm();
    else timer.current = setTimeout(() => setArmed(false), Math.max(0, resetTimeout));
  }

  return (
    <Button
      {...rest}
      variant={armed ? confirmVariant : variant}
      data-armed={armed ? '' : undefined}
      aria-label={armed ? confirmText : ariaLabel}
      onClick={onClick}
    >
      {armed ? confirmText : children}
    </Button>
  );
}
