export function ChainCheckinPage() {
  return null;
}
