/** The dialogs for what the displays of a class do by themselves. */
export type ScheduleDialog = 'quiet' | 'photo' | 'lock';

export interface DisplaySchedules {
  /** As edited, for the side panel. */
  isOn: Record<ScheduleDialog, boolean>;
  /** Error and notice of the photo and lock dialogs. */
  clearMessages(): void;
}

/** The schedules of a class as they are being edited; without a class the defaults. */
export function useDisplaySchedules(_classId: string | null): DisplaySchedules {
  return { isOn: { quiet: false, photo: false, lock: false }, clearMessages: () => {} };
}
