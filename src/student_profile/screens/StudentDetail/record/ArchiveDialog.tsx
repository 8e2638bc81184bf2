import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function ArchiveDialog(_props: StudentDialogProps) {
  return null;
}
