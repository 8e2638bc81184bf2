import { Search } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { classNames } from './class-names.ts';
import { TextInput } from './TextInput.tsx';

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
  const [composed, setComposed] = useState<string>();
  return (
    <span className={classNames('relative inline-flex items-center', className)}>
      <Search aria-hidden="true" className="pointer-events-none absolute left-2.5 text-ink-3" />
      <TextInput
        type="search"
        aria-label={placeholder}
        placeholder={placeholder}
        {...rest}
        value={composed ?? value}
        onChange={(event) => {
          const text = event.target.value;
          if ((event.nativeEvent as InputEvent).isComposing) setComposed(text);
          else onChange(text);
        }}
        onCompositionEnd={(event) => {
          setComposed(undefined);
          onChange(event.currentTarget.value);
        }}
        className="pl-8.5"
      />
    </span>
  );
}
