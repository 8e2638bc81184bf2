export function PersonalReminderPanel() {
  return null;
}
