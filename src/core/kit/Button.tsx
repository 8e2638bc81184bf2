import type { ComponentProps, MouseEvent } from 'react';
import { classNames } from './class-names.ts';
import { once } from './once.ts';
import { Spinner } from './Spinner.tsx';

export type ButtonVariant = 'primary' | 'secondary' | 'ghost' | 'danger';
export type ButtonSize = 'md' | 'lg' | 'sm' | 'icon' | 'icon-sm';

const looks: Record<ButtonVariant, string> = {
  primary:
    'border-transparent bg-primary font-semibold text-on-primary hover:bg-primary-strong active:bg-primary-strong',
  secondary: 'border-field bg-sheet text-ink hover:bg-sunken active:bg-sunken',
  ghost: 'border-transparent text-ink-2 hover:bg-sunken hover:text-ink active:bg-sunken',
  danger:
    'border-field bg-sheet text-bad hover:bg-sunken data-armed:border-bad data-armed:bg-bad data-armed:font-semibold data-armed:text-sheet',
};
const sizes: Record<ButtonSize, string> = {
  md: 'h-control px-3.5 text-body',
  lg: 'h-11 px-5 text-lead',
  sm: 'h-small px-2.5 text-small',
  icon: 'size-control',
  'icon-sm': 'size-small',
};

/** For a link that looks like a button: `<Link className={buttonLook('secondary')}>`. */
export function buttonLook(variant: ButtonVariant = 'primary', size: ButtonSize = 'md'): string {
  return classNames(
    'inline-flex shrink-0 select-none print:hidden items-center justify-center gap-1.5 whitespace-nowrap rounded-control border transition-colors',
    looks[variant],
    variant === 'ghost' ? 'off:text-ink-3' : 'off:border-line off:bg-sunken off:text-ink-3',
    'disabled:pointer-events-none disabled:font-normal data-paused:delay-300',
    sizes[size],
  );
}

export type ButtonProps = ComponentProps<'button'> & {
  variant?: ButtonVariant;
  size?: ButtonSize;
  loading?: boolean;
  loadingText?: string;
  /**
   * Can't be pressed for a moment. Unlike with `disabled` the keyboard's focus stays here, and a very short pause
   * doesn't show.
   */
  paused?: boolean;
  /**
   * Ignores the second click of a double click. For a button that removes its own row, so that the next row's button
   * comes below the pointer, and for one that creates something. Buttons that send a form need it not.
   */
  once?: boolean;
  /** Full width. */
  block?: boolean;
};

export function Button({
  variant = 'primary',
  size = 'md',
  loading = false,
  loadingText = '保存中…',
  paused = false,
  block = false,
  type = 'button',
  once: isOnce = type === 'submit',
  className,
  onClick,
  children,
  ...rest
}: ButtonProps) {
  const look = classNames(buttonLook(variant, size), block && 'w-full', className);
  if (!loading) {
    const off = paused && { 'data-paused': true, 'aria-disabled': true };
    const press = isOnce ? once(onClick) : onClick;
    return (
      <button type={type} className={look} onClick={paused ? ignorePress : press} {...rest} {...off}>
        {children}
      </button>
    );
  }
  // aria-disabled instead of disabled: keyboard focus stays here while the work runs.
  return (
    <button
      {...rest}
      type={type}
      className={classNames(look, 'pointer-events-none')}
      onClick={ignorePress}
      aria-disabled
      aria-busy
      aria-label={loadingText}
    >
      <Spinner />
      {size.startsWith('icon') ? null : loadingText}
    </button>
  );
}

function ignorePress(event: MouseEvent) {
  event.preventDefault();
  event.stopPropagation();
}

/** A button that is only an icon. `label` names it for screen readers and in its tooltip. */
export function IconButton({
  label,
  variant = 'ghost',
  size = 'icon',
  ...rest
}: Omit<ButtonProps, 'size' | 'block'> & { label: string; size?: 'icon' | 'icon-sm' }) {
  return <Button variant={variant} size={size} aria-label={label} data-tooltip={label} loadingText={label} {...rest} />;
}
