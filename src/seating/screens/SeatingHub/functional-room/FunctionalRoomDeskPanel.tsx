/** 功能室桌子布局 */
export function FunctionalRoomDeskPanel() {
  return null;
}
