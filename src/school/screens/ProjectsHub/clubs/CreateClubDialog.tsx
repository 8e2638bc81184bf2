/*
 * Asks for one club name and hands it, trimmed, to onCreate. The name is state of this component,
 * while open, isBusy and notice come from the caller, who thus decides when the dialog shows and
 * what a failure says. Submitting waits for onCreate: true empties the field and calls onClose,
 * false leaves both alone.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_CLUB_NAME } from '../../../contract/clubs.ts';
import type { Notice } from '../use-noticed-writes.ts';

/** After a failure it stays open with the name. */
export function CreateClubDialog({
  open,
  isBusy,
  notice,
  onClose,
  onCreate,
}: {
  open: boolean;
  isBusy: boolean;
  /**
   * Appears at the field only as an error and while no write runs; a success text is not shown
   * here.
   */
  notice: Notice | undefined;
  onClose: () => void;
  onCreate: (name: string) => Promise<boolean>;
}) {
  const [name, setName] = useState('');

  async function create() {
    if (!(await onCreate(name.trim()))) return;
    setName('');
    onClose();
  }

  return (
    <Dialog
      open={open}
      busy={isBusy}
      onClose={onClose}
      onSubmit={create}
      title="新建社团"
      description="创建者自动成为该流动班拥有者，可继续维护成员与指导教师。"
      cancellable
      footer={
        <Button type="submit" disabled={isBusy}>
          创建社团
        </Button>
      }
    >
      <Field label="社团名称" error={notice?.isError && !isBusy ? notice.text : undefined}>
        <TextInput
          data-initial-focus
          maxLength={LONGEST_CLUB_NAME}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </Field>
    </Dialog>
  );
}
