/*
 * Puts a styled button in front of a hidden multiple-file input and hands the chosen files to the
 * caller as an array.
 */
import { Paperclip } from 'lucide-react';
import { useRef } from 'react';
import { Button, type ButtonProps } from '#core/kit/Button.tsx';
import { ACCEPTED_FILES } from '../../../../contract/circle-resources.ts';

/** Lets somebody choose attachments. */
export function FilesButton({
  children,
  onFiles,
  ...rest
}: Omit<ButtonProps, 'onClick'> & { onFiles: (files: File[]) => void }) {
  // The visible button opens the file chooser by clicking the input through this ref.
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={picker}
        type="file"
        hidden
        multiple
        accept={ACCEPTED_FILES}
        aria-label="选择附件"
        onChange={({ target }) => {
          // The list is copied before the input is cleared below, since clearing empties the
          // input's own list. A null list becomes [].
          onFiles([...(target.files ?? [])]);
          target.value = ''; // the same file can be chosen again
        }}
      />
      <Button variant="secondary" {...rest} onClick={() => picker.current?.click()}>
        <Paperclip />
        {children}
      </Button>
    </>
  );
}
