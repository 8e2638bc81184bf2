export function ClassConventionPanel() {
  return null;
}
