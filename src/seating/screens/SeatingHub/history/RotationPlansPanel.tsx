/** 未来轮换计划 */
export function RotationPlansPanel() {
  return null;
}
