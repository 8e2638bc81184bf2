/** 排座规则: what a good plan is, and what must hold. */
export function SeatingRulesSection() {
  return null;
}
