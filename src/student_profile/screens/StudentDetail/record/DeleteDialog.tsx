import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function DeleteDialog(_props: StudentDialogProps) {
  return null;
}
