import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function TransferDialog(_props: StudentDialogProps) {
  return null;
}
