export function ClassAnnouncementsPanel() {
  return null;
}
