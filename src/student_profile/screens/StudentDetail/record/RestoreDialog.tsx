import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function RestoreDialog(_props: StudentDialogProps) {
  return null;
}
