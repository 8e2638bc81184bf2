export default function PlatformFeatureUsagePage() {
  return null;
}
