export function PrivateDetailSection() {
  return null;
}
