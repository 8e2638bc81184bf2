import type { StudentDialogProps } from '../StudentDialogs.tsx';

export function GrowthTargetsDialog(_props: StudentDialogProps) {
  return null;
}
