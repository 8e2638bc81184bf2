export default function PlatformPerformancePage() {
  return null;
}
