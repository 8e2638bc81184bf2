/** 座位规则模板 */
export function SeatRuleTemplatesPanel() {
  return null;
}
