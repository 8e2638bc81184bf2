import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';

export interface CircleDialogProps {
  circleId: string;
  open: boolean;
  onClose: () => void;
  onChanged: () => unknown;
}

/** What a dialog about the circle's members does at last. When it fails, the dialog stays with what was entered. */
export function useCircleWrite({ onClose, onChanged }: Pick<CircleDialogProps, 'onClose' | 'onChanged'>) {
  const { isSaving, save } = useSaving({ say: toastError });
  const write = (steps: () => Promise<unknown>, { done, failed }: { done: string; failed: string }) =>
    save(async () => {
      await steps();
      toastSuccess(done);
      onClose();
      onChanged();
    }, failed);
  return { isBusy: isSaving, write };
}
