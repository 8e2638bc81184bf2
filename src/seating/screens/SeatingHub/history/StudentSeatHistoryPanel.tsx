/** 学生座位历史 */
export function StudentSeatHistoryPanel() {
  return null;
}
