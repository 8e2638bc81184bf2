import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function BasicInfoDialog(_props: StudentDialogProps) {
  return null;
}
