import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function AccessLogDialog(_props: StudentDialogProps) {
  return null;
}
