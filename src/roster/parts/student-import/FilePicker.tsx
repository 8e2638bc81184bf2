import { type ReactNode, useRef } from 'react';

/** Opens the file picker; `children` gets what opens it. The same file can be chosen again. */
export function FilePicker({
  accept,
  onFile,
  children,
}: {
  accept: string;
  onFile: (file: File) => void;
  children: (open: () => void) => ReactNode;
}) {
  const input = useRef<HTMLInputElement>(null);
  function open() {
    if (!input.current) return;
    input.current.value = '';
    input.current.click();
  }
  return (
    <>
      <input
        ref={input}
        type="file"
        accept={accept}
        hidden
        onChange={(event) => {
          const file = event.target.files?.[0];
          if (file) onFile(file);
        }}
      />
      {children(open)}
    </>
  );
}
