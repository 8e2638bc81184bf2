/*
 * A password field with a button at its right end that switches the input between hidden and
 * readable text. The text stays with the input or the caller; only the visibility is kept here.
 */
import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { classNames } from './class-names.ts';
import { TextInput } from './TextInput.tsx';

/**
 * `className` goes to the wrapper, not the input. `type` can't be passed, because the button
 * decides it.
 */
export function PasswordInput({ className, disabled, ...rest }: Omit<ComponentProps<'input'>, 'type'>) {
  // Each mounted field starts hidden.
  const [shown, setShown] = useState(false);
  return (
    <span className={classNames('relative grid w-full', className)}>
      <TextInput {...rest} disabled={disabled} type={shown ? 'text' : 'password'} className="pr-10" />
      <button
        type="button"
        aria-label={shown ? '隐藏密码' : '显示密码'}
        aria-pressed={shown}
        disabled={disabled}
        // Keeps the focus, and with it the phone's keyboard, in the field.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => setShown(!shown)}
        className="absolute inset-y-0 right-0 grid w-10 place-items-center rounded-control text-ink-2 hover:text-ink focus-visible:-outline-offset-2 disabled:text-ink-3"
      >
        {shown ? <EyeOff /> : <Eye />}
      </button>
    </span>
  );
}
