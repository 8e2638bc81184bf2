import { Search } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';
import { TextInput } from './TextInput.tsx';
import { useComposedText } from './use-composed-text.ts';

/** Tells what is searched for only when no word is being composed: half a word of pinyin finds nobody. */
export function SearchBox({
  value,
  onChange,
  placeholder,
  className,
  ...rest
}: Omit<ComponentProps<'input'>, 'value' | 'onChange'> & {
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
}) {
  const text = useComposedText(value, onChange);
  return (
    <span className={classNames('relative inline-flex items-center print:hidden', className)}>
      <Search aria-hidden="true" className="pointer-events-none absolute left-2.5 text-ink-3" />
      <TextInput
        type="search"
        aria-label={placeholder}
        placeholder={placeholder}
        {...rest}
        {...text}
        className="pl-8.5"
      />
    </span>
  );
}
