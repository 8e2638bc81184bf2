import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';

export interface CircleDialogProps {
  circleId: string;
  open: boolean;
  onClose: () => void;
  onChanged: () => unknown;
}

/** What a dialog about the circle's members does at last. When it fails, the dialog stays with what was entered. */
export function useCircleWrite({ onClose, onChanged }: Pick<CircleDialogProps, 'onClose' | 'onChanged'>) {
  const [isBusy, setBusy] = useState(false);
  async function write(steps: () => Promise<unknown>, { done, failed }: { done: string; failed: string }) {
    setBusy(true);
    try {
      await steps();
      toastSuccess(done);
      onClose();
      onChanged();
    } catch (error) {
      toastError(messageOf(error, failed));
    } finally {
      setBusy(false);
    }
  }
  return { isBusy, write };
}
