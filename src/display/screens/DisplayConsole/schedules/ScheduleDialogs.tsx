import type { DisplaySchedules, ScheduleDialog } from './display-schedules.ts';

interface ScheduleDialogsProps {
  open: ScheduleDialog | null;
  /** Null without a class. */
  className: string | null;
  schedules: DisplaySchedules;
  onClose(): void;
}

export function ScheduleDialogs(_props: ScheduleDialogsProps) {
  return null;
}
