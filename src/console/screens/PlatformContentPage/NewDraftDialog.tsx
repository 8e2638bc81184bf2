/*
 * Asks for a title, plus whatever fields the caller adds as children, and hands the title to the
 * caller's onCreate. The dialog clears and closes itself only after onCreate reports success.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';

/** Begins something with no more than its title. */
export function NewDraftDialog({
  open,
  name,
  description,
  label,
  maxLength,
  isBusy,
  onCreate,
  onClose,
  children,
}: {
  open: boolean;
  name: string;
  description: string;
  label: string;
  maxLength: number;
  isBusy: boolean;
  /** Says whether it was done. */
  onCreate: (title: string) => Promise<boolean>;
  onClose: () => void;
  /** Further fields. */
  children?: ReactNode;
}) {
  const [title, setTitle] = useState('');
  async function create() {
    // A title of nothing but spaces satisfies the required attribute, so it is caught here. After
    // a failed creation the dialog stays open with the title kept for another try. The title is
    // passed on untrimmed.
    if (!title.trim() || !(await onCreate(title))) return;
    setTitle('');
    onClose();
  }
  return (
    <Dialog
      open={open}
      title={name}
      description={description}
      onClose={onClose}
      onSubmit={create}
      cancellable
      footer={
        <Button type="submit" paused={isBusy}>
          创建草稿
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        <Field label={label} required>
          <TextInput required maxLength={maxLength} value={title} onChange={(event) => setTitle(event.target.value)} />
        </Field>
        {children}
      </div>
    </Dialog>
  );
}
