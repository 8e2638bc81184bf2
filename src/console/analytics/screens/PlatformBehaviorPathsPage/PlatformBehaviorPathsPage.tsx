export default function PlatformBehaviorPathsPage() {
  return null;
}
