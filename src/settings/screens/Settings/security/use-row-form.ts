import { useRef, useState } from 'react';
import { useSaving } from '#core/request/use-saving.ts';

/** The form below a row. What it has to say stays in the row until the form is opened or closed again. */
export function useRowForm() {
  const saving = useSaving();
  const [isOpen, setOpen] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);

  function toggle() {
    setOpen(!isOpen);
    saving.setMessage('');
  }

  /** Closes it once the work is done. */
  const send = (work: () => Promise<string>, failure: string) =>
    saving.save(async () => {
      saving.setMessage(await work());
      setOpen(false);
      opener.current?.focus();
    }, failure);

  return { ...saving, isOpen, toggle, send, opener: { ref: opener, 'aria-expanded': isOpen, onClick: toggle } };
}
