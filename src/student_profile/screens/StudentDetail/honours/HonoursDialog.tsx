import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function HonoursDialog(_props: StudentDialogProps) {
  return null;
}
