import { type ReactNode, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** Takes the first file dropped on it, unless it is disabled. */
export function DropZone({
  disabled,
  onFile,
  className,
  children,
}: {
  disabled: boolean;
  onFile: (file: File) => void;
  className?: string;
  children: ReactNode;
}) {
  const [isOver, setOver] = useState(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping is a second way beside the buttons inside
    <div
      onDragOver={(event) => {
        event.preventDefault(); // without this the browser opens the file in place of the page
        setOver(!disabled);
      }}
      onDragLeave={() => setOver(false)}
      onDrop={(event) => {
        event.preventDefault();
        setOver(false);
        const file = event.dataTransfer.files[0];
        if (file && !disabled) onFile(file);
      }}
      className={classNames(
        'rounded-sheet border border-dashed transition-colors',
        isOver ? 'border-primary bg-primary-soft' : 'border-line-strong bg-sunken/55',
        className,
      )}
    >
      {children}
    </div>
  );
}
