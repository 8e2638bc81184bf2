export default function PlatformRevenuePage() {
  return null;
}
